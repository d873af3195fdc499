#include "server/rules/Neighbours.h"

#include <algorithm>
#include <array>
#include <map>

#include "server/Secrets.h"
#include "server/players/VillagePlan.h"
#include "server/rules/Alliances.h"

namespace server
{

namespace
{

constexpr std::array<const char*, 12> c_villages = {"Oakhill",  "Fernwater", "Stonebridge", "Larkfield",
                                                    "Mosswood", "Redcliff",  "Windhaven",   "Thornbury",
                                                    "Ashford",  "Goldmere",  "Elmstead",    "Rookery"};
constexpr std::array<const char*, 3> c_alliances = {"Owls", "Foxes", "Badgers"};
constexpr std::array<int64_t, 3> c_leastScores = {0, 100, 1000};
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

std::string InLanguageOf(const Player& reader, const std::string& words)
{
    static const std::map<std::string, std::string> german = {
        {"All are welcome", "Alle sind willkommen"},
        {"Robbers", "Räuber"},
        {"Welcome! Ask for soldiers whenever you need some.",
         "Willkommen! Bitte um Soldaten, wann immer du welche brauchst."},
        {"Archers, please", "Schützinnen, bitte"}};
    const auto found = reader.language == "de" ? german.find(words) : german.end();
    return found == german.end() ? words : found->second;
}

} // namespace server
