#pragma once

#include "game_logic/economy/Gift.h"

#include <string>

/// Another player's profile.
struct UserInfo
{
    /// Replaces the resources; other fields keep their values when their members are missing.
    void FromJson(const JsonValue& value);

    int64_t experience = 0;
    std::string id;
    int32_t level = 0;
    int32_t pvpScore = 0;
    int32_t leagueTypeId = 0;
    std::string villageCaption;
    std::string allianceTitle;
    std::string allianceIcon;
    ResourceMap resources;
    int64_t protectionExpireTime = 0; // server time
};
