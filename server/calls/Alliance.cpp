#include "server/calls/Calls.h"

#include <algorithm>
#include <set>

#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/Alliances.h"
#include "server/rules/Neighbours.h"
#include "server/rules/Prices.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

Alliance* AskedAlliance(Turn& turn, const char* name = "allianceId")
{
    const auto found = turn.game.world.alliances.find(Text(turn.args, name));
    return found == turn.game.world.alliances.end() ? nullptr : &found->second;
}

Json Result(bool good)
{
    return Object({{"result", good}});
}

/// The game has changed its record of the alliance already, and asks for no state: it gets the true one by push.
Json RefusedInAlliance(Turn& turn)
{
    if (const Alliance* alliance = turn.game.world.AllianceOf(turn.player))
        turn.game.push(turn.player.id, "alliance.changed", Object({{"alliance", AllianceJson(turn, *alliance)}}));
    return Refused(turn, Result(false));
}

std::string Description(Turn& turn)
{
    return Shortened(Text(turn.args, "description"), AsInt(turn.game.data.Rule("allianceMaxDescriptionLength"), 200));
}

/// "clan" and a number: the game makes a picture's path of it.
std::string Icon(Turn& turn)
{
    const std::string icon = Text(turn.args, "icon");
    const std::string prefix = "clan";
    const int64_t number = icon.starts_with(prefix) ? AsInt(ToJson(icon.substr(prefix.size()))) : 0;
    return number > 0 && icon == prefix + std::to_string(number) ? icon : "clan1";
}

std::string Lowered(std::string text)
{
    for (char& c : text)
        c = c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
    return text;
}

Json GetAllianceInfo(Turn& turn)
{
    const Alliance* alliance = AskedAlliance(turn, "id");
    return Object({{"alliance", alliance ? AllianceJson(turn, *alliance) : Json()}});
}

template <class Fits>
Json FindAlliances(Turn& turn, Fits fits)
{
    Json list = Array();
    for (const auto& [id, alliance] : turn.game.world.alliances)
        if (fits(alliance))
            Append(list, AllianceJson(turn, alliance));
    return Object({{"result", std::move(list)}});
}

Json SearchAlliance(Turn& turn)
{
    const std::string title = Lowered(Text(turn.args, "title"));
    return FindAlliances(
        turn, [&](const Alliance& alliance) { return Lowered(alliance.title).find(title) != std::string::npos; });
}

Json SearchSuitable(Turn& turn)
{
    return FindAlliances(turn, [&](const Alliance& alliance) {
        return alliance.isOpen && HasRoom(turn.game.data, alliance) && alliance.minPvpScore <= turn.player.pvpScore;
    });
}

Json ValidateTitle(Turn& turn)
{
    const std::string title = Text(turn.args, "title");
    return Object({{"result", IsGoodTitle(turn.game, title)}, {"title", title}});
}

bool MayFound(Turn& turn)
{
    return turn.player.allianceId.empty() && turn.player.allianceAvailable <= turn.now;
}

bool MayJoin(Turn& turn)
{
    return MayFound(turn) && CountOf(turn.player, c_clanHall) > 0;
}

Json Create(Turn& turn)
{
    const std::string title = Text(turn.args, "title");
    if (!MayFound(turn) || !IsGoodTitle(turn.game, title) ||
        !Pay(turn.player, ReadAmounts(turn.game.data.Rule("allianceCreateCost"))))
        return Refused(turn, Result(false));
    Alliance alliance;
    alliance.id = turn.game.world.NewId();
    alliance.title = title;
    alliance.description = Description(turn);
    alliance.icon = Icon(turn);
    alliance.isOpen = Bool(turn.args, "isOpen");
    alliance.minPvpScore = Int(turn.args, "minPvpScore");
    Alliance& kept = turn.game.world.alliances[alliance.id] = std::move(alliance);
    Join(turn, turn.player, kept, OwnerRole(turn.game.data));
    return Result(true);
}

