#include "game_logic/alliance/ClanInfo.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"

#include <algorithm>
#include <functional>

namespace
{
/// The first of two members that is a text or a number.
void ReadEither(const JsonValue& value, const char* name, const char* other, std::string& text)
{
    if (!JsonHelper::ReadString(value, name, text))
        JsonHelper::ReadString(value, other, text);
}

void SortMembers(std::vector<ClanMemberInfo>& members)
{
    const auto orderBy = [&members](int32_t ClanMemberInfo::*score) {
        std::ranges::stable_sort(members, std::greater(), score);
    };
    orderBy(&ClanMemberInfo::oldPvpScore);
    for (size_t i = 0; i < members.size(); ++i)
        members[i].placeChange = int32_t(i);
    orderBy(&ClanMemberInfo::pvpScore);
    for (size_t i = 0; i < members.size(); ++i)
        members[i].placeChange -= int32_t(i);
}
} // namespace

void ReadJsonProperty(ClanMemberInfo& member, const JsonValue& value)
{
    ReadEither(value, "id", "userId", member.id);
    JsonHelper::ReadString(value, "villageCaption", member.villageCaption);
    JsonHelper::ReadInt(value, "allianceRole", member.allianceRole);
    JsonHelper::ReadInt(value, "pvpScore", member.pvpScore);
    JsonHelper::ReadInt(value, "helpAmountTotal", member.helpAmountTotal);
    JsonHelper::ReadInt(value, "helpAmountWeekly", member.helpAmountWeekly);
    JsonHelper::ReadInt(value, "oldPvpScore", member.oldPvpScore);
    JsonHelper::ReadInt(value, "shareDonatedAmountWeekly", member.shareDonatedAmountWeekly);
    JsonHelper::ReadInt(value, "shareReceivedAmountWeekly", member.shareReceivedAmountWeekly);
    JsonHelper::ReadInt(value, "leagueTypeId", member.leagueTypeId);
    JsonHelper::ReadInt(value, "pvpStarsWeekly", member.pvpStarsWeekly);
    JsonHelper::ReadInt(value, "lastLoginTime", member.lastLoginTime);
    if (const AllianceManager* alliances = Sl::TryGet<AllianceManager>())
        member.isLongOffline = member.id != gc()->GetGameInfo().GetId() && alliances->IsMemberLongOffline(member);
}

void ReadJsonProperty(ClanInfo& clan, const JsonValue& value)
{
    if (!JsonHelper::ReadInt(value, "id", clan.id))
        return;
    JsonHelper::ReadString(value, "icon", clan.icon);
    JsonHelper::ReadString(value, "title", clan.title);
    JsonHelper::ReadString(value, "description", clan.description);
    JsonHelper::ReadInt(value, "pvpScore", clan.pvpScore);
    JsonHelper::ReadInt(value, "membersCount", clan.membersCount);
    clan.isOpen = JsonHelper::ReadInt<int>(JsonHelper::GetValue(value, "isOpen")) == 1;
    JsonHelper::ReadInt(value, "minPvpScore", clan.minPvpScore);
    JsonHelper::ReadInt(value, "weeklyDonated", clan.weeklyDonated);
    JsonHelper::ReadInt(value, "weeklyStars", clan.weeklyStars);

    JsonHelper::EnumerateArr(value, "members", [&clan](uint64_t, const JsonValue& element) {
        ReadJsonProperty(clan.members.emplace_back(), element);
        clan.weeklyStars += clan.members.back().pvpStarsWeekly;
    });
    SortMembers(clan.members);
}

void ReadJsonProperty(ClanInfo& clan, const JsonValue& value, std::string_view name)
{
    JsonHelper::DoForVal(value, name, [&clan](const JsonValue& member) { ReadJsonProperty(clan, member); });
}

void ReadJsonProperty(TopEntry& entry, const JsonValue& value)
{
    ReadEither(value, "villageCaption", "title", entry.name);
    ReadEither(value, "userId", "allianceId", entry.id);
    JsonHelper::ReadInt(value, "place", entry.place);
    if (!JsonHelper::ReadInt(value, "value", entry.score))
        JsonHelper::ReadInt(value, "pvpScore", entry.score);
    JsonHelper::ReadInt(value, "level", entry.level);
    JsonHelper::ReadInt(value, "membersCount", entry.membersCount);
    JsonHelper::ReadString(value, "icon", entry.icon);
    JsonHelper::ReadString(JsonHelper::GetObject(value, "alliance"), "title", entry.allianceTitle);
}

bool ClanInfo::operator==(const ClanInfo& other) const
{
    return title == other.title && description == other.description && icon == other.icon && id == other.id &&
           isOpen == other.isOpen && pvpScore == other.pvpScore && membersCount == other.membersCount &&
           minPvpScore == other.minPvpScore && members.size() == other.members.size() &&
           std::all_of(members.begin(), members.end(), [&other](const ClanMemberInfo& member) {
               return std::any_of(other.members.begin(), other.members.end(),
                                  [&member](const ClanMemberInfo& peer) { return peer.id == member.id; });
           });
}

const ClanMemberInfo& ClanInfo::GetClanMember(const std::string& userId) const
{
    static const ClanMemberInfo nobody;
    const auto found = std::find_if(members.begin(), members.end(),
                                    [&userId](const ClanMemberInfo& member) { return member.id == userId; });
    return found != members.end() ? *found : nobody;
}

ClanMemberInfo* ClanInfo::FindMember(const std::string& userId)
{
    const auto found = std::ranges::find(members, userId, &ClanMemberInfo::id);
    return found != members.end() ? &*found : nullptr;
}

bool IsSameClan(const ClanInfo* left, const ClanInfo* right)
{
    return left && right ? *left == *right : left == right;
}

std::string GetAllianceRoleTitle(int roleId)
{
    return tr("T_ALLIANCE_ROLE_" + utils::string::toString(roleId));
}
