/*
 * Holds the rules of alliances: membership and roles, chat, the daily star quest and requests for
 * soldiers. The functions change the alliance's record in the world and push the change to its
 * members, so both sides stay in step. Membership is kept twice, as the player's allianceId and as
 * an entry in the alliance's members; Join and Leave change both together. Rights and limits come
 * from the game data, with defaults where a rule is absent, and are for callers to check first:
 * Join, GiveHelp and the others act without asking.
 */
#include "server/rules/Alliances.h"

#include <algorithm>
#include <cctype>

#include "server/calls/Shapes.h"
#include "server/rules/Neighbours.h"
#include "server/rules/Settle.h"
#include "server/rules/events/Crusade.h"

namespace server
{

namespace
{

constexpr size_t c_keptLines = 50;

Items Roles(const GameData& data)
{
    return Items(Get(data.Rule("alliance"), "role"));
}

// Sums whatever is stored, even from a past day, so callers compare questDay with today first.
int QuestSum(const Alliance& alliance)
{
    int sum = 0;
    for (const auto& [userId, stars] : alliance.questStars)
        sum += stars;
    return sum;
}

// The chest can be claimed for three days; the notice and its body carry the same id and expiry.
Notice ChestNotice(Turn& turn, int64_t chestId)
{
    const int64_t expires = turn.now + 3 * 24 * 3600;
    Notice notice;
    notice.id = turn.game.world.NewId();
    notice.type = "allianceDailyQuestReward";
    notice.ts = turn.now;
    notice.expireTimestamp = expires;
    notice.details =
        Object({{"body", Object({{"id", notice.id}, {"chestId", chestId}, {"expireTimestamp", expires}})}});
    return notice;
}

// Adds to the stack of the same type and level, or starts a new one. Where the unit type has an id
// field, a new stack takes the last one's id plus 1, which keeps ids distinct as long as stacks
// are appended in rising order.
template <class Unit>
void Receive(std::vector<Unit>& units, const GivenUnit& given)
{
    for (Unit& unit : units)
        if (unit.typeId == given.typeId && unit.level == given.level)
        {
            unit.amount += given.amount;
            return;
        }
    Unit added;
    added.typeId = given.typeId;
    added.level = given.level;
    added.amount = given.amount;
    if constexpr (requires { added.id; })
        added.id = units.empty() ? 1 : units.back().id + 1;
    units.push_back(added);
}

} // namespace

// Starts from 1, so without any roles in the game data the owner's role is 1, and FirstRole gives
// the same.
int OwnerRole(const GameData& data)
{
    int greatest = 1;
    for (const Json& role : Roles(data))
        greatest = std::max(greatest, static_cast<int>(Int(role, "id")));
    return greatest;
}

// Starts from the greatest id and goes down, passing over ids of 0 or less: a role without an id
// does not become the beginners' role.
int FirstRole(const GameData& data)
{
    int least = OwnerRole(data);
    for (const Json& role : Roles(data))
        if (const int id = static_cast<int>(Int(role, "id")); id > 0)
            least = std::min(least, id);
    return least;
}

std::string RoleTitle(const GameData& data, int roleId)
{
    std::string type;
    for (const Json& role : Roles(data))
        if (Int(role, "id") == roleId)
            type = Text(role, "type");
    // An unknown role leaves the text empty, and then there is no first letter to change. The cast
    // is needed because toupper is undefined for negative char values.
    if (!type.empty())
        type[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(type[0])));
    return type;
}

// Strangers have no rights. A role found in the game data is judged by its "allow" list alone, the
// owner's included; the last line is reached only by a role that has no entry there.
bool Allows(Turn& turn, const Alliance& alliance, const std::string& right)
{
    const auto member = alliance.members.find(turn.player.id);
    if (member == alliance.members.end())
        return false;
    for (const Json& role : Roles(turn.game.data))
    {
        const Items allowed(role, "allow");
        if (Int(role, "id") == member->second.role)
            return std::any_of(allowed.begin(), allowed.end(), [&](const Json& name) { return AsText(name) == right; });
    }
    return member->second.role == OwnerRole(turn.game.data); // no roles in the game data
}

bool IsGoodTitle(const Game& game, const std::string& title)
{
    // The length is counted in bytes, not letters, and both limits are themselves allowed. Titles
    // that differ only in case count as different.
    if (std::ssize(title) < AsInt(game.data.Rule("allianceMinTitleLength"), 3) ||
        std::ssize(title) > AsInt(game.data.Rule("allianceMaxTitleLength"), 32) ||
        title.find_first_of("<&") != std::string::npos)
        return false;
    return std::ranges::none_of(game.world.alliances, [&](const auto& entry) { return entry.second.title == title; });
}

bool HasRoom(const GameData& data, const Alliance& alliance)
{
    return std::ssize(alliance.members) < AsInt(data.Rule("allianceMembersLimit"), 20);
}

