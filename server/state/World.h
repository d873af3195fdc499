#pragma once

#include <map>
#include <string>

#include "server/state/Player.h"

namespace server
{

/// What the server keeps over a restart.
struct World
{
    int64_t lastPlayerId = 1000;
    std::map<std::string, Player> players;

    Player* Find(const std::string& id)
    {
        const auto found = players.find(id);
        return found == players.end() ? nullptr : &found->second;
    }

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("lastPlayerId", self.lastPlayerId);
        visit("players", self.players);
    }
};

} // namespace server
