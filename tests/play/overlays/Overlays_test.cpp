#include "tests/play/overlays/Overlays.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/GameUnit.h"
#include "game_views/OverlayView/HomeOverlay.h"
#include "game_views/OverlayView/OverlayManager.h"
#include "game_views/OverlayView/OverlayProgress.h"
#include "game_views/OverlayView/SceneOverlays.h"
#include "game_views/effects/ObjectBars.h"
#include "server/rules/Stock.h"
#include "tests/support/Holdings.h"
#include "tests/support/RubyAds.h"
#include "utils/NumberFormat.h"

using namespace home_screen;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
ON_BOTH_SCREENS(Overlays);

TEST_P(Overlays, ABubbleCollectsFromTheMine)
{
    Driver game({.prepare = LayOut, .screen = GetParam()});
    EXPECT_EQ(Over(c_mine), "");
    game.Skip(1h);
    game.See("resource_bubble.png");
    game.Picture("gold");

    const int64_t before = Held(1);
    game.stage.tap(screen::BoxOf(*OverlayOf(c_mine)).center()); // the ruby chest may have one too
    EXPECT_EQ(Over(c_mine), "");
    EXPECT_EQ(SelectedId(), 0) << "the tap is the bubble's alone";
    EXPECT_NEAR(double(Held(1) - before), 200, 2);
    game.See("+" + std::to_string(Held(1) - before));
    game.Wait(0.3s);
    game.Picture("coins");
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // It is red for as long as the stores are full.
    game.Give({{1, Buildings().GetMaxResource(1) - Held(1)}});
    game.Skip(1h);
    game.See("resource_bubble_red.png");
    game.Picture("full");
    game.Give({{1, -1}});
    EXPECT_EQ(Over(c_mine), "resource_bubble.png");
}

TEST_P(Overlays, AConstructionCountsDownToItsEnd)
{
    Driver game({.prepare = LayOut, .screen = GetParam()});
    ASSERT_TRUE(Shop().UpgradeItem(c_theMine));
    game.Skip(60s);
    game.Wait(1s);
    EXPECT_THAT(Over(c_mine), HasSubstr("5"));
    const float fill = game.See("OverlayProgress", "m_spriteProgress").boundingBox().width /
                       game.See("OverlayProgress", "m_nodeProgress").boundingBox().width;
    EXPECT_NEAR(fill, 0.5, 0.06);
    game.Picture("half");

    game.TapBuilding(c_mine);
    game.See("T_BOOST");
    EXPECT_TRUE(game.Sees("OverlayProgress")) << "also while it is selected";
    game.Picture("selected");
    game.Skip(62s);
    game.SeeNo("OverlayProgress");
    game.See("T_UPGRADE");
    EXPECT_THAT(Over(c_mine), HasSubstr(FormatLevel(2)));
    game.Picture("done");
}

TEST_P(Overlays, JobsShowWhatIsBeingMade)
{
    const auto prepare = [](server::Turn& turn) {
        const int laboratory = FirstOf(turn.player, c_laboratory).id;
        turn.player.researches = {{laboratory, 2, 0, turn.player.unitLevels[2] + 1, turn.now - 200, turn.now + 100}};
        turn.player.heroes.front().availableTimestamp = turn.now + 300;
        turn.player.charges.clear();
        turn.player.armory = {turn.now + 40, {{201, 3}}};
    };
    Driver game({.player = "grown", .prepare = prepare, .screen = GetParam()});
    for (const int type : {c_laboratory, c_tavern, c_arsenal})
    {
        LookAt(game, type);
        ASSERT_TRUE(screen::Find(OverlayOf(type), "m_spriteFrame")) << type;
        game.Picture("job");
    }
    EXPECT_EQ(game.Text("m_labelCount"), "3");
    game.Skip(45s);
    game.Wait(1s);
    EXPECT_EQ(game.Text("m_labelCount"), "2");

    game.Skip(300s);
    game.Wait(2s);
    for (const int type : {c_laboratory, c_tavern, c_arsenal})
        EXPECT_FALSE(dynamic_cast<OverlayProgress*>(OverlayOf(type))) << type;
}

TEST(Overlay, OfAResearchFollowsTheOneThatTakesItsPlace)
{
    Driver game("grown", [](server::Turn& turn) {
        const int laboratory = FirstOf(turn.player, c_laboratory).id;
        turn.player.researches = {{laboratory, 2, 0, turn.player.unitLevels[2] + 1, turn.now - 200, turn.now + 100}};
    });
    LookAt(game, c_laboratory);
    const engine::RefPtr<engine::Node> icon(&game.See("OverlayProgress", "m_nodeForIcon"));
    const auto shows = [&](const std::string& unit) {
        const auto& shown = dynamic_cast<engine::Sprite&>(*icon->children().at(0));
        const engine::Sprite& wanted = *utils::image::CreateSpriteWithId(unit + "_128x128.png");
        return shown.texture() == wanted.texture() && shown.textureRect() == wanted.textureRect();
    };
    EXPECT_TRUE(shows("archer"));
    EXPECT_FALSE(shows("fighter"));

    game.OnServer([](server::Turn& turn) { turn.player.researches.at(0).unitId = 1; });
    Sl::Get<ResearchManager>()->RequestResearchQueue();
    game.Wait(1.2s);
    EXPECT_TRUE(icon->isRunning()) << "the overlay is the same";
    EXPECT_TRUE(shows("fighter"));
}

