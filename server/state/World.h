#pragma once

#include <map>
#include <string>
#include <vector>

#include "server/state/Alliance.h"
#include "server/state/Battle.h"
#include "server/state/Player.h"

namespace server
{

/// What the server keeps over a restart.
struct World
{
    int64_t lastPlayerId = 1000;
    int64_t lastId = 0; // of alliances, battles, notices and chat lines
    std::map<std::string, Player> players;
    std::map<std::string, Alliance> alliances;
    std::vector<Battle> battles; // the latest ones
    int64_t jackpot = 1000;      // of the roulette, shared by all
    Json jackpotWinner{rapidjson::kObjectType};

    int64_t week = 0;                        // the start of the one that the members' weekly counts tell of
    Json lastWeek{rapidjson::kArrayType};    // the ranking of the alliances when the one before ended
    int64_t season = 0;                      // the start of the one that is to be closed next
    Json lastWinners{rapidjson::kArrayType}; // the best players of the season before
    std::map<std::string, Json> citadelTops; // of closed tournaments, by their start

    int64_t crusade = 0;                     // the start of the running one
    Json lastCrusade{rapidjson::kArrayType}; // the final standings of the one before

    std::string NewId() { return std::to_string(++lastId); }

    Player* Find(const std::string& id)
    {
        const auto found = players.find(id);
        return found == players.end() ? nullptr : &found->second;
    }

    Alliance* AllianceOf(const Player& player)
    {
        const auto found = alliances.find(player.allianceId);
        return found == alliances.end() ? nullptr : &found->second;
    }

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("lastPlayerId", self.lastPlayerId);
        visit("lastId", self.lastId);
        visit("players", self.players);
        visit("alliances", self.alliances);
        visit("battles", self.battles);
        visit("week", self.week);
        visit("lastWeek", self.lastWeek);
        visit("season", self.season);
        visit("lastWinners", self.lastWinners);
        visit("citadelTops", self.citadelTops);
        visit("crusade", self.crusade);
        visit("lastCrusade", self.lastCrusade);
        visit("jackpot", self.jackpot);
        visit("jackpotWinner", self.jackpotWinner);
    }
};

} // namespace server
