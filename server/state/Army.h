#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "server/state/Village.h"

namespace server
{

/// One type of unit or spell in an army. What is wanted and neither ready nor queued is missing.
struct ArmyItem
{
    int id = 0;
    int wanted = 0;
    int ready = 0;
    int queued = 0;

    int Missing() const { return wanted - ready - queued; }

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("wanted", self.wanted);
        visit("ready", self.ready);
        visit("queued", self.queued);
    }
};

/// The units or the spells of an army in their order; at most one piece is in training.
struct ArmyList
{
    std::vector<ArmyItem> items;
    int activeId = 0;
    int64_t activeEnd = 0; // in milliseconds; 0 = waits for the other army

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("items", self.items);
        visit("activeId", self.activeId);
        visit("activeEnd", self.activeEnd);
    }
};

struct Army
{
    ArmyList units;
    ArmyList spells;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("units", self.units);
        visit("spells", self.spells);
    }
};

/// Units that members of the alliance gave; they help in one battle.
struct HelpUnit
{
    int id = 0;
    int typeId = 0;
    int amount = 0;
    int level = 1;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("typeId", self.typeId);
        visit("amount", self.amount);
        visit("level", self.level);
    }
};

struct Hero
{
    int id = 0;
    int level = 1;
    int64_t availableTimestamp = 0; // injured until then
    std::map<int, int> abilities;   // level by skill

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("level", self.level);
        visit("availableTimestamp", self.availableTimestamp);
        visit("abilities", self.abilities);
    }
};

/// The step of one unit or spell to its next level, in one building.
struct Research
{
    int buildingId = 0;
    int unitId = 0;
    int spellId = 0; // one of the two is 0
    int level = 0;   // to reach
    int64_t startTime = 0;
    int64_t endTime = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("buildingId", self.buildingId);
        visit("unitId", self.unitId);
        visit("spellId", self.spellId);
        visit("level", self.level);
        visit("startTime", self.startTime);
        visit("endTime", self.endTime);
    }
};

struct Boost
{
    int id = 0;
    int buildingId = 0;
    int typeId = 0;
    int64_t endTimestamp = 0;
    int availableAmount = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("buildingId", self.buildingId);
        visit("typeId", self.typeId);
        visit("endTimestamp", self.endTimestamp);
        visit("availableAmount", self.availableAmount);
    }
};

} // namespace server
