#include "server/rules/Neighbours.h"

#include <algorithm>
#include <array>
#include <map>

#include "server/Secrets.h"
#include "server/players/VillagePlan.h"
#include "server/rules/Alliances.h"
#include "server/rules/Rivals.h"
#include "server/rules/Settle.h"
#include "server/rules/Training.h"

namespace server
{

namespace
{

constexpr std::array<const char*, 12> c_villages = {"Oakhill",  "Fernwater", "Stonebridge", "Larkfield",
                                                    "Mosswood", "Redcliff",  "Windhaven",   "Thornbury",
                                                    "Ashford",  "Goldmere",  "Elmstead",    "Rookery"};
constexpr std::array<const char*, 3> c_alliances = {"Owls", "Foxes", "Badgers"};
constexpr std::array<int64_t, 3> c_leastScores = {0, 100, 1000};
constexpr int64_t c_matesPause = 1800; // between the fights of an alliance's neighbours
constexpr int c_fewMates = 4;          // as many as an alliance finds without asking
constexpr int c_fighter = 1;
constexpr int c_archer = 2;
constexpr int c_firstGrown = 8; // from this one on they have walls and several towers

Player MakeNeighbour(const GameData& data, int number, int64_t now)
{
    Player player;
    player.id = std::to_string(number + 1);
    player.authKey = RandomText(32); // nobody plays them, so nobody may sign for them
    player.password = RandomText(16);
    player.unplayed = true;
    player.caption = c_villages[static_cast<size_t>(number)];
    player.registered = now - 100 * 24 * 3600;
    player.lastLogin = now - number * 3600;
    player.pvpScore = number * 120;
    player.resources = {{Resource::c_gold, 3000 + 2000 * number}, {Resource::c_food, 3000 + 2000 * number}};
    player.buildings = PlanVillage(data, number < c_firstGrown ? Growth::Beginner : Growth::Grown, player.registered);
    const Items levels(data.library, "level");
    if (const auto count = levels.end() - levels.begin())
        player.experience = Int(levels.begin()[std::min<std::ptrdiff_t>(number, count - 1)], "experience");
    return player;
}

std::vector<Player*> MatesIn(World& world, const Alliance& alliance)
{
    std::vector<Player*> mates;
    for (const auto& [userId, member] : alliance.members)
        if (Player* mate = world.Find(userId); mate && mate->unplayed)
            mates.push_back(mate);
    return mates;
}

/// A few come by themselves. Whoever was dismissed doesn't, and nobody comes in his place. Tells whether one has come.
bool LetNeighbourJoin(Turn& turn, Alliance& alliance)
{
    World& world = turn.game.world;
    const auto dismissed = std::ranges::count_if(alliance.dismissed, [&](const std::string& userId) {
        const Player* player = world.Find(userId);
        return !player || player->unplayed;
    });
    if (!alliance.isOpen || !HasRoom(turn.game.data, alliance) ||
        std::ssize(MatesIn(world, alliance)) + dismissed >= c_fewMates)
        return false;
    Player* village = FindRival(world, turn.game.data, turn.player, turn.now);
    if (!village || !village->allianceId.empty() || village->pvpScore < alliance.minPvpScore ||
        std::ranges::count(alliance.dismissed, village->id) > 0)
        return false;
    Join(turn, *village, alliance, FirstRole(turn.game.data));
    return true;
}

/// As much as one member may give to the oldest request of somebody who plays, at the level of his own soldiers.
void GiveAsMate(Turn& turn, Alliance& alliance, int unit)
{
    const UnitType* type = turn.game.data.Unit(unit);
    for (const HelpRequest& help : alliance.help)
    {
        const Player* asker = turn.game.world.Find(help.userId);
        if (!type || !asker || asker->unplayed || help.expireTimestamp <= turn.now)
            continue;
        const auto donated = help.donated.find(turn.player.id);
        const int allowed = help.donateLimit - (donated == help.donated.end() ? 0 : donated->second);
        const int amount = std::min(allowed, help.limitSlots - help.receivedSlots) / std::max(type->slots, 1);
        if (amount <= 0)
            continue;
        GiveHelp(turn, alliance, asker->id, {{unit, UnitLevelOf(turn.game.data, *asker, unit), amount}});
        return;
    }
}

/// One after the other has a turn. Only today's fights count.
void LetMateAct(Turn& turn, Alliance& alliance, int64_t today)
{
    const std::vector<Player*> mates = MatesIn(turn.game.world, alliance);
    if (mates.empty())
        return;
    const auto number = static_cast<size_t>(turn.now / c_matesPause);
    Player& mate = *mates[number % mates.size()];
    Turn acting{turn.game, mate, turn.args, turn.now};
    if (turn.now > today)
        AddQuestStars(acting, 1 + static_cast<int>(number % 3));
    GiveAsMate(acting, alliance, number % 2 ? c_archer : c_fighter);
    const auto isOpen = [&](const HelpRequest& help) {
        return help.userId == mate.id && help.expireTimestamp > turn.now;
    };
    if (std::ranges::none_of(alliance.help, isOpen))
        AskAsNeighbour(acting, alliance, mate);
}

} // namespace

void AddNeighbours(World& world, const GameData& data, int64_t now)
{
    for (size_t i = 0; i < c_alliances.size(); ++i)
    {
        Alliance alliance;
        alliance.id = world.NewId();
        alliance.title = c_alliances[i];
        alliance.description = "All are welcome";
        alliance.icon = "clan" + std::to_string(i + 1);
        alliance.isOpen = i != 1;
        alliance.minPvpScore = c_leastScores[i];
        for (int number = static_cast<int>(i); number < static_cast<int>(c_villages.size()); number += 3)
        {
            Player player = MakeNeighbour(data, number, now);
            player.allianceId = alliance.id;
            alliance.members[player.id].role = alliance.members.size() == 1 ? OwnerRole(data) : FirstRole(data);
            world.players.emplace(player.id, std::move(player));
        }
        world.alliances.emplace(alliance.id, std::move(alliance));
    }
}

void AskAsNeighbour(Turn& turn, Alliance& alliance, Player& neighbour)
{
    Turn asking{turn.game, neighbour, turn.args, turn.now};
    AskForHelp(asking, alliance, {.message = "Archers, please"});
}

void LetMatesAct(Turn& turn)
{
    Alliance* alliance = turn.game.world.AllianceOf(turn.player);
    if (!alliance)
        return;
    int64_t& time = alliance->matesActed;
    if (time == 0 || time > turn.now) // the clock may have been ahead, and corrected
        time = turn.now;
    bool mayCome = true; // the search takes its time, and finds the same one again as long as nobody has come
    while (time + c_matesPause <= turn.now)
    {
        time += c_matesPause;
        Turn then{turn.game, turn.player, turn.args, time};
        mayCome = mayCome && LetNeighbourJoin(then, *alliance);
        LetMateAct(then, *alliance, DayStart(turn.now));
    }
    for (Player* mate : MatesIn(turn.game.world, *alliance))
        mate->lastLogin = turn.now;
}

bool OnlyMatesDecide(Turn& turn, const Alliance& alliance)
{
    return turn.game.matesAct && std::ranges::none_of(alliance.members, [&](const auto& entry) {
               Player* member = turn.game.world.Find(entry.first);
               if (!member || member->unplayed)
                   return false;
               Turn deciding{turn.game, *member, turn.args, turn.now};
               return Allows(deciding, alliance, "inviteMember");
           });
}

std::string InLanguageOf(const Player& reader, const std::string& words)
{
    static const std::map<std::string, std::string> german = {
        {"All are welcome", "Alle sind willkommen"},
        {"Robbers", "Räuber"},
        {"The clans' week", "Die Woche der Clans"},
        {"Welcome! Ask for soldiers whenever you need some.",
         "Willkommen! Bitte um Soldaten, wann immer du welche brauchst."},
        {"Archers, please", "Schützinnen, bitte"}};
    const auto found = reader.language == "de" ? german.find(words) : german.end();
    return found == german.end() ? words : found->second;
}

} // namespace server
