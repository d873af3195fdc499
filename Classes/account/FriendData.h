#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <memory>
#include <string>

/// What a friend's record tells of his alliance.
struct AllianceInfoSimple
{
    void FromJson(const JsonValue& answer);

    int64_t id = 0;
    std::string title;
    std::string icon;
    int32_t pvpScore = 0;
    int32_t membersCount = 0;
};

/// A friend, as messages from the server describe him.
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
