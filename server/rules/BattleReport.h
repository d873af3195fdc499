#pragma once

#include <optional>
#include <string>
#include <vector>

#include "server/data/GameData.h"
#include "server/state/Village.h"

namespace server
{

/// The last lines of a battle's log: how it ended.
struct BattleReport
{
    struct Used
    {
        std::string kind; // unit, hero, spell or clan
        int type = 0;
        int level = 1;
        int amount = 0;
        int army = 0;
        int bought = 0; // of the amount, beyond the player's own
    };

    bool victory = false;
    int stars = 0;
    int progress = 0;
    int64_t score = 0;
    Amounts got;
    Amounts spent;
    std::vector<Used> used;
    std::vector<Cell> sprungTraps;
    std::vector<Cell> razed;
};

/// In bytes. Honest ones have a few thousand.
constexpr size_t c_longestBattleLog = 64 * 1024;

/// Nothing when the log is too long, has no end, or claims what the battle's configuration can't have given: more loot
/// or units than it offered, stars or a score that don't go with the destruction, things used and not paid for.
std::optional<BattleReport> ReadBattleReport(const std::string& config, const std::string& log);

/// What a battle offered for so many stars.
Amounts OfferedFor(const std::string& config, int stars);

} // namespace server