Json Modify(Turn& turn)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    if (!alliance)
        return Refused(turn, Result(false));
    const std::string title = Text(turn.args, "title");
    const bool renamed = !title.empty() && title != alliance->title;
    if ((renamed && !IsGoodTitle(turn.game, title)) ||
        ((Has(turn.args, "title") || Has(turn.args, "icon")) && !Allows(turn, *alliance, "modifyIconTitle")) ||
        ((Has(turn.args, "description") || Has(turn.args, "isOpen") || Has(turn.args, "minPvpScore")) &&
         !Allows(turn, *alliance, "modifyParams")))
        return Refused(turn, Result(false));
    if (renamed)
        alliance->title = title;
    if (Has(turn.args, "icon"))
        alliance->icon = Icon(turn);
    if (Has(turn.args, "description"))
        alliance->description = Description(turn);
    alliance->isOpen = Bool(turn.args, "isOpen", alliance->isOpen);
    alliance->minPvpScore = Int(turn.args, "minPvpScore", alliance->minPvpScore);
    PushRecord(turn, *alliance, "alliance.changed", turn.player.id);
    return Result(true);
}

Json LeaveAlliance(Turn& turn)
{
    if (turn.player.allianceId.empty())
        return Refused(turn, Result(false));
    Leave(turn, turn.player);
    return Result(true);
}

Json Drop(Turn& turn)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    if (!alliance || alliance->members.at(turn.player.id).role != OwnerRole(turn.game.data))
        return Refused(turn, Result(false));
    for (const auto& [userId, member] : std::map(alliance->members))
        if (Player* player = turn.game.world.Find(userId); player && player != &turn.player)
            Leave(turn, *player);
    return LeaveAlliance(turn);
}

/// The member that a call means, when the player may do this to its role.
Player* AllowedMember(Turn& turn, const char* argument, const std::string& right, const std::string& after = {})
{
    const Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    Player* member = turn.game.world.Find(Text(turn.args, argument));
    if (!alliance || !member || member == &turn.player || member->allianceId != alliance->id)
        return nullptr;
    const int role = alliance->members.at(member->id).role;
    return Allows(turn, *alliance, right + RoleTitle(turn.game.data, role) + after) ? member : nullptr;
}

int64_t DismissAvailable(Turn& turn)
{
    const Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    return alliance ? alliance->members.at(turn.player.id).dismissAvailable : 0;
}

Json DismissMember(Turn& turn)
{
    Player* member = AllowedMember(turn, "userId", "dismiss");
    if (!member || DismissAvailable(turn) > turn.now)
        return RefusedInAlliance(turn);
    Alliance& alliance = *turn.game.world.AllianceOf(turn.player);
    Leave(turn, *member);
    alliance.dismissed.push_back(member->id);
    alliance.members[turn.player.id].dismissAvailable =
        turn.now + AsInt(turn.game.data.Rule("allianceDismissCooldown"));
    return Result(true);
}

/// A member who stays away is sent word, beyond this server. Whom the alliance has dismissed comes back at once, unless
/// he has found another since.
Json ReturnUser(Turn& turn)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    Player* player = turn.game.world.Find(Text(turn.args, "userId"));
    if (alliance && player && player != &turn.player && player->allianceId == alliance->id)
        return Json(true);
    if (!alliance || !player || std::ranges::count(alliance->dismissed, player->id) == 0 ||
        !Allows(turn, *alliance, "inviteMember") || !HasRoom(turn.game.data, *alliance))
        return Refused(turn);
    Join(turn, *player, *alliance, FirstRole(turn.game.data));
    return Json(true);
}

Json AvailableTimestamp(Turn& turn)
{
    return Object({{"result", turn.player.allianceAvailable > turn.now ? turn.player.allianceAvailable : 0}});
}

