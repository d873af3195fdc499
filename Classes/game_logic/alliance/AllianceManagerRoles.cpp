#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include <algorithm>

using namespace JsonHelper;
using utils::string::Capitalize;
using utils::string::toString;

std::string AllianceManager::AllianceRole::GetTitle() const
{
    return GetAllianceRoleTitle(id);
}

std::string AllianceManager::AllianceRole::GetChangeTitle(int fromRoleId) const
{
    return tr("T_ALLIANCE_BTN_ROLE_TO_" + toString(id) + "_FROM_" + toString(fromRoleId));
}

void AllianceManager::ReadRoles(const JsonValue& alliance)
{
    EnumerateArr(alliance, "role", [this](uint64_t, const JsonValue& value) {
        AllianceRole role;
        ReadInt(value, "id", role.id);
        ReadString(value, "type", role.type);
        EnumerateArr(value, "allow", [&](uint64_t, const JsonValue& right) { role.allow.insert(ReadString(right)); });
        m_roles[role.id] = role;
    });
}

const AllianceManager::AllianceRole& AllianceManager::GetRole(int roleId) const
{
    static const AllianceRole none;
    const AllianceRole* role = utils::Find(m_roles, roleId);
    return role ? *role : none;
}

const AllianceManager::AllianceRole& AllianceManager::GetMemberRole(const std::string& userId) const
{
    constexpr int noRole = -1;
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    return GetRole(clan ? clan->GetClanMember(userId).allianceRole : noRole);
}

const std::string& AllianceManager::GetOwner(std::shared_ptr<const ClanInfo> clan) const
{
    static const std::string nobody;
    if (!clan)
        clan = gc()->GetGameInfo().GetClanInfo();
    if (!QX_ASSERT(clan, "Can't be!") || m_roles.empty())
        return nobody;
    const auto owner = std::ranges::find(clan->members, m_roles.rbegin()->first, &ClanMemberInfo::allianceRole);
    return owner != clan->members.end() ? owner->id : nobody;
}

bool AllianceManager::IsOwner() const
{
    const GameInfo& player = gc()->GetGameInfo();
    return player.GetClanInfo() && GetOwner() == player.GetId();
}

bool AllianceManager::DoesMemberHasAccess(RoleAction action, const std::string& targetId, int newRoleId,
                                          std::shared_ptr<const ClanInfo> clan, const std::string& actorId) const
{
    if (!QX_ASSERT(bool(clan) == !actorId.empty(), "Invalid parameters!"))
        return false;
    const GameInfo& player = gc()->GetGameInfo();
    const std::string& actor = clan ? actorId : player.GetId();
    if (!clan)
        clan = player.GetClanInfo();
    if (!clan)
        return false;

    const std::set<std::string>& rights = GetRole(clan->GetClanMember(actor).allianceRole).allow;
    const std::string target = Capitalize(GetRole(clan->GetClanMember(targetId).allianceRole).type);
    switch (action)
    {
    case RoleAction::BegPlayerToEnter:
        return rights.contains("begPlayerToEnter");
    case RoleAction::InviteMember:
        return rights.contains("inviteMember");
    case RoleAction::ModifyIconTitle:
        return rights.contains("modifyIconTitle");
    case RoleAction::ModifyParams:
        return rights.contains("modifyParams");
    case RoleAction::Modify:
        return rights.contains("modifyParams") || rights.contains("modifyIconTitle");
    case RoleAction::Dismiss:
        if (actor == targetId || (actor == player.GetId() && gc()->GetTimeLeft(m_dismissAvailableTime) > 0))
            return false;
        return rights.contains("dismiss" + target);
    case RoleAction::ChangeRole:
        return rights.contains("changeRoleFrom" + target + "To" + Capitalize(GetRole(newRoleId).type));
    case RoleAction::Substitute:
        return rights.contains("canSubstitute" + target);
    }
    return QX_ASSERT(false, "Can't be!");
}

void AllianceManager::AllianceChangeMemberRole(const std::string& userId, int roleId)
{
    m_protocol->AddRequestToBatch(Args{{"userId", userId}, {"roleId", toString(roleId)}}, "alliance_setMemberRole",
                                  "alliance_setMemberRole", false);
    SetMemberRole(userId, roleId);
}

void AllianceManager::SetMemberRole(std::string userId, int roleId)
{
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    if (ClanMemberInfo* member = clan ? clan->FindMember(userId) : nullptr)
        member->allianceRole = roleId;
    m_memberRoleChanged.Call(userId, roleId);
}

void AllianceManager::SubstituteOwnerTo(const std::string& userId)
{
    m_protocol->AddRequestToBatch(Args{{"newOwnerId", userId}}, "alliance_substituteOwner", "alliance_substituteOwner",
                                  false);
}
