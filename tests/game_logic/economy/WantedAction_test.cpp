// An action that lacked premium currency goes on once that is bought.

#include "Economy.h"

#include "game_logic/army/ArmyManager.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/village/BuildingManager.h"
#include "tests/support/driver/Books.h"

namespace
{
constexpr int c_grove = 201;

GameBuilding* First(int typeId)
{
    return gc()->GetHomeMap()->GetBuildingByServerId(Buildings().GetBuildingServerId(typeId));
}

/// One builder, a hurt hero, empty armies, a grove to clear.
void WithWorkToDo(server::Turn& turn)
{
    server::Player& player = turn.player;
    // Leaves a single builder, so that the work each wish begins occupies him; with another one
    // free, a second job could start at once.
    std::erase_if(player.buildings, [](const auto& each) { return each.typeId >= 13 && each.typeId <= 16; });
    // A grove of its own is added just when the player has none, so that First(c_grove) finds a
    // building either way.
    if (std::ranges::count(player.buildings, c_grove, &server::Building::typeId) == 0)
        player.buildings.push_back({.id = 9000, .typeId = c_grove, .level = 1, .x = 2, .y = 2});
    player.armies = {};
    // A hero who becomes available 900 seconds from now counts as hurt until then, which gives the
    // Hero wish something to speed up.
    player.heroes.at(0).availableTimestamp = turn.now + 900;
    player.resources[c_gold] = player.resources[c_food] = 60'000;
}

struct Wish
{
    const char* name;
    void (*begin)(); // work that ends by itself, or null
    void (*ask)();
};

void UpgradeTheTower()
{
    Shop().UpgradeItem(First(c_tower)->GetServerId());
}

void TrainFighters()
{
    for (int count = 0; count < 10; ++count)
        Armies().Enqueue(1, c_fighter, false, false);
}

// The order matters: the first five end by themselves and are the ones WantedSpeedUp runs on. The
// last four have nothing to wait for, so their begin is null.
const Wish c_wishes[] = {
    {"Building", UpgradeTheTower, [] { Shop().AccelerateItem(First(c_tower)); }},
    {"Research", [] { Shop().StartUnitResearch(First(c_laboratory), c_fighter); },
     [] { Shop().AccelerateResearch(First(c_laboratory)); }},
    {"Training", TrainFighters, [] { Armies().Accelerate(1, true); }},
    {"Hero", [] {}, [] { Heroes().CheckAndAccelerateHero(Heroes().GetInjuredHeroId(false)); }},
    {"Grove", [] { Buildings().CleanRegion(First(c_grove), false); },
     [] { Buildings().CleanRegion(First(c_grove), true); }},
    {"Shield", nullptr, [] { Shop().BuyProtection(1); }},
    {"Gold", nullptr,
     [] {
         Shop().BuyResources({{c_gold, 5000}}, WantedContentPacker::Create(WantedActionType::BuyResourcePack10), false,
                             -1, nullptr, true);
     }},
    {"ArmyBoost", nullptr, [] { Armies().BuyBoost(-1); }},
    {"MineBoost", nullptr, [] { Shop().BoostBuyForBuilding(1, First(c_goldMine)->GetServerId()); }},
};

struct WantedAction : testing::TestWithParam<Wish>
{
    /// Gives the price.
    int AskWithEmptyPockets()
    {
        if (GetParam().begin)
            GetParam().begin();
        // The premium goes after the work has begun, so that the refusal comes from the wish
        // itself and not from its preparation.
        Hold(game, {{c_premium, 0}});
        GetParam().ask();
        EXPECT_THAT(offers.Shown(), HasSubstr("premium"));
        return std::stoi(offers.wanted.at("required_rubies"));
    }

    /// What is left after a purchase that has brought the player to this amount.
    int64_t LeftOf(int64_t amount)
    {
        Hold(game, {{c_premium, amount}});
        // Calls a copy, because the action may ask again while it runs and so replace the function
        // that offers holds.
        std::function<void()>(offers.bought)();
        return game.Record().resources[c_premium];
    }

    Driver game{"grown", WithWorkToDo};
    Offers& offers = Offers::Watch();
};

using WantedSpeedUp = WantedAction;

const auto c_name = [](const auto& each) { return each.param.name; };
} // namespace

INSTANTIATE_TEST_SUITE_P(, WantedAction, testing::ValuesIn(c_wishes), c_name);
// Takes the wishes that have work under way. A new one of that kind must stand before Shield, and
// the 5 must grow with it.
INSTANTIATE_TEST_SUITE_P(, WantedSpeedUp, testing::ValuesIn(c_wishes, c_wishes + 5), c_name);

TEST_P(WantedAction, GoesOnWhenThePurchaseIsEnough)
{
    const int price = AskWithEmptyPockets();
    // One short of the price must take nothing at all; the same action then still has to work when
    // the player comes back with enough.
    EXPECT_EQ(LeftOf(price - 1), price - 1);
    EXPECT_EQ(offers.Shown(), "") << "the shop doesn't come back by itself";
    EXPECT_EQ(LeftOf(price + 100), 100);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(WantedSpeedUp, CostsNothingWhenTheWorkHasEndedMeanwhile)
{
    AskWithEmptyPockets();
    // Three days outlast any work begun here, so the speed-up that was wanted finds nothing left
    // to pay for.
    game.Skip(72h);
    gc()->RequestBuildings();
    EXPECT_EQ(LeftOf(5000), 5000);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