Json SetMemberRole(Turn& turn)
{
    const int role = static_cast<int>(Int(turn.args, "roleId"));
    const Player* member = AllowedMember(turn, "userId", "changeRoleFrom", "To" + RoleTitle(turn.game.data, role));
    if (!member || role >= OwnerRole(turn.game.data))
        return RefusedInAlliance(turn);
    Alliance& alliance = *turn.game.world.AllianceOf(turn.player);
    int& held = alliance.members[member->id].role;
    const bool promoted = role > held;
    held = role;
    PushToMembers(turn, alliance, "alliance.member.changed", Object({{"userId", member->id}, {"allianceRole", role}}));
    AddLine(turn, alliance, 2,
            Object({{"isPromoted", promoted},
                    {"byUser", turn.player.caption},
                    {"locale", promoted ? "T_TEXT_CHAT_PROMOTED" : "T_TEXT_CHAT_DEMOTED"}}),
            member);
    return Json(true);
}

Json SubstituteOwner(Turn& turn)
{
    const Player* member = AllowedMember(turn, "newOwnerId", "canSubstitute");
    if (!member)
        return Refused(turn);
    Alliance& alliance = *turn.game.world.AllianceOf(turn.player);
    std::swap(alliance.members[member->id].role, alliance.members[turn.player.id].role);
    PushRecord(turn, alliance, "alliance.changed", member->id);
    for (const std::string& userId : {member->id, turn.player.id})
        PushToMembers(turn, alliance, "alliance.member.changed",
                      Object({{"userId", userId}, {"allianceRole", alliance.members[userId].role}}));
    AddLine(turn, alliance, 2,
            Object({{"isPromoted", true}, {"byUser", turn.player.caption}, {"locale", "T_TEXT_CHAT_NEW_LEADER"}}),
            member);
    return Json(true);
}

Json RequestsFromUsers(Turn& turn)
{
    Json list = Array();
    if (const Alliance* alliance = turn.game.world.AllianceOf(turn.player);
        alliance && Allows(turn, *alliance, "inviteMember"))
        for (const std::string& userId : alliance->requests)
            if (const Player* player = turn.game.world.Find(userId))
                Append(list, MemberJson(turn, *player));
    return Object({{"result", std::move(list)}});
}

Json GetUsersInfo(Turn& turn)
{
    Json list = Array();
    std::set<std::string> told;
    for (const Json& id : Items(turn.args, "users"))
        if (const Player* player = turn.game.world.Find(AsText(id)); player && told.insert(player->id).second)
            Append(list, MemberJson(turn, *player));
    return Object({{"result", std::move(list)}});
}

Json AnswerRequest(Turn& turn, bool accept)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    Player* player = turn.game.world.Find(Text(turn.args, "userId"));
    if (!alliance || !player || !Allows(turn, *alliance, "inviteMember") ||
        (accept && !HasRoom(turn.game.data, *alliance)) || std::erase(alliance->requests, player->id) == 0)
        return Refused(turn);
    if (accept && player->allianceId.empty())
        Join(turn, *player, *alliance, FirstRole(turn.game.data));
    PushToMembers(turn, *alliance, "alliance.request", Object());
    return Json(true);
}

Json Invitations(Turn& turn)
{
    Json list = Array();
    for (const auto& [id, alliance] : turn.game.world.alliances)
    {
        const auto invitation = alliance.invited.find(turn.player.id);
        const Player* sender =
            invitation != alliance.invited.end() ? turn.game.world.Find(invitation->second) : nullptr;
        if (!sender)
            continue;
        Json senderJson = MemberJson(turn, *sender);
        Add(senderJson, "level", ToJson(LevelOf(turn.game.data, sender->experience)));
        Append(list, Object({{"allianceId", id},
                             {"senderUserId", sender->id},
                             {"sender", std::move(senderJson)},
                             {"alliance", AllianceJson(turn, alliance)}}));
    }
    return Object({{"result", std::move(list)}});
}

/// With its answer the game has taken the invitation off its list: one that still holds is told anew.
Json RefusedToJoin(Turn& turn, const Alliance* alliance)
{
    if (alliance && alliance->invited.contains(turn.player.id))
        turn.game.push(turn.player.id, "alliance.invite", Object());
    return Refused(turn, Result(false));
}

