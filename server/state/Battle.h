#pragma once

#include <cstdint>
#include <string>

namespace server
{

/// A battle that was started: what the simulation was told and what it reported.
struct Battle
{
    std::string id;
    std::string type;
    std::string attackerId;
    std::string defenderId; // a player, or empty
    std::string target;     // mission, map or citadel battle
    std::string avenges;    // the battle that a revenge is for
    int64_t startTime = 0;
    std::string config;
    std::string commands;
    int64_t price = 0; // rubies paid for a citadel battle; 0: it was a free one
    bool finished = false;
    bool committed = false; // a crusade's battle counts only then

    /// The player on whose device it runs.
    const std::string& FighterId() const { return type == "defence" ? defenderId : attackerId; }
    /// By one village on another. It has begun once there are commands: until then the player only looks.
    bool IsRaid() const { return type == "pvp" || type == "revenge"; }
    bool HasBegun() const { return !commands.empty(); }

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("type", self.type);
        visit("attackerId", self.attackerId);
        visit("defenderId", self.defenderId);
        visit("target", self.target);
        visit("avenges", self.avenges);
        visit("startTime", self.startTime);
        visit("config", self.config);
        visit("commands", self.commands);
        visit("price", self.price);
        visit("finished", self.finished);
        visit("committed", self.committed);
    }
};

} // namespace server
