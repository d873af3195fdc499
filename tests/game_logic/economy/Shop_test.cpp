/*
 * Plays the in-game shop through a Driver, which runs the game against a test server, and checks
 * what may be spent, what is offered when something is missing and what reaches the server. A
 * typical test sets the stocks with Hold, makes a move through Shop(), accepts the recorded offer
 * and compares the result. Reading offers.Shown() also empties the record, so a read in between
 * changes what the next one returns. The last test covers the markers for newly unlocked
 * buildings, which have to survive a restart on the same device.
 */
#include "Economy.h"

#include "engine/files/Files.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "map_layers/home/HomeMapLayer.h"
#include "server/rules/Rewards.h"
#include "tests/support/driver/Books.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"

#include <climits>

namespace
{
// Counts in the order the manager lists the type, so skip 1 gives the second building. With too
// few of them at() throws, and the test stops instead of using a wrong id.
int IdOf(int typeId, size_t skip = 0)
{
    return Buildings().GetBuildingsOfType(typeId).at(skip).GetId();
}

// Tests keep the id and ask again, because the objects are replaced when the map is recovered.
GameBuilding* Building(int serverId)
{
    return gc()->GetHomeMap()->GetBuildingByServerId(serverId);
}

/// Tries one cost and tells what the player sees.
std::string Check(Offers& offers, const ResourceMap& cost)
{
    // The wanted action is None, so nothing follows the check. An empty result means refused
    // without an offer, while "ok" alone means passed in silence.
    const bool passed = Shop().CheckResources(cost, nullptr, WantedContentPacker::Create(WantedActionType::None));
    return offers.Shown() + (passed ? "ok" : "");
}

/// Only two builders, and enough of everything for them.
void TwoBuilders(server::Turn& turn)
{
    // Types 14 to 16 go, both ends included. Ample stocks make sure that a refusal comes from the
    // builders and not from a price.
    std::erase_if(turn.player.buildings, [](const server::Building& b) { return b.typeId >= 14 && b.typeId <= 16; });
    turn.player.resources[c_gold] = turn.player.resources[c_food] = 40'000;
}
} // namespace

TEST(Shop, AFailedCheckOffersOrExplainsOneThing)
{
    Driver game("grown");
    Offers& offers = Offers::Watch();
    Hold(game, {{c_premium, 5}, {c_gold, 300}, {c_food, 0}, {c_catalyst, 0}, {c_pearls, 0}});
    // What is missing can be bought only as far as the storage holds it. A cost of exactly room
    // leads to an offer of room - 300, but room + 1 could never be held, so the player is told to
    // build.
    const int64_t room = Buildings().GetMaxResource(c_gold);
    // Shortages are ranked. Missing premium hides missing gold: 20 against 5 gives just "premium
    // 15". A missing catalyst hides both, and missing pearls bring neither an offer nor a pass.
    // INT64_MAX - 5 doesn't fit an int, so that offer stops at INT_MAX.
    for (const auto& [cost, seen] : std::vector<std::pair<ResourceMap, std::string>>{
             {{}, "ok"},
             {{{c_premium, 5}, {c_gold, 300}}, "ok"},
             {{{c_gold, 500}, {c_food, 7}}, "resources 1 x200, 2 x7;"},
             {{{c_gold, room}}, "resources 1 x" + std::to_string(room - 300) + ";"},
             {{{c_gold, 500}, {c_premium, 20}}, "premium 15;"},
             {{{c_premium, INT64_MAX}}, "premium " + std::to_string(INT_MAX) + ";"},
             {{{c_gold, 500}, {c_premium, 20}, {c_catalyst, 1}}, "catalyst;"},
             {{{c_gold, 500}, {c_pearls, 1}}, ""}})
        EXPECT_EQ(Check(offers, cost), seen) << ToString(cost);
    EXPECT_THAT(Check(offers, {{c_gold, room + 1}}), HasSubstr("Build one more"));

    int locked = 0;
    const ScopedConnection heard = Shop().GetSignalResourcesSpendingLocked().Connect([&] { ++locked; });
    // During the attack gold is locked and premium isn't. The counter ends at 2 because the gold
    // check and the mass upgrade report the lock, and the premium check doesn't.
    game.server.Attack(game.PlayerId(), 100);
    game.Settle();
    EXPECT_EQ(Check(offers, {{c_gold, 1}}), "");
    EXPECT_EQ(Check(offers, {{c_premium, 1}}), "ok");
    EXPECT_FALSE(Shop().MassUpgrade(IdOf(c_wall), 1));
    EXPECT_EQ(locked, 2);
}

