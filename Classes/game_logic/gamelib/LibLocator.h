/*
 * Names the table types of the design data once, in QX_LIBS, and gives access to them by type. The
 * list is expanded with a different macro for each purpose: here into forward declarations, in
 * LibLocator.cpp into the locator's type list and the instances of Get and Register. As the bodies
 * of both templates live there, a type outside the list compiles against this header but doesn't
 * link. The GameLib constructor registers the tables, and Get finds them afterwards. A new table
 * therefore needs an entry in QX_LIBS and one in that constructor.
 */
#pragma once

#include <memory>

// Every table of the design data: X(type), in slot order.
#define QX_LIBS(X)                                                                                                     \
    X(UnitLib)                                                                                                         \
    X(CitadelLib)                                                                                                      \
    X(SoundSettingsLib)                                                                                                \
    X(BulletLib)                                                                                                       \
    X(BuildingLib)                                                                                                     \
    X(StorageViewLib)                                                                                                  \
    X(ReplaySettingsLib)                                                                                               \
    X(PerksLib)                                                                                                        \
    X(RulesLib)                                                                                                        \
    X(TutorialLib)                                                                                                     \
    X(ChatLib)                                                                                                         \
    X(ClanQuestLib)                                                                                                    \
    X(SpellLib)                                                                                                        \
    X(BoostLib)                                                                                                        \
    X(BattleEffectLib)                                                                                                 \
    X(RouletteLib)                                                                                                     \
    X(BattleSettingsLib)                                                                                               \
    X(SaleBundleLib)                                                                                                   \
    X(BillingLib)                                                                                                      \
    X(ScriptLib)                                                                                                       \
    X(DiamondLib)                                                                                                      \
    X(HeroSkillLib)                                                                                                    \
    X(HeroPortalLib)                                                                                                   \
    X(ResourceLib)                                                                                                     \
    X(TrapLib)                                                                                                         \
    X(ArmyLib)                                                                                                         \
    X(DemoReplayLib)                                                                                                   \
    X(CrusadeLib)                                                                                                      \
    X(RequirementsInjectionLib)                                                                                        \
    X(LotsLib)                                                                                                         \
    X(BattlePassLib)                                                                                                   \
    X(Consumables)

namespace Lib
{
// Turns X(UnitLib) into "class UnitLib;" inside namespace Lib, so every entry must be a class of
// that namespace. The declaration is enough to pass pointers around; code that calls a table's
// methods must include that table's own header.
#define QX_DECLARE(T) class T;
QX_LIBS(QX_DECLARE)
#undef QX_DECLARE

/// The registry of the tables. Each load of the design data replaces them all: never keep a pointer across one.
namespace Loc
{
/// The table; null after a report when there is none.
template <class T>
T* Get();

// Puts a table in the slot of its type, in place of the one before. The registry shares ownership,
// while Get hands out a bare pointer that keeps nothing alive: the old table goes with its last
// shared_ptr. How it is deleted was settled when that shared_ptr was made, so T may be incomplete
// here.
template <class T>
void Register(const std::shared_ptr<T>& table);
} // namespace Loc
} // namespace Lib
