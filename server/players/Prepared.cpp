#include "server/players/Prepared.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "server/Secrets.h"
#include "server/players/VillagePlan.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

constexpr int c_tutorialOver = 999;
constexpr int c_goldMine = 2;
constexpr int64_t c_day = 24 * 3600;

struct Profile
{
    const char* name;
    const char* caption;
    int days;        // since the registration
    double progress; // through the player's levels
    int64_t pvpScore;
    int64_t premium;
    double filled;     // of the stores
    int64_t valuables; // of each resource that no building stores
};

// By growth. The largest has the longest name that a player may choose.
constexpr Profile c_profiles[] = {
    {"new"},
    {"beginner", "Springwell", 0, 0.06, 0, 500, 0.5, 0},
    {"grown", "Greenhollow", 30, 0.4, 600, 2000, 0.5, 100},
    {"largest", "Great Wolfsmouth", 400, 1, 4200, 100'000, 0.9, 5000},
};

std::map<std::string, void (*)(Turn&, Growth)>& Preparations()
{
    static std::map<std::string, void (*)(Turn&, Growth)> preparations;
    return preparations;
}

void Register(Turn& turn)
{
    Player& player = turn.player;
    player.authKey = RandomText(32);
    player.password = RandomText(16);
    player.registered = player.lastLogin = turn.now;
    player.protectedUntil = turn.now + 3 * c_day;
    player.resources = {{Resource::c_premium, 500}, {Resource::c_gold, 1000}, {Resource::c_food, 1000}};
    player.buildings = FirstVillage(turn.game.data, turn.now);
    for (Building& building : player.buildings)
        building.stateTimestamp -=
            building.typeId == c_goldMine ? c_day / 24 : 0; // something to collect in the tutorial
    std::ranges::move(Surroundings(turn.game.data, NextBuildingId(player), turn.now), back_inserter(player.buildings));
    const Items lessons(turn.game.data.library, "tutorial");
    player.tutorProgress = lessons.begin() == lessons.end() ? c_tutorialOver : 0;
    player.settings = Object({{"2nd_builder_sale_start", turn.now}});
}

void Age(Turn& turn, const Profile& profile)
{
    Player& player = turn.player;
    player.caption = profile.caption;
    player.language = "en";
    player.tutorProgress = c_tutorialOver;
    player.pvpScore = profile.pvpScore;
    player.registered -= profile.days * c_day;
    if (profile.days > 0)
        player.protectedUntil = 0;
    player.settings = Object({{"2nd_builder_sale_start", player.registered}});
    player.reviews = 1; // or he would be asked for stars as he comes home
    const Items levels(turn.game.data.library, "level");
    if (const auto count = levels.end() - levels.begin())
        player.experience = Int(levels.begin()[static_cast<int>(double(count - 1) * profile.progress)], "experience");
}

void FillStores(Turn& turn, const Profile& profile)
{
    for (const Json& resource : Items(turn.game.data.library, "resource"))
    {
        const int id = static_cast<int>(Int(resource, "id"));
        const int64_t capacity = Capacity(turn.game.data, turn.player, id);
        const bool isStored = capacity != std::numeric_limits<int64_t>::max();
        const int64_t amount = isStored ? static_cast<int64_t>(double(capacity) * profile.filled)
                                        : std::min(profile.valuables, Int(resource, "cap", profile.valuables));
        if (amount > 0 && !Bool(resource, "earnedOnly"))
            turn.player.resources[id] = amount;
    }
    turn.player.resources[Resource::c_premium] = profile.premium;
}

} // namespace

Preparation::Preparation(const char* feature, void (*prepare)(Turn&, Growth))
{
    Preparations()[feature] = prepare;
}

Growth GrowthNamed(const std::string& name)
{
    const auto found = std::ranges::find(c_profiles, name, &Profile::name);
    if (found == std::end(c_profiles))
        throw std::invalid_argument("no prepared player \"" + name + "\": there are new, beginner, grown and largest");
    return static_cast<Growth>(found - c_profiles);
}

Player& AddPlayer(Game& game, Growth growth, int64_t now)
{
    const std::string id = std::to_string(++game.world.lastPlayerId);
    Player& player = game.world.players[id];
    player.id = id;
    const Json nothing;
    Turn turn{game, player, nothing, now};
    Register(turn);
    if (growth == Growth::New)
    {
        if (const int newName = static_cast<int>(Int(game.data.Rule("playerRename"), "resourceId")); newName > 0)
            player.resources[newName] = 1;
        AcknowledgeTasks(turn);
        return player;
    }

    const Profile& profile = c_profiles[static_cast<size_t>(growth)];
    Age(turn, profile);
    player.buildings = PlanVillage(game.data, growth, now);
    FillStores(turn, profile);
    Settle(turn); // or the first request would begin a new day and drop what belongs to this one
    for (const auto& [feature, prepare] : Preparations())
        prepare(turn, growth);
    return player;
}

} // namespace server