void Join(Turn& turn, Player& player, Alliance& alliance, int role)
{
    player.allianceId = alliance.id;
    alliance.members[player.id] = {.role = role, .skulls = SkullsOf(turn, player)};
    // An unplayed member does not reset this, only a real player's arrival does.
    if (!player.unplayed)
        alliance.matesActed = 0; // what they did before is none of his
    // Goes through all alliances, not just the joined one: an old request or invitation left
    // elsewhere would outlive his choice.
    for (auto& [id, other] : turn.game.world.alliances)
    {
        std::erase(other.requests, player.id);
        std::erase(other.dismissed, player.id);
        other.invited.erase(player.id);
    }
    // A founder is alone, so there is nobody to tell and no line to write.
    if (alliance.members.size() == 1)
        return;
    PushRecord(turn, alliance, "alliance.newMember", player.id);
    AddLine(turn, alliance, 8, Object({{"locale", "T_TEXT_CHAT_JOINED"}}), &player);
}

void Leave(Turn& turn, Player& player)
{
    Alliance* alliance = turn.game.world.AllianceOf(player);
    if (!alliance)
        return;
    // Compares addresses, so a caller who leaves must pass turn.player itself; a copy would be
    // treated as dismissed, and the waiting time would not be set.
    const bool willing = &player == &turn.player;
    player.allianceId.clear();
    if (willing)
        player.allianceAvailable = turn.now + AsInt(turn.game.data.Rule("allianceCooldown"), 86400);
    else
        turn.game.push(player.id, "alliance.dismissMember", Object({{"userId", player.id}}));

    // Read before the erase: afterwards operator[] would create the member anew with a default
    // role.
    const bool owned = alliance->members[player.id].role == OwnerRole(turn.game.data);
    alliance->members.erase(player.id);
    std::erase_if(alliance->help, [&](const HelpRequest& help) { return help.userId == player.id; });
    if (alliance->members.empty())
    {
        // The id is copied because the original lies inside the alliance being erased. The pointer
        // is dead after this, hence the return.
        turn.game.world.alliances.erase(std::string(alliance->id));
        return;
    }
    // Pairs compare their first part first: a playing member of role 1 goes before an unplayed one
    // of role 3, and the role decides only among equals.
    const auto standing = [&](const auto& entry) {
        const Player* member = turn.game.world.Find(entry.first);
        return std::pair(member && !member->unplayed, entry.second.role);
    };
    if (owned)
        std::ranges::max_element(alliance->members, {}, standing)->second.role = OwnerRole(turn.game.data);
    PushRecord(turn, *alliance, "alliance.dismissMember", player.id);
    AddLine(turn, *alliance, 3,
            Object({{"selfKick", willing}, {"byUser", turn.player.caption}, {"locale", "T_TEXT_CHAT_DISMISSED"}}),
            &player);
}

void PushToMembers(Turn& turn, const Alliance& alliance, std::string_view type, const Json& body)
{
    for (const auto& [userId, member] : alliance.members)
        turn.game.push(userId, type, body);
}

void PushRecord(Turn& turn, const Alliance& alliance, std::string_view type, const std::string& userId)
{
    PushToMembers(turn, alliance, type, Object({{"userId", userId}, {"alliance", AllianceJson(turn, alliance)}}));
}

void AddLine(Turn& turn, Alliance& alliance, int type, Json message, const Player* about)
{
    ChatLine line;
    line.id = ++turn.game.world.lastId;
    line.type = type;
    line.timestamp = turn.now;
    line.userId = about ? about->id : turn.player.id;
    line.message = std::move(message);
    PushToMembers(turn, alliance, "allianceMessage", LineJson(turn, line));
    // Moved only after the push, which still reads the line.
    alliance.dialog.push_back(std::move(line));
    if (alliance.dialog.size() > c_keptLines)
        alliance.dialog.erase(alliance.dialog.begin());
}

std::string ChatText(Turn& turn)
{
    // Shortened before it is escaped: the other way round, the cut could fall inside an escape
    // sequence, and escapes would use up the allowed length.
    return Escaped(Shortened(Text(turn.args, "message"), AsInt(turn.game.data.Rule("allianceMessageLength"), 200)));
}

void AddQuestStars(Turn& turn, int stars)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    if (!alliance || stars <= 0)
        return;
    // The day is turned here, by its first stars; until then the old stars stay stored and
    // QuestStatus reports 0.
    if (alliance->questDay != DayStart(turn.now))
    {
        alliance->questDay = DayStart(turn.now);
        alliance->questStars.clear();
    }
    // Taken before the stars are added, so that each prize is given once, when the sum passes it.
    // With 95 before, 10 more stars and a prize at 100, 95 < 100 <= 105 holds; the next call
    // starts from 105 and no longer matches. One call may pass several prizes.
    const int before = QuestSum(*alliance);
    alliance->questStars[turn.player.id] += stars;
    alliance->members[turn.player.id].starsWeekly += stars;
    for (const Json& prize : Items(turn.game.data.Rule("allianceDailyQuest"), "dailyQuestPrize"))
        if (const int64_t needed = Int(prize, "stars"); before < needed && needed <= before + stars)
            for (const auto& [userId, member] : alliance->members)
                if (Player* player = turn.game.world.Find(userId); player && !player->unplayed)
                    player->notices.push_back(ChestNotice(turn, Int(prize, "chestId")));

    PushToMembers(turn, *alliance, "alliance.dailyQuest.stars.add", QuestStatus(*alliance, turn.now));
    int weekly = 0;
    for (const auto& [userId, member] : alliance->members)
        weekly += member.starsWeekly;
    PushToMembers(turn, *alliance, "alliance.stars.add",
                  Object({{"allianceId", alliance->id},
                          {"userId", turn.player.id},
                          {"stars", alliance->members[turn.player.id].starsWeekly},
                          {"allianceStars", weekly}}));
}

