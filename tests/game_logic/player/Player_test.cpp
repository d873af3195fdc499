#include "common/utils/JsonHelper.h"
#include "engine/files/Files.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/player/BattleDialogShowModeManager.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/map/Map.h"
#include "promo_actions/PromoActionsManager.h"
#include "server/rules/Village.h"
#include "tests/support/Holdings.h"
#include "tests/support/SmallDisk.h"
#include "tests/support/driver/Driver.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"

namespace
{
using JsonHelper::FromString;

TEST(GameInfo, ReadsAndCounts)
{
    Driver game;
    constexpr int c_fighter = 1, c_guard = 4;
    GameInfo info;
    AllowComplaints("nit");
    info.FromJson(
        FromString(R"({"user": {"starmoney": 9, "resource": [{"id": 1, "amount": 5}, {"amount": 3}, {"id": 2}],
        "unit": [{"id": 1, "amount": 3}, {"id": 4, "amount": 0}, {"id": 999, "amount": 2}],
        "alliance": null, "timeFromLastPayment": 100}})"));
    EXPECT_EQ(info.GetResources(), (ResourceMap{{0, 9}, {1, 5}, {2, 0}}));
    EXPECT_EQ(info.GetUnits(), (std::map<int, int>{{c_fighter, 3}, {999, 2}}));
    EXPECT_EQ(info.GetUnitSlots(), 3);
    EXPECT_EQ(info.GetLastPaymentTime(), gc()->GetTime(-100));
    EXPECT_FALSE(info.IsInClan());

    EXPECT_TRUE(info.ReadResourceMap(FromString(R"({"resource": [{"id": 2, "amount": 7}]})")));
    EXPECT_FALSE(info.ReadResourceMap(FromString(R"({"starmoney": null})")));
    info.RemoveResources({{2, 8}, {3, -1}});
    EXPECT_EQ(info.GetResources(), (ResourceMap{{0, 9}, {2, -1}, {3, 1}}));
    EXPECT_TRUE(info.CheckResources({{0, 9}, {77, 0}}));
    EXPECT_FALSE(info.CheckResources({{0, 9}, {3, 2}}));

    info.SetUnits({{c_fighter, 2}, {2, 0}});
    info.AddUnits(c_guard, -1);
    EXPECT_EQ(info.GetUnitSlots(), 2);
    info.AddUnits(c_fighter, -2);
    EXPECT_TRUE(info.GetUnits().empty());

    // Amounts and times that no server should send.
    for (int twice = 0; twice < 2; ++twice)
    {
        info.AddUnits(c_fighter, INT32_MAX);
        info.AddResource(1, INT64_MAX);
    }
    EXPECT_EQ(info.GetUnits().at(c_fighter), INT32_MAX);
    EXPECT_EQ(info.GetResource(1), INT64_MAX);
    EXPECT_EQ(gc()->GetTimeLeft(INT64_MIN), INT64_MIN);

    for (const auto& [experience, level] : {std::pair(0ll, 1), {349, 3}, {350, 4}, {1ll << 32, 20}})
    {
        info.SetExperience(experience);
        EXPECT_EQ(info.GetLevel(), level) << experience;
    }

    game.OnServer([](server::Turn& turn) { turn.player.experience = 700; });
    game.Give({});
    EXPECT_EQ(gc()->GetGameInfo().GetLevel(), 5);
}