TEST(Shop, AnUpgradeGoesOnOnceWhatWasMissingIsBought)
{
    Driver game("grown");
    Offers& offers = Offers::Watch();
    const int tower = IdOf(c_tower);
    const int64_t cost = Shop().GetUpgradeBuildingCost(Building(tower), -1).at(c_gold);
    // The tower is 1000 gold short. That gold costs 5 premium, so with 4 the purchase itself falls
    // short by 1 and leads to a second offer.
    Hold(game, {{c_gold, cost - 1000}, {c_premium, 4}});

    EXPECT_FALSE(Shop().UpgradeItem(tower));
    offers.Accept();
    EXPECT_EQ(offers.Shown(), "resources 1 x1000;premium 1;");
    EXPECT_EQ(offers.wanted["action"] + " " + offers.wanted["id"] + " " + offers.wanted["level"],
              "upgradeBuilding 10 4");
    EXPECT_THAT(game.Sent("buyResourcesMulti"), IsEmpty());

    // The server knows better: the price comes back, and the offer with it.
    Resources().SetStarMoney(5);
    // The raised count exists only in the game, which therefore sends a purchase the server must
    // refuse: 5 premium asked, 4 there. The gold offer is recorded twice, once for the upgrade and
    // once after the refusal.
    Shop().UpgradeItem(tower);
    offers.Accept();
    EXPECT_EQ(Held(c_premium), 0);
    EXPECT_THAT(Imbalances(game), ElementsAre(HasSubstr("buyResourcesMulti")));
    EXPECT_EQ(offers.Shown(), "resources 1 x1000;resources 1 x1000;");

    // Makes the real premium 5, the exact price. The repeated offer still carries the upgrade, so
    // accepting it also starts the building.
    game.Give({{c_premium, 1}});
    offers.Accept();
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_TRUE(Building(tower)->IsInConstruction());
    EXPECT_EQ(Held(c_gold) + Held(c_premium), 0);
}