// Changes nothing: stars of a past day are left out of the answer, not cleared.
Json QuestStatus(const Alliance& alliance, int64_t now)
{
    const bool today = alliance.questDay == DayStart(now);
    Json members = Array();
    if (today)
        for (const auto& [userId, earned] : alliance.questStars)
            Append(members, Object({{"userId", userId}, {"stars", earned}}));
    return Object({{"timestampStart", DayStart(now)},
                   {"timestampEnd", DayEnd(now)},
                   {"stars", today ? QuestSum(alliance) : 0},
                   {"starsRush", false},
                   {"userStars", std::move(members)}});
}

Json LineJson(Turn& turn, const ChatLine& line)
{
    Json json = ToJson(line);
    // Only plain strings are put into the reader's language; object messages, such as those for
    // joining, go out as they are.
    if (line.message.IsString())
        Set(json, "message", ToJson(InLanguageOf(turn.player, line.message.GetString())));
    // The author may no longer be found; the line is then sent with an empty caption and league 0.
    const Player* author = turn.game.world.Find(line.userId);
    Add(json, "villageCaption", ToJson(author ? author->caption : std::string()));
    Add(json, "leagueTypeId", ToJson(author ? LeagueOf(turn.game.data, author->pvpScore) : 0));
    return json;
}

void AskForHelp(Turn& turn, Alliance& alliance, HelpRequest help)
{
    // Keeps one request per player, on which GiveHelp relies when it takes the first that matches.
    // The removal is pushed before the new one is announced.
    if (std::erase_if(alliance.help, [&](const HelpRequest& old) { return old.userId == turn.player.id; }))
        PushToMembers(turn, alliance, "alliance.share.request.remove", Object({{"userId", turn.player.id}}));
    help.userId = turn.player.id;
    help.createTimestamp = turn.now;
    help.expireTimestamp = turn.now + Int(turn.game.data.Rule("armyShare"), "expireTime", 8 * 3600);
    // Built anew for each reader, since the message's language and the "donated" number depend on
    // him.
    for (const auto& [userId, member] : alliance.members)
        if (const Player* reader = turn.game.world.Find(userId))
            turn.game.push(userId, "alliance.share.request.add", HelpJson(help, *reader));
    alliance.help.push_back(std::move(help));
}

// The asker must exist, have an open request, and each unit type must be known, as all three are
// used unchecked. Nothing is taken from the giver's own soldiers here.
int GiveHelp(Turn& turn, Alliance& alliance, const std::string& askerId, const std::vector<GivenUnit>& units)
{
    Player& asker = *turn.game.world.Find(askerId);
    const auto help = std::ranges::find(alliance.help, askerId, &HelpRequest::userId);
    int slots = 0;
    for (const GivenUnit& unit : units)
    {
        // Counts slots, not heads: 5 soldiers of 2 slots each add 10.
        slots += turn.game.data.Unit(unit.typeId)->slots * unit.amount;
        Receive(asker.helpUnits, unit);
        Receive(help->units, unit);
    }
    help->donated[turn.player.id] += slots;
    help->receivedSlots += slots;
    ++help->gifts;
    alliance.members[turn.player.id].helpTotal += slots;
    alliance.members[turn.player.id].helpWeekly += slots;
    alliance.members[askerId].receivedWeekly += slots;
    PushToMembers(turn, alliance, "alliance.share.request.changed",
                  Object({{"userId", askerId},
                          {"donateUserId", turn.player.id},
                          {"gifts", help->gifts},
                          {"givenSlots", slots},
                          {"givenUnits", ToJson(units)}}));
    // The last gift may go above the limit, and the request closes all the same. The change is
    // pushed before this, as the erase ends the use of help.
    if (help->receivedSlots >= help->limitSlots)
    {
        alliance.help.erase(help);
        PushToMembers(turn, alliance, "alliance.share.request.remove", Object({{"userId", askerId}}));
    }
    return slots;
}

Json HelpJson(const HelpRequest& help, const Player& reader)
{
    Json json = ToJson(help);
    Set(json, "message", ToJson(InLanguageOf(reader, help.message)));
    // The stored map of all givers is replaced by the one number that this reader gave, or 0.
    const auto donated = help.donated.find(reader.id);
    Set(json, "donated", ToJson(donated == help.donated.end() ? 0 : donated->second));
    for (Json& unit : json["units"].GetArray())
        Add(unit, "id", Json(0));
    return json;
}

} // namespace server
