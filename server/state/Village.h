#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "server/Json.h"

namespace server
{

/// A building as the game reads it. A job that runs keeps the old level until it is done.
struct Building
{
    int id = 0;
    int typeId = 0;
    int level = 0;
    int x = 0;
    int y = 0;
    bool completed = true;
    int hitpoints = 1000;
    int64_t volume = 0; // produced and not yet collected, as of stateTimestamp
    int64_t stateTimestamp = 0;
    std::string processingType; // "build" or "destroy" while a job runs
    int64_t startTime = 0;
    int64_t completeTime = 0;
    int64_t completeConstructionTime = 0;
    double speedMultiplier = 1;
    int64_t speedUntil = 0;  // when the multiplier ends
    std::vector<int> boosts; // the charge in a trap

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("typeId", self.typeId);
        visit("level", self.level);
        visit("x", self.x);
        visit("y", self.y);
        visit("completed", self.completed);
        visit("hitpoints", self.hitpoints);
        visit("volume", self.volume);
        visit("stateTimestamp", self.stateTimestamp);
        visit("processingType", self.processingType);
        visit("startTime", self.startTime);
        visit("completeTime", self.completeTime);
        visit("completeConstructionTime", self.completeConstructionTime);
        visit("speedMultiplier", self.speedMultiplier);
        visit("speedUntil", self.speedUntil);
        visit("boosts", self.boosts);
    }
};

struct Cell
{
    int x = 0;
    int y = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("x", self.x);
        visit("y", self.y);
    }
};

struct Placement
{
    int id = 0;
    int x = 0;
    int y = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("x", self.x);
        visit("y", self.y);
    }
};

/// A stored arrangement of the village. The active one is the village itself and holds no positions.
struct Layout
{
    int id = 0;
    int64_t updateTimestamp = 0;
    std::vector<Placement> positions;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("updateTimestamp", self.updateTimestamp);
        visit("positions", self.positions);
    }
};

struct Amount
{
    int id = 0;
    int64_t amount = 0;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("amount", self.amount);
    }
};

/// Things made one after another: the first entry's first piece is done at iterationEndTime.
struct CraftingQueue
{
    int64_t iterationEndTime = 0;
    std::vector<Amount> queue;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("iterationEndTime", self.iterationEndTime);
        visit("queue", self.queue);
    }
};

} // namespace server