TEST(Captions, TellWhatCanBeDone)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.charges.clear();
        turn.player.heroes.clear();
        turn.player.artefacts = {{101, 1}};
        turn.player.helpUnits = {{1, 1, 200}};
        turn.player.resources = {{1, 9000}, {2, 9000}, {61, 1000}};
    });
    EXPECT_EQ(Over(c_laboratory), tr("T_OVERLAY_RESEARCH"));
    EXPECT_EQ(Over(c_arsenal), tr("T_OVERLAY_NO_CHARGES"));
    EXPECT_EQ(Over(c_clanHall), tr("T_OVERLAY_CLAN_HALL_FULL"));
    EXPECT_EQ(Over(c_shrine), "");

    // Each is more important than those before it.
    const std::pair<server::Amounts, const char*> finds[] = {{{{401, 25}}, "T_OVERLAY_RELIC_UPGRADE"},
                                                             {{{402, 10}}, "T_OVERLAY_RELIC_CREATE"},
                                                             {{{199, 300}}, "T_OVERLAY_ARTEFACT"}};
    for (const auto& [resources, caption] : finds)
    {
        game.Give(resources);
        EXPECT_EQ(Over(c_shrine), tr(caption));
    }

    EXPECT_EQ(Over(c_tavern), tr("T_OVERLAY_HIRE"));
    game.Picture("village");

    game.OnServer([](server::Turn& turn) { FirstOf(turn.player, c_laboratory).hitpoints = 0; });
    gc()->RequestBuildings();
    game.Settle();
    EXPECT_EQ(Over(c_laboratory), "") << "its ruin offers nothing";
    game.Skip(11s);
    LookAt(game, c_laboratory);
    game.Tap("T_OVERLAY_RESEARCH");
    ASSERT_TRUE(gc()->GetHomeMapLayer()->GetMapState().linked);
    EXPECT_EQ(gc()->GetHomeMapLayer()->GetMapState().linked->GetTypeId(), c_laboratory) << "it means its building";
}

TEST(Captions, OfferAHerosLevelAndDiamonds)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.resources[61] = 5000;
        turn.player.resources[62] = 0;
        turn.player.diamonds.clear();
    });
    EXPECT_EQ(Over(c_tavern), tr("T_OVERLAY_HERO_LEVEL"));
    EXPECT_EQ(Over(c_jeweler), tr("T_OVERLAY_DIAMONDS"));
}

TEST(Hints, AreShownOnceAndLeadOn)
{
    Driver game("grown", [](server::Turn& turn) {
        for (const char* hint : {"townhallCapacityShown", "trapRechargeShown", "arsenalRechargeShown"})
            turn.player.settings.RemoveMember(hint);
    });
    const auto bubbles = [] {
        return std::ranges::count(screen::Shown(&Layer()), "hint_bubble.png", &engine::Node::name);
    };
    EXPECT_EQ(bubbles(), 2) << "the castle and one of the traps; the arsenal was there before its time";

    LookAt(game, c_castle);
    game.Picture("bubbles");
    game.stage.tap(screen::BoxOf(*OverlayOf(c_castle)).center());
    game.See("T_TOWNHALL_CAPACITY_TEXT");
    game.Picture("castle");
    game.Tap("T_SHOW");
    game.Step(3);
    Dialogs().CloseAllDialogs();

    LookAt(game, c_trap);
    game.Tap("hint_bubble.png");
    game.Tap("T_TO_THE_ARSENAL");
    game.See("T_MENU_CREATE_CHARGES");
    EXPECT_EQ(bubbles(), 0);

    gc()->Recover(true);
    game.Step(3);
    game.ComeHome();
    EXPECT_EQ(bubbles(), 0);
}

TEST(Hints, TheArsenalIsExplainedToWhoWasSentThere)
{
    Driver game("grown", [](server::Turn& turn) { turn.player.settings.RemoveMember("arsenalRechargeShown"); });
    LookAt(game, c_arsenal);
    game.Tap("hint_bubble.png");
    game.See("T_ARSENAL_ADVISER_TEXT");
    game.Picture("adviser");
    EXPECT_EQ(SelectedId(), OnMap(c_arsenal).GetServerId());
}

