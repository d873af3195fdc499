#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// The name of a role, for the player.
std::string GetAllianceRoleTitle(int roleId);

/// A member of an alliance.
struct ClanMemberInfo
{
    std::string GetAlianceRoleString() const { return GetAllianceRoleTitle(allianceRole); }

    std::string id;
    int32_t allianceRole = 0;
    int32_t pvpScore = 0;
    int32_t citadelScore = 0; // filled by the citadel's rating
    int64_t lastLoginTime = -1;
    bool isLongOffline = false;
    std::string villageCaption;
    int32_t helpAmountTotal = 0;
    int32_t helpAmountWeekly = 0;
    int32_t oldPvpScore = 0;
    int32_t shareDonatedAmountWeekly = 0;
    int32_t shareReceivedAmountWeekly = 0;
    int32_t placeChange = 0; // places won since the old score was taken
    int32_t leagueTypeId = 0;
    int32_t questStars = 0; // filled by the alliance's daily quest
    int32_t pvpStarsWeekly = 0;
};

/// An alliance. Its members are ordered by score, the best first.
struct ClanInfo
{
    /// Whether it is the same alliance with the same members; their scores don't matter.
    bool operator==(const ClanInfo& other) const;
    /// A member without id when there is none.
    const ClanMemberInfo& GetClanMember(const std::string& userId) const;
    /// Null when there is none.
    ClanMemberInfo* FindMember(const std::string& userId);

    std::string title;
    std::string description;
    std::string icon;
    int64_t id = 0;
    bool isOpen = false;
    int32_t pvpScore = 0;
    int32_t membersCount = 0;
    int32_t minPvpScore = 0;
    int32_t weeklyStars = 0;
    uint64_t weeklyDonated = 0;
    std::vector<ClanMemberInfo> members;
};

/// Both are missing, or they are equal.
bool IsSameClan(const ClanInfo* left, const ClanInfo* right);

/// A row of a list of the best players or alliances.
struct TopEntry
{
    std::string name;
    std::string id;
    std::string allianceTitle;
    int32_t place = 0;
    int32_t level = 0;
    int64_t score = 0;
    int32_t membersCount = 0;
    std::string icon;
};

// Readers for new records. The third form reads a member of an object, when it is there.

void ReadJsonProperty(ClanMemberInfo& member, const JsonValue& value);
void ReadJsonProperty(ClanInfo& clan, const JsonValue& value);
void ReadJsonProperty(ClanInfo& clan, const JsonValue& value, std::string_view name);
void ReadJsonProperty(TopEntry& entry, const JsonValue& value);
