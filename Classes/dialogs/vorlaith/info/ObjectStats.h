#pragma once

#include "dialogs/vorlaith/info/InfoProgressbar.h"

// The figures by which a level is told, each against the type's last level and, on demand, with what the next one
// adds. None for a level that doesn't exist.

/// The figures of a building. A trap has its range in place of hit points.
Stats BuildingStats(int typeId, int level, bool withNext);
/// The figures of a unit. `withNext` adds the price of hiring.
Stats UnitStats(int unitId, int level, bool withNext);
Stats SpellStats(int spellId, int level, bool withNext);
