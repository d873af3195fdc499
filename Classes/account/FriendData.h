#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <memory>
#include <string>

/// What a sender's record tells of his alliance.
struct AllianceInfoSimple
{
    void FromJson(const JsonValue& answer);

    int64_t id = 0;
    std::string title;
    std::string icon;
    int32_t pvpScore = 0;
    int32_t membersCount = 0;
};

/// Who has sent a gift or an invitation. He needn't be a friend.
struct FriendData
{
    void FromJson(const JsonValue& answer);

    std::string id;
    std::string villageCaption;
    int32_t level = 0;
    int32_t allianceId = 0;
    int32_t allianceRole = 0;
    int32_t pvpScore = 0;
    std::shared_ptr<AllianceInfoSimple> alliance; // null without one
};
