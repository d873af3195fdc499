#pragma once

#include "game_logic/gamelib/economy/BillingLib.h"

/// What the server says of the player's top event. Moments are in server time.
struct TopEventInfo
{
    int64_t availableTimestamp = 0; // of the building's gift
    int32_t level = 1;              // of the building
    CostPair upgradeCost;
    float chance = 0;        // that the next upgrade succeeds, 0 to 1
    CostPair chanceCost;     // of a better one
    int64_t billingFrom = 0; // while the offers can be bought
    int64_t billingTo = 0;
    std::vector<Lib::StoreLot> billings;
    int64_t upSaleBillingId = 0;
    bool firstEventAvailable = false; // the newcomer's reward
    int32_t heroId = 0;
    int64_t deathTime = -1; // of the building

    void FromJson(const JsonValue& value);
    bool IsInited() const { return deathTime != -1; }
};

using TopEventRewardInfo = Gift;

/// The result of the last tournament, until it is collected.
struct TopEventTournamentEndReward
{
    int32_t place = -1;
    int32_t promoEventId = 0;
    int64_t eventEnd = 0;
    std::vector<std::string> messageIds;
    std::vector<TopEventRewardInfo> rewards;
};
