/*
 * Translates battle names into types, builds map regions and keeps the resource amounts at stake,
 * with sums that stop at the limits of their type.
 */
#include "haxe/BattleData.h"

#include "game_logic/economy/Gift.h"

#include <algorithm>

namespace Battle
{
BattleType BattleTypeFromString(std::string_view name)
{
    // The match is exact, including case, and both kinds of revenge share one type.
    constexpr std::pair<std::string_view, BattleType> types[] = {
        {"pvp", BattleType::Pvp},         {"revenge", BattleType::Revenge}, {"allianceRevenge", BattleType::Revenge},
        {"mission", BattleType::Mission}, {"bastion", BattleType::Bastion}, {"crusade", BattleType::Crusade}};
    for (const auto& [text, type] : types)
        if (text == name)
            return type;
    return BattleType::Unknown;
}

Region Region::FromSize(int32_t col, int32_t row, int32_t width, int32_t height)
{
    Region region{col, row, col, row};
    // Column 5 with width 3 ends at 8; a huge width stops at the limit.
    AddAmount(region.colEnd, width);
    AddAmount(region.rowEnd, height);
    return region;
}

void AddAmount(int32_t& sum, int32_t amount)
{
    sum = int32_t(std::clamp<int64_t>(int64_t(sum) + amount, INT32_MIN, INT32_MAX));
}

void BattleData::AddStarsResource(int32_t id, int32_t amount)
{
    // A missing entry is created as 0 before the sum.
    AddAmount(initialResources[id], amount);
    AddAmount(baseResources[id], amount);
}

void BattleData::SetStarmoney(int32_t amount)
{
    // This replaces an earlier amount, unlike the stars' resources, which add up.
    if (amount > 0)
        initialResources[c_resourceStarMoney] = baseResources[c_resourceStarMoney] = amount;
}
} // namespace Battle
