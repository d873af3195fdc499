#include "server/rules/Boosts.h"

#include <algorithm>
#include <cmath>

namespace server
{

std::string ScopeOf(const GameData& data, const Json& boost)
{
    return Text(data.Entry("boostTemplate", Int(boost, "templateId")), "scope");
}

float HomeFactor(const GameData& data, const Player& player, std::string_view scope, int64_t now)
{
    float factor = 1;
    for (const Boost& running : player.boosts)
    {
        const Json& boost = data.Entry("boost", running.typeId);
        if (running.endTimestamp > now && boost.IsObject() && ScopeOf(data, boost) == scope)
            factor += static_cast<float>(Number(boost, "modifierValue", 1)) - 1;
    }
    return std::clamp(factor, static_cast<float>(AsNumber(data.Rule("minVillageBoostModifier"), 0.1)), 1.0f);
}

Amounts BoostedCost(const GameData& data, const Player& player, const Amounts& cost, std::string_view scope,
                    int64_t now)
{
    const float factor = HomeFactor(data, player, scope, now);
    Amounts boosted = cost;
    for (const Json& resource : Items(data.Rule("costBoostResources")))
        if (const auto part = boosted.find(static_cast<int>(AsInt(resource))); part != boosted.end())
            part->second = static_cast<int64_t>(static_cast<float>(part->second) * factor);
    return boosted;
}

int64_t BoostedTime(const GameData& data, const Player& player, int64_t seconds, std::string_view scope, int64_t now)
{
    return static_cast<int64_t>(std::floor(HomeFactor(data, player, scope, now) * static_cast<float>(seconds)));
}

const Json& ArmyBoost(const GameData& data)
{
    static const Json none;
    for (const Json& boost : Items(data.library, "boost"))
        if (ScopeOf(data, boost) == "unitHireTime")
            return boost;
    return none;
}

} // namespace server