TEST(Markers, LeadToTheCartAndTheChest)
{
    RubyAds ads;
    Driver game("grown", [](server::Turn& turn) { turn.player.cart = server::AmountsJson({{1, 100}}); });
    LookAt(game, c_cart);
    game.Tap("marker_resources.png");
    game.See("T_BUNDLE_REWARD_CART");
    game.Picture("cart");
    const int64_t before = Held(1);
    game.Tap("T_COLLECT");
    game.SeeNo("T_BUNDLE_REWARD_CART");
    EXPECT_EQ(Held(1), before + 100);

    Layer().SelectBuilding(nullptr);
    EXPECT_EQ(Over(c_cart), "");
    LookAt(game, c_rubyChest);
    game.Picture("ruby");
    game.stage.tap(screen::BoxOf(*OverlayOf(c_rubyChest)).center());
    game.Picture("chest");
    game.Tap("T_OPEN_UP");
    EXPECT_EQ(ads.played, 1);
}

TEST(Markers, WalkWithTheProspectorAndThePedlar)
{
    Driver game({.player = "grown", .java = true});
    game.Skip(11s); // until there are videos
    game.Wait(1s);
    const auto bubbleOf = [&](int unitType) {
        const GameUnit* unit = gc()->GetHomeMap()->GetUnitByType(unitType);
        Layer().LookAtIso(unit->GetIsoPos());
        game.Picture("unit");
        return Layer().GetCompositeObjectView(unit)->GetComponent<ObjectOverlayAspect>()->GetOverlay();
    };
    EXPECT_TRUE(bubbleOf(506));
    const engine::Node* bubble = bubbleOf(508);
    ASSERT_TRUE(bubble);
    game.stage.tap(screen::BoxOf(*bubble).center());
    game.See("T_OPEN_UP");
}

TEST(Overlay, FollowsTheListsOfTheDesignData)
{
    Driver game("beginner", LayOut);
    const int64_t now = gc()->GetTime(0);
    const JsonDocument scene =
        JsonHelper::FromString(R"({"building": {"damaged": [], "normal": [
        {"name": "textConstant", "params": {"text": "T_SHOW"}},
        {"name": "TextConstant", "order": 1}, {"order": 2},
        {"name": "textConstant", "order": 3, "params": {"text": "T_ROTATE", "building": [2]}},
        {"name": "textConstant", "order": 50, "params": {"text": "T_COLLECT", "begin": )" +
                               std::to_string(now + 10) + R"(, "end": )" + std::to_string(now + 20) + "}}]}}");
    GameBuilding castle(OnMap(c_castle));
    OverlayController controller(castle, std::make_shared<OverlayControllerConstructor>(scene));
    const auto shown = [&] {
        const engine::RefPtr overlay(controller.CreateOverlay(*Layer().GetObjectView(c_theCastle)));
        if (overlay)
            overlay->update(0);
        return overlay ? screen::TextOf(*overlay) : "";
    };
    controller.SetSelected(true);
    EXPECT_EQ(shown(), tr("T_SHOW")) << "a state without a list has the normal one";
    game.Skip(12s);
    EXPECT_EQ(shown(), tr("T_COLLECT"));
    Heard changed(controller.GetOverlayUpdateSignal());
    game.Wait(3s);
    EXPECT_EQ(changed.count, 0);
    game.Skip(8s);
    EXPECT_EQ(shown(), tr("T_SHOW"));

    castle.SetHealth(castle.GetMaxHealth() / 2);
    controller.SetSelected(false);
    EXPECT_EQ(shown(), "");
}

TEST(Overlay, OfAVisitAndOfARegionFollowTheirObjects)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        turn.player.buildings.push_back({.id = 50, .typeId = c_grove, .level = 1, .x = 20, .y = 40});
        Add(turn, c_monument);
    });
    const GameObjectView& view = *Layer().GetObjectView(c_theCastle);
    EXPECT_EQ(VisitOverlayGameObjectView::create(OnMap(c_castle), view)->childCount(), 0u);
    const engine::RefPtr perks(VisitOverlayGameObjectView::create(OnMap(c_monument), view));
    Perks().GetPerksInfoSignal().Call(std::make_shared<PerksInfo>());
    EXPECT_THAT(screen::TextOf(*perks), testing::MatchesRegex("0/[1-9][0-9]*"));

    GameBuilding grove(OnMap(c_grove));
    const engine::RefPtr timer(MakeView<HomeRegionOverlay>(grove));
    for (const bool clearing : {false, true, false})
    {
        grove.GetBuildingInfo().SetCompleted(!clearing);
        timer->update(0);
        EXPECT_EQ(timer->childCount(), size_t(clearing));
    }
}

TEST(Overlay, ShowsHealthFromTheFirstWoundToTheEnd)
{
    Driver game("beginner", LayOut);
    EXPECT_FALSE(BattleOverlayGameObjectView::create(OnMap(c_thicket)));
    GameBuilding tower(OnMap(c_tower));
    const engine::RefPtr overlay(BattleOverlayGameObjectView::create(tower));
    for (const auto& [share, shown] : {std::pair{1.f, false}, {0.5f, true}, {1.f, true}, {0.f, false}})
    {
        tower.SetHealth(share * tower.GetMaxHealth());
        overlay->update(0);
        EXPECT_EQ(screen::FirstOf<GameObjectHealthProgress>(overlay.get()) != nullptr, shown) << share;
    }
}
} // namespace