TEST(GiftBuildings, GiveOnceWhenTheEventIsOver)
{
    int id = 0;
    Driver game("beginner", [&](server::Turn& turn) {
        const auto type =
            std::ranges::find_if(turn.game.data.buildings, [](const auto& entry) { return entry.second.IsPresent(); });
        server::Building gift = turn.player.buildings.front();
        id = gift.id = server::NextBuildingId(turn.player);
        gift.typeId = type->first;
        gift.level = 1;
        gift.x = gift.y = 18;
        gift.completeConstructionTime = turn.now;
        turn.player.buildings.push_back(gift);
    });
    auto& gifts = *Sl::Get<GiftBuildingsManager>();
    const auto building = [&] { return gc()->GetHomeMap()->GetBuildingByServerId(id); };
    Heard farmed(gifts.GetFarmSignal());
    Heard promo(gifts.GetPromoSignal());
    EXPECT_TRUE(gifts.IsGiftBuilding(building()));
    EXPECT_FALSE(gifts.IsGiftBuilding(1));
    EXPECT_GT(gifts.GetDueDate(), gc()->GetTime(0));

    gifts.FarmBuilding(id);
    EXPECT_TRUE(gifts.IsBuildingFarmed(building()));
    game.Settle();
    EXPECT_TRUE(farmed.Value().empty()) << "too early";
    EXPECT_FALSE(gifts.IsBuildingFarmed(building()));

    game.Skip(Driver::Seconds(gc()->GetTimeLeft(gifts.GetDueDate()) + 1));
    EXPECT_EQ(promo.count, 1);
    EXPECT_FALSE(gifts.IsPromoEventActive());
    for (const bool isFirst : {true, false})
    {
        gifts.FarmBuilding(id);
        EXPECT_SAME_RESOURCES(game);
        EXPECT_EQ(farmed.Value().empty(), !isFirst);
        EXPECT_TRUE(gifts.IsBuildingFarmed(building()));
    }
}

TEST(SeenMarks, StayWhereTheDiskHasNoRoomForNewOnes)
{
    Driver game("beginner", [](server::Turn& turn) { turn.player.resources = {{c_resourceGold, 1'000'000'000}}; });
    const auto see = [](BuildMarkersManager::ShopGroup group) {
        Sl::Get<BuildMarkersManager>()->SetGroupAsShown(group);
        Mail().SetReadNews(std::to_string(int(group)));
        Resources().AddResource(c_resourceRuneArtefact, 400);
        Artefacts().SetArtefactPageShown();
    };
    const auto read = [] {
        std::map<std::string, std::string> texts;
        for (const auto& file : std::filesystem::directory_iterator(engine::files::writablePath() + "QXMarkers"))
            texts[file.path().filename()] = engine::files::readText(file.path().string());
        return texts;
    };
    see(BuildMarkersManager::ShopGroup::Defense);
    const auto before = read();
    EXPECT_EQ(before.size(), 3u);

    ExpectComplaint("Can't write file");
    {
        const SmallDisk disk(20);
        see(BuildMarkersManager::ShopGroup::Economy);
    }
    EXPECT_EQ(read(), before);
    see(BuildMarkersManager::ShopGroup::Army);
    EXPECT_NE(read(), before);
}

TEST(BattleDialog, FollowsStarsSettingsAndScreens)
{
    Driver game("beginner", [](server::Turn& turn) { turn.player.missions.clear(); });
    auto& mode = BattleDialogMode();
    EXPECT_EQ(mode.GetAmountStarUnlockPvp(), 6u);
    EXPECT_EQ(mode.GetMissionStars(), 0u);
    game.OnServer([](server::Turn& turn) { turn.player.missions["1"].stars = turn.player.missions["2"].stars = 3; });
    game.Give({});
    EXPECT_EQ(mode.GetMissionStars(), 6u);

    EXPECT_FALSE(mode.IsPvpUnlocked());
    mode.RpcUnlockPvp();
    EXPECT_TRUE(mode.IsPvpUnlocked());
    EXPECT_TRUE(server::Bool(game.Record().settings, "IsPvpUnlocked"));

    for (const auto& [screen, victims] : {std::pair("Battle", 1), {"Battle", 2}, {"BattleLog", 0}, {"Battle", 1}})
    {
        EventBus::Instance()->m_screenChanged.Call(screen);
        EXPECT_EQ(mode.GetVictimsCounter(), victims);
    }
}
} // namespace