TEST(Shop, EachPurchaseOfResourcesResumesItsOwnAction)
{
    Driver game("grown");
    std::string resumed;
    const auto note = [&](const char* name) {
        return WantedContentConsumer::CreatePermanentCallback([&resumed, name] { resumed += name; });
    };
    // Comes from a window that is gone before the purchase is made. It has to do nothing: "closed"
    // must not appear, and the purchases around it must still resume their own actions.
    WantedContentConsumer::Callback orphan;
    {
        WantedContentConsumer window;
        window.SetCallback([&] { resumed += "closed"; });
        orphan = window.GetCallback();
    }
    for (const auto& resume : {note("a"), orphan, note("b")})
        Shop().BuyResources({{c_gold, 500}, {c_food, 300}}, resume, false, -1);
    EXPECT_EQ(game.Sent("buyResourcesMulti").at(2),
              R"({"resource":[{"id":1,"amount":500},{"id":2,"amount":300}],"requestId":"3"})");
    EXPECT_EQ(resumed, "ab");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Shop, WhatIsMissingIsPaidOnceAndBuildsOnlyWhatWasAskedFor)
{
    Driver game("grown");
    Hold(game, {{c_premium, 500}, {c_food, 0}});
    Offers& offers = Offers::Watch();
    HomeMapLayer& map = *gc()->GetHomeMapLayer();
    // Counted before anything is placed, so a farm built by mistake would show.
    const size_t farms = Buildings().GetBuildingsOfType(c_farm).size();
    map.AddBuildingGizmo(c_goldMine);
    EXPECT_FALSE(Shop().BuyItem(c_goldMine));
    offers.Accept();
    // Drops the text gathered so far, so that the empty result below speaks for the second BuyItem
    // alone.
    offers.Shown();

    // The answer is still on its way.
    EXPECT_FALSE(Shop().BuyItem(c_goldMine));
    EXPECT_EQ(offers.Shown(), "");
    // The purchase was made for a mine, but now a farm is being placed. Resuming with whatever
    // stands on the map would build the farm, hence the checks on startBuilding and on the number
    // of farms.
    Home().CleanTempObjects();
    map.AddBuildingGizmo(c_farm);
    EXPECT_THAT(game.Sent("buyResourcesMulti"), SizeIs(1));
    EXPECT_THAT(game.Sent("startBuilding"), IsEmpty());
    EXPECT_EQ(Buildings().GetBuildingsOfType(c_farm).size(), farms);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Shop, FreesABuilderAndSpeedsUpOnlyOnce)
{
    Driver game("grown", TwoBuilders);
    Offers& offers = Offers::Watch();
    const int mine = IdOf(c_goldMine), farm = IdOf(c_farm), secondFarm = IdOf(c_farm, 1);
    ASSERT_TRUE(Shop().UpgradeItem(mine));
    // The half hour puts the mine's job ahead of the farm's. With both builders busy the offer is
    // to finish the mine, and accepting it also starts the second farm.
    game.Skip(30min);
    ASSERT_TRUE(Shop().UpgradeItem(farm));
    game.Settle();

    int64_t premium = Held(c_premium);
    EXPECT_FALSE(Shop().UpgradeItem(secondFarm));
    EXPECT_EQ(offers.Shown(), "builder 10;");
    offers.Accept();
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_TRUE(!Building(mine)->IsInConstruction() && Building(secondFarm)->IsInConstruction());
    EXPECT_EQ(Held(c_premium), premium - 10);

    premium = Held(c_premium);
    // The second call comes before the first is settled and must not charge again: 16 is lost, not
    // 32. A third call after Settle sends nothing, so the two accelerateBuilding calls are the
    // freed mine and this farm.
    for (int twice = 0; twice < 2; ++twice)
        Shop().AccelerateItem(Building(farm));
    EXPECT_EQ(Held(c_premium), premium - 16);
    game.Settle();
    Shop().AccelerateItem(Building(farm));
    EXPECT_THAT(game.Sent("accelerateBuilding"), SizeIs(2));

    // A job that ends while the player thinks it over costs nothing.
    ASSERT_TRUE(Shop().UpgradeItem(IdOf(c_goldMine, 1)));
    game.Settle();
    // The second farm and the second mine hold both builders, so the tower has to wait. After two
    // hours a builder is free, and the old offer starts the tower without touching the premium.
    EXPECT_FALSE(Shop().UpgradeItem(IdOf(c_tower)));
    game.Skip(2h);
    offers.Accept();
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_TRUE(Building(IdOf(c_tower))->IsInConstruction());
    EXPECT_EQ(Held(c_premium), premium - 16);

    offers.Shown();
    EXPECT_FALSE(Shop().UpgradeItem(mine));
    EXPECT_THAT(offers.Shown(), HasSubstr("to level 4 first"));
}

TEST(Shop, APriceIsNeverHigherThanItWasShown)
{
    Driver game("grown", [](server::Turn& turn) { server::AddBoost(turn, c_cheapBuilding, 0); });
    int mismatches = 0;
    const ScopedConnection heard = Shop().GetBpBoostMismatchConnection().Connect([&] { ++mismatches; });
    gc()->RequestBoosts();
    gc()->GetSelfInfo(); // answered after the boosts, which it doesn't hold
    game.Settle();
    // BuyItem gets no boost argument below, so the 80 shown to the player is announced to the shop
    // beforehand. The other calls pass it as their last argument.
    Shop().ExpectNewBuildingBoost(80);
    const int64_t food = Held(c_food);
    EXPECT_TRUE(Shop().UpgradeItem(IdOf(c_goldMine), false, -1, 0, 80));
    EXPECT_EQ(Held(c_food), food - 3200);

    // The boost has run out, but the shop is still held to the 80 the player saw. Each of the five
    // calls must stop with a mismatch signal instead of charging the full price.
    game.Skip(25h);
    const ResourceMap before = gc()->GetGameInfo().GetResources();
    EXPECT_FALSE(Shop().UpgradeItem(IdOf(c_farm), false, -1, 0, 80));
    EXPECT_FALSE(Shop().MassUpgrade(IdOf(c_wall), 1, false, -1, 80));
    EXPECT_FALSE(Shop().BuyItem(c_tower));
    Shop().StartUnitResearch(Building(IdOf(c_laboratory)), c_fighter, 80);
    Shop().BuyResources({{c_gold, 10}}, nullptr, true, 80);
    EXPECT_EQ(mismatches, 5);
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_EQ(gc()->GetGameInfo().GetResources(), before);
}