Json AcceptInvitation(Turn& turn)
{
    Alliance* alliance = AskedAlliance(turn);
    if (!alliance || !alliance->invited.contains(turn.player.id) || !MayJoin(turn) ||
        !HasRoom(turn.game.data, *alliance))
        return RefusedToJoin(turn, alliance);
    Join(turn, turn.player, *alliance, FirstRole(turn.game.data));
    return Result(true);
}

Json DeclineInvitation(Turn& turn)
{
    if (Alliance* alliance = AskedAlliance(turn))
        alliance->invited.erase(turn.player.id);
    return Json(true);
}

/// An open alliance takes whoever is good enough, a closed one keeps the wish for those who decide.
Json AskToJoin(Turn& turn)
{
    Alliance* alliance = AskedAlliance(turn);
    if (!alliance || !MayJoin(turn) || turn.player.pvpScore < alliance->minPvpScore ||
        !HasRoom(turn.game.data, *alliance))
        return RefusedToJoin(turn, alliance);
    alliance->invited.erase(turn.player.id); // his wish takes its place
    if (alliance->isOpen || OnlyMatesDecide(turn, *alliance))
        Join(turn, turn.player, *alliance, FirstRole(turn.game.data));
    else if (std::find(alliance->requests.begin(), alliance->requests.end(), turn.player.id) ==
             alliance->requests.end())
    {
        alliance->requests.push_back(turn.player.id);
        PushToMembers(turn, *alliance, "alliance.request", Object());
    }
    return Result(true);
}

Json Invite(Turn& turn)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    if (!alliance || !Allows(turn, *alliance, "begPlayerToEnter"))
        return Refused(turn);
    for (const Json& id : Items(turn.args, "users"))
    {
        Player* player = turn.game.world.Find(AsText(id));
        if (!player || !player->allianceId.empty())
            continue;
        std::string& sender = alliance->invited[player->id];
        if (std::exchange(sender, turn.player.id) != turn.player.id)
            turn.game.push(player->id, "alliance.invite", Object());
        if (turn.game.matesAct && player->unplayed && HasRoom(turn.game.data, *alliance))
            Join(turn, *player, *alliance, FirstRole(turn.game.data));
    }
    return Json(true);
}

Json DailyQuest(Turn& turn)
{
    const Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    return Object({{"status", alliance ? QuestStatus(*alliance, turn.now) : Object()}});
}

} // namespace

void AddAllianceCalls(CallTable& table)
{
    table.calls.insert({
        {"getAllianceInfo", GetAllianceInfo},
        {"searchAlliance", SearchAlliance},
        {"allianceSearchSuitable", SearchSuitable},
        {"validateAllianceTitle", ValidateTitle},
        {"allianceCreate", Create},
        {"allianceModify", Modify},
        {"allianceLeave", LeaveAlliance},
        {"allianceDrop", Drop},
        {"allianceDismissMember", DismissMember},
        {"allyReturnUser", ReturnUser},
        {"alliance_getDismissAvailableTime",
         [](Turn& turn) {
             return Object({{"availableTime", DismissAvailable(turn)}});
         }},
        {"allianceAvailableTimestamp", AvailableTimestamp},
        {"alliance_setMemberRole", SetMemberRole},
        {"alliance_substituteOwner", SubstituteOwner},
        {"allyRequestFromUserGetAll", RequestsFromUsers},
        {"getUsersInfo", GetUsersInfo},
        {"allianceAcceptRequest", [](Turn& turn) { return AnswerRequest(turn, true); }},
        {"allianceDeclineRequest", [](Turn& turn) { return AnswerRequest(turn, false); }},
        {"allyRequestFromAllyGetAll", Invitations},
        {"allyRequestFromAllyAccept", AcceptInvitation},
        {"allyRequestFromAllyDecline", DeclineInvitation},
        {"allyRequestFromUserSend", AskToJoin},
        {"allyRequestFromAllySend", Invite},
        {"alliance_dailyQuest_getStatus", DailyQuest},
    });
}

} // namespace server