TEST(Shop, UpgradesTheNearestWallsForTheChosenCost)
{
    Driver game("grown");
    const int first = IdOf(c_wall, 3);
    const int level = Building(first)->GetLevel();
    std::vector<int> selected;
    const ScopedConnection heard = EventBus::Instance()->m_selectBuilding.Connect(
        [&](GameBuilding* building) { selected.push_back(building ? building->GetServerId() : 0); });

    // A wall costs 2000 of either resource, so 2999 gold pays for one and 5999 food for two. The
    // same order numbers the costs: 0 is gold, 1 is food.
    Hold(game, {{c_gold, 2999}, {c_food, 3 * 2000 - 1}});
    EXPECT_EQ(Shop().GetMaxSelectableBuildings(c_wall, level + 1), std::pair(1, 2));
    // Three walls need 6000 food and one unit is missing. The request is refused whole; the two
    // walls that could be paid for aren't upgraded either.
    ExpectComplaint("haveRes (5999) < costPair.value (2000) * amount (3)");
    EXPECT_FALSE(Shop().MassUpgrade(first, 3, true, 1));
    game.Give({{c_food, 1}});
    EXPECT_TRUE(Shop().MassUpgrade(first, 3, true, 1));
    EXPECT_EQ(Held(c_food), 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_THAT(selected, ElementsAre(0, first));
    // Works both ways: walls within distance 1 of the first must have risen, and those farther off
    // must not.
    for (const BuildingInfo& wall : Buildings().GetBuildingsOfType(c_wall))
        EXPECT_EQ(wall.GetLevel() > level, wall.GetPos().distance(Building(first)->GetIsoPos()) <= 1) << wall.GetId();

    // The choice is the default from now on, for the server too.
    EXPECT_EQ(server::Int(game.Record().settings, "lastSelectableCost_11"), 1);
    // The next upgrade names no cost, so it follows the remembered choice and takes food, though
    // the gold would do as well. With the food gone, the default falls back to 0.
    Hold(game, {{c_food, 2000}});
    EXPECT_TRUE(Shop().UpgradeItem(IdOf(c_wall, 20)));
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_EQ(Held(c_gold), 2999);
    EXPECT_EQ(Shop().GetDefaultSelectableCost(c_wall, level), 0) << "only gold is left";
}

TEST(Shop, AResearchThatWaitsForAPurchaseFindsItsBuildingAnew)
{
    Driver game("grown");
    Offers& offers = Offers::Watch();
    // Kept as an id, since Recover replaces the building objects. The action waiting in the offer
    // must not hold on to the old object either.
    const int laboratory = IdOf(c_laboratory);
    const int level = Units().GetLevel(c_fighter);
    Hold(game, {{c_gold, 0}, {c_food, 0}});
    Shop().StartUnitResearch(Building(laboratory), c_fighter);

    gc()->Recover(true); // all buildings are made anew
    game.Step(2);
    game.ComeHome();
    offers.Accept();
    game.Settle();
    ASSERT_TRUE(Sl::Get<ResearchManager>()->GetResearchInfo(laboratory));

    const int64_t premium = Held(c_premium);
    Hold(game, {{c_premium, 0}});
    EXPECT_FALSE(Shop().AccelerateResearch(Building(laboratory)));
    EXPECT_EQ(offers.wanted["action"], "upgradeUnit");
    Hold(game, {{c_premium, premium}});
    EXPECT_TRUE(Shop().AccelerateResearch(Building(laboratory)));
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_EQ(Units().GetLevel(c_fighter), level + 1);
    EXPECT_FALSE(Shop().AccelerateResearch(Building(laboratory)));
}

TEST(Shop, WhatIsSpentShowsBeforeTheServerAnswers)
{
    Driver game("grown");
    Hold(game, {{c_gold, 100'000}, {c_food, 100'000}});
    // Updated only by the signal, like a counter on the screen. Reading Held after spending
    // wouldn't notice that the signal was missing.
    int64_t shown = Held(c_gold) + Held(c_food);
    const ScopedConnection counters =
        Resources().GetResourceChangedConnection().Connect([&](int) { shown = Held(c_gold) + Held(c_food); });
    const std::function<void()> spendings[] = {
        [] { Shop().UpgradeItem(IdOf(c_farm)); },
        [] { Shop().StartUnitResearch(Building(IdOf(c_laboratory)), c_fighter); }};
    for (const auto& spend : spendings)
    {
        const int64_t before = shown;
        spend();
        EXPECT_LT(shown, before);
    }
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Shop, BadInputIsReportedAndCostsNothing)
{
    Driver game("grown");
    Offers::Watch();
    const int busy = IdOf(c_farm);
    // The farm under construction is the bad target of two moves below. The snapshots are taken
    // afterwards, so its own cost and call don't count.
    ASSERT_TRUE(Shop().UpgradeItem(busy));
    const server::Amounts before = game.Record().resources;
    const size_t callsBefore = game.server.Calls().size();

    const GameBuilding* laboratory = Building(IdOf(c_laboratory));
    const auto buy = [](ResourceMap resources) { return [=] { Shop().BuyResources(resources, nullptr, false, -1); }; };
    // Among the cases are a negative amount, a zero beside a valid amount, a sum beyond int64,
    // unknown ids, a cost choice that doesn't exist and extreme wall counts. Each must log a
    // complaint; the failure message gives its index.
    const std::function<void()> moves[] = {
        buy({{c_gold, -1000}}),
        buy({{c_gold, 100}, {c_food, 0}}),
        buy({{c_gold, INT64_MAX}, {c_food, INT64_MAX}}),
        buy({{c_premium, 1000}}),
        buy({{c_pearls, 1}}),
        buy({{-1, 1}}),
        [&] { Shop().UpgradeItem(busy); },
        [&] { Shop().MassUpgrade(busy, 1); },
        [] { Shop().UpgradeItem(IdOf(c_tower), false, 1); },
        [] { Shop().MassUpgrade(IdOf(c_wall), 1, false, 2); },
        [] { Shop().MassUpgrade(IdOf(c_wall), -1); },
        [] { Shop().MassUpgrade(IdOf(c_wall), INT_MAX); },
        [] { Shop().MassUpgrade(-5, 1); },
        [] { Shop().BuyItem(7777); },
        [] { Shop().BuyProtection(-1); },
        [] { Shop().BoostBuy(7777); },
        [] { Shop().BoostBuyForBuilding(-1, 1); },
        [&] { Shop().StartUnitResearch(laboratory, 7777); },
        [&] { Shop().StartSpellResearch(laboratory, -1); },
    };
    for (const auto& move : moves)
        EXPECT_THAT(ComplaintsOf(move), testing::Not(IsEmpty())) << "move " << &move - moves;
    EXPECT_FALSE(Shop().UpgradeItem(7777) || Shop().AccelerateResearch(nullptr));
    Shop().AccelerateItem(nullptr);
    AllowComplaints("7777");
    EXPECT_FALSE(Shop().BuyRelicChest(7777));

    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_EQ(game.Record().resources, before);
    // An equal number of calls shows that the game stopped these moves itself and didn't leave it
    // to the server to refuse them.
    EXPECT_EQ(game.server.Calls().size(), callsBefore);

    // Nor does the server take them from a game that sends them.
    RawPlayer cheat = game.AddPlayer();
    const server::Amounts had = game.Record(cheat.id).resources;
    // 9e18 lies just below the int64 limit of about 9.22e18, so the type's range alone wouldn't
    // stop it.
    for (const char* resource : {R"({"id":1,"amount":-9})", R"({"id":1,"amount":9e18})", R"({"id":333,"amount":1})"})
        cheat.Call("buyResourcesMulti", R"({"resource":[)" + std::string(resource) + "]}");
    cheat.Call("buyProtection", R"({"protectionId":77})");
    cheat.Call("shop_buy", R"({"lot":-1})");
    EXPECT_EQ(game.Record(cheat.id).resources, had);
}

TEST(Shop, SellsBoostsRelicChestsAndAnAlliance)
{
    Driver game;
    Offers& offers = Offers::Watch();
    // Three premium against a price of 10 gives the two offers of 7 below. No offer is accepted in
    // this test, so the first half buys nothing.
    Hold(game, {{c_premium, 3}, {c_gold, 0}});
    Shop().BoostBuy(1);
    EXPECT_EQ(offers.wanted["queue"], "1");
    EXPECT_FALSE(Shop().BoostBuyForBuilding(1, IdOf(c_goldMine)));
    EXPECT_EQ(offers.Shown(), "premium 7;premium 7;");
    EXPECT_FALSE(Shop().BuyRelicChest(1));
    EXPECT_EQ(offers.wanted["type"], "chest");
    Shop().UpgradeRelic(5, 0, 100);
    EXPECT_EQ(offers.wanted["action"] + offers.wanted["level"], "createRelic1");
    Shop().CreateAlliance("Wolves", "", "clan1", true, 0);
    EXPECT_THAT(game.Sent("allianceCreate"), IsEmpty());

    Hold(game, {{c_premium, 5000}, {c_gold, 1'000'000}});
    Shop().BoostBuy(1);
    EXPECT_TRUE(Shop().BuyRelicChest(1));
    Shop().CreateAlliance("Wolves", "", "clan1", true, 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
    // Boosts were asked for three times, but the two requests made without enough premium must
    // leave nothing behind.
    EXPECT_THAT(game.Record().boosts, SizeIs(1));
    EXPECT_NE(game.Record().allianceId, "");
}

TEST(Markers, NewIsWhatTheCastleHasUnlockedSinceTheLastLook)
{
    using Group = BuildMarkersManager::ShopGroup;
    // Outlives both games, so the second one reads back what was looked at in the first.
    const TemporaryFolder device;
    const auto markers = [] { return Sl::Get<BuildMarkersManager>(); };
    {
        Driver game({.player = "grown", .device = device.path()});
        EXPECT_TRUE(markers()->IsNew(c_tower) && markers()->IsNew(c_farm) && markers()->ShopHasNew());
        EXPECT_FALSE(markers()->IsNew(c_laboratory)) << "it is built";
        EXPECT_EQ(markers()->GetGroupByUnlockedType(c_castle), Group::None);
        const int available = markers()->GetAvailableCountInGroup(Group::Defense);
        Place(c_tower);
        game.Settle();
        EXPECT_EQ(markers()->GetAvailableCountInGroup(Group::Defense), available - 1);

        markers()->SetGroupAsShown(Group::Defense);
        EXPECT_EQ(
            server::ToText(server::Parse(engine::files::readText(device.path() + "/QXMarkers/Shop" + game.PlayerId()))),
            R"({"NewGroups":{"1":3},"NewResourcesIds":{},"NewBuilderSeenKey":0})");
    }
    Driver game({.device = device.path()});
    EXPECT_FALSE(markers()->GroupHasNew(Group::Defense) || markers()->IsNew(c_wall));
    EXPECT_TRUE(markers()->GroupHasNew(Group::Economy));

    // The castle's next level unlocks more for Defense, so a group already looked at counts as new
    // again.
    Hold(game, {{c_gold, 30'000}});
    ASSERT_TRUE(Shop().UpgradeItem(IdOf(c_castle)));
    game.Skip(9h);
    EXPECT_TRUE(markers()->GroupHasNew(Group::Defense) && markers()->IsNew(c_tower));
}
