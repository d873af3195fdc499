#include "engine/render/NineSlice.h"
#include "engine/render/ProgressNode.h"
#include "game_logic/ViewControllers/StorageViewControllers.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/StorageViewLib.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameUnit.h"
#include "game_logic/village/ResourceCollectinInfo.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "game_views/ObjectView/HeroRune.h"
#include "game_views/ObjectView/SpecialBuildingViews.h"
#include "game_views/effects/DecorViews.h"
#include "game_views/effects/LayeredRSXAnimationPlayer.h"
#include "game_views/effects/ObjectBars.h"
#include "game_views/effects/ViewEffects.h"
#include "tests/game_views/Views.h"

namespace
{
LayeredRSXAnimationData Layer(const char* clip, bool loop, LayeredRSXAnimationData::Position position = {}, int z = 0)
{
    LayeredRSXAnimationData layer;
    layer.animation = {RSX::AnimationLink("rsx/anims/DeathSkullEffect.rsaf", clip), loop};
    layer.position = position;
    layer.zOffset = z;
    return layer;
}
} // namespace

TEST_F(Views, ShowEveryBuildingAndUnitOfTheDesignDataInEveryState)
{
    CompositeViewFactoryTownEdit editor;
    for (CompositeViewFactory* factory : std::initializer_list<CompositeViewFactory*>{&home, &editor, &battle})
    {
        for (const Lib::Buildings::Info* info : *BuildingTable().GetAllBuildings())
        {
            const Class kind = info->type()->buildingClass();
            const bool onlyAtHome = kind == Class::Region || kind == Class::RubyChest || kind == Class::RewardCart;
            std::set<std::string> looks;
            for (int level = 1; level <= int(info->levels()->size()); ++level)
            {
                SCOPED_TRACE("building " + std::to_string(info->type()->id()));
                GameBuilding& building = Building(info->type()->id(), {5, 5}, level);
                const View view = Show(*factory, building);
                ASSERT_EQ(bool(view), !onlyAtHome || factory == &home);
                if (!view || kind == Class::Region)
                    continue;
                EXPECT_FALSE(PlayerOf(view).IsStopped());
                EXPECT_TRUE(looks.insert(PlayerOf(view).GetAnimationName()).second) << "like another level: " << level;
                for (const ObjectState state :
                     {ObjectState::Appearing, ObjectState::Working, ObjectState::Attacking, ObjectState::Destroyed})
                    Become(building, view, state);
            }
        }
        for (const Lib::Units::Info* info : *UnitTable().GetAllUnits())
        {
            for (const Vec2 direction : {Vec2(1, 0), {-1, 0}, {0, 1}, {0, -1}})
            {
                GameUnit unit(info->type()->id(), 1);
                unit.SetDirection(direction);
                const View view = Show(*factory, unit);
                ASSERT_EQ(bool(view), factory != &editor) << unit.GetTypeId();
                for (const ObjectState state :
                     {ObjectState::Moving, ObjectState::Attacking, ObjectState::Working, ObjectState::Destroyed})
                    view ? Become(unit, view, state) : void();
            }
        }
    }
    EXPECT_EQ(layers.GetLayer(MapZOrder::Objects)->childCount(), 0u); // the nodes went with their views
}

TEST_F(Views, StandInOrderOfDepthAndAnswerTouches)
{
    const View view = Show(home, Building(TypeOf(Class::Warehouse), {10, 20}));
    EXPECT_EQ(view->GetObjectView()->position(), Vec2(1664, 1456));
    EXPECT_EQ(view->GetObjectView()->z(), 20033);
    EXPECT_TRUE(view->IsTouchInView(map->toWorld({1664, 1480})));
    EXPECT_FALSE(view->IsTouchInView(map->toWorld({1900, 1480})));

    GameUnit hero(UnitType(true), 1);
    hero.SetIsoPos({13, 20});
    const View heroView = Show(battle, hero);
    EXPECT_EQ(heroView->GetUnderlayView()->z(), 33);

    // A highlight that cascades must not darken the picture twice.
    view->GetObjectView()->SetHighlightColors(200, {128, 128, 128}, {});
    EXPECT_EQ(PlayerOf(view).displayedColor(), engine::Color3B(128, 128, 128));
    EXPECT_EQ(PlayerOf(view).displayedOpacity(), 200);
}

TEST_F(Views, OfUnitsFollowStateAndSpeedAndDieOnce)
{
    GameUnit unit(UnitType(false), 1);
    const View view = Show(battle, unit);
    Become(unit, view, ObjectState::Moving);
    const std::string walking = PlayerOf(view).GetAnimationName();
    game.Step(5);
    const float time = PlayerOf(view).GetCurrentTime();
    Become(unit, view, ObjectState::Moving);
    EXPECT_EQ(PlayerOf(view).GetCurrentTime(), time); // a loop isn't started anew

    ViewEffects slow;
    slow.movementSpeedFactor = 0.5f;
    slow.movementAnimationSpeed = 0.8f;
    view->ApplyEffects(slow);
    view->SetPlaybackSpeed(2);
    game.Step(5);
    EXPECT_NEAR(PlayerOf(view).GetCurrentTime() - time, 5 * 0.8, 0.01);

    view->PauseView();
    Become(unit, view, ObjectState::Normal);
    EXPECT_TRUE(PlayerOf(view).IsPaused()); // stunned in any state
    view->ResumeView();

    Become(unit, view, ObjectState::Destroyed);
    ExpectComplaint("reviving dead unit");
    Become(unit, view, ObjectState::Moving);
    EXPECT_NE(PlayerOf(view).GetAnimationName(), walking);
}

TEST_F(Views, OfAHeroFlashAndFillHisBar)
{
    GameUnit hero(UnitType(true), 1);
    const View view = Show(battle, hero);
    const auto& rune = dynamic_cast<HeroRune&>(*view->GetUnderlayView());
    view->SkillCounter(3, 40, false);
    game.Wait(1s);
    EXPECT_EQ(rune.GetBarState(), 9);

    view->SkillCounter(3, -1, true);
    game.Wait(0.4s);
    EXPECT_NEAR(rune.GetBarState(), 37, 1);
    game.Wait(1.5s);
    EXPECT_NEAR(rune.GetBarState(), 12, 1);
    game.Wait(2s);
    EXPECT_EQ(rune.GetBarState(), 24);

    Become(hero, view, ObjectState::Destroyed);
    game.Wait(2.1s);
    EXPECT_EQ(rune.childCount(), 0u);
    view->SetTransparent(true);
}

TEST_F(Views, OfStoresAndFarmsShowWhatTheyHold)
{
    const int storeType = BuildingTable().GetStorageBuildingType(c_resourceGold);
    GameBuilding& store = Building(storeType);
    const View storeView = Show(home, store);
    const int64_t room = Buildings().GetMaxResource(c_resourceGold);
    const auto stage = [](const View& view) { return PlayerOf(view).GetAnimationName().back(); };
    for (const auto& [share, expected] : {std::pair(0.6, '2'), {0.0, '0'}, {1.0, '3'}})
    {
        game.Give({{c_resourceGold, int64_t(double(room) * share) - gc()->GetGameInfo().GetResource(c_resourceGold)}});
        gc()->GetResourceCollectedSignal().Call({});
        EXPECT_EQ(stage(storeView), expected) << share;
    }

    const int mineType = BuildingTable().GetProductionBuildingType(c_resourceGold);
    GameBuilding& mine = Building(mineType);
    const View mineView = Show(home, mine);
    EXPECT_EQ(stage(mineView), '0');
    mine.GetBuildingInfo().SetVolume(1'000'000);
    game.Wait(1.1s);
    EXPECT_EQ(stage(mineView), '3');

    // A building site keeps its looks, whatever it holds.
    Become(mine, mineView, ObjectState::Appearing);
    const std::string site = PlayerOf(mineView).GetAnimationName();
    mine.GetBuildingInfo().SetVolume(0);
    game.Wait(1.1s);
    EXPECT_EQ(PlayerOf(mineView).GetAnimationName(), site);
    Become(mine, mineView, ObjectState::Normal);
    EXPECT_EQ(stage(mineView), '0');
}

TEST_F(Views, OfWallsJoinTheirNeighboursInOtherVillages)
{
    const std::pair<Vec2, const char*> walls[] = {{{5, 5}, "_15"}, {{4, 5}, "_8"}, {{6, 5}, "_2"},
                                                  {{5, 4}, "_1"},  {{5, 6}, "_4"}, {{0, 9}, "_0"}};
    std::vector<View> views;
    for (const auto& [cell, joints] : walls)
        views.push_back(battle.Create(Building(BuildingTypes::c_wall, cell), layers));
    for (size_t i = 0; i < views.size(); ++i)
    {
        views[i]->GetComponent<ISpecialViewAspect>()->Update();
        EXPECT_TRUE(PlayerOf(views[i]).GetAnimationName().ends_with(walls[i].second)) << i;
    }
}

TEST_F(Views, OfLayeredEffectsPlayTheirLastStepBeforeTheyGo)
{
    using enum LayeredRSXAnimationData::Position;
    ExpectComplaint("NoSuchClip");
    auto* effect = SelfRemovingPlayerNode::create();
    map->addChild(effect, 0, "effect");
    EXPECT_FALSE(effect->Play({{Layer("NoSuchClip", false)}}, -1, -1, "LB", 1, map, map, map));
    ASSERT_TRUE(effect->Play({{Layer("Fly", false)}, {Layer("Fly", true, Top, 5)}, {Layer("End", false)}}, -1, -1, "LB",
                             1, map, map, map));
    EXPECT_EQ(effect->children().back()->z(), 2005);

    game.Wait(3s); // the loop holds its step
    ASSERT_TRUE(map->childByName("effect"));
    effect->Stop(false);
    game.Wait(0.5s);
    EXPECT_TRUE(map->childByName("effect"));
    game.Wait(0.5s);
    EXPECT_FALSE(map->childByName("effect"));
}

TEST_F(Views, OfSmallThings)
{
    const auto put = [this](engine::Node* node, float x, float y) {
        node->setPosition(map->toNode({x, y}));
        map->addChild(node, 5);
    };
    put(ClanFlagView::create("icon_resource_1_big"), 100, 300);
    put(Lightning::create(0.3f, 200, 30, engine::Color3B::White), 200, 300);
    put(UnitDeathEffect::Create(1), 280, 300);
    put(CreateLootPopup(0, 25), 350, 300);
    for (const float x : {0.0f, 1.0f, 2.0f})
    {
        put(RemainsView::create({x, 0}), 100 + 50 * x, 200);
        put(RemainsView::create({x, 0, GameCore::Map::Remains::Type::DailyGift}), 250 + 50 * x, 200);
    }

    auto* timer = GameObjectProgress::create();
    timer->SetTotalTime(3600);
    timer->SetTimeLeft(900);
    put(timer, 500, 300);
    auto* timeless = GameObjectProgress::create();
    timeless->SetTotalTime(0);
    timeless->SetTimeLeft(0);
    EXPECT_EQ(dynamic_cast<engine::ProgressNode&>(*timeless->children()[1]).percentage(), 100);
    for (const auto& [health, red] : {std::pair(60.0f, 127), {50.0f, 223}, {25.0f, 201}})
    {
        auto* bar = GameObjectHealthProgress::create(GameObject::Type::Unit, UnitType(false));
        bar->SetProgress(health, 100);
        EXPECT_EQ(bar->children().back()->color().r, red);
        put(bar, 500, 150 + health * 2);
    }

    engine::Node* card = engine::ColorLayer::create({250, 240, 210, 255});
    card->setContentSize({200, 200});
    put(card, 1000, 150);
    const engine::Rect castle = CompositeViewFactory::CreateForGUI(BuildingTypes::c_castle, 1, card)->GetRect();
    EXPECT_LE(castle.width * card->children()[0]->scale(), 200);

    GameUnit hero(UnitType(true), 1);
    hero.SetIsoPos({14, 10});
    const View heroView = Show(battle, hero);
    heroView->SkillCounter(3, 70, false);
    const View hall = Show(home, Building(TypeOf(Class::Clanhouse)));
    game.Step(6);
    game.Picture("all");
}

TEST(ClipNames, TakeDirectionAndNumbersAtTheirPlaces)
{
    const std::tuple<uint8_t, uint8_t, uint8_t, const char*> cases[] = {
        {5, 6, 0, "idle_LB_3"}, {5, 5, 0, "idle_3LB_"}, {0, 0, 0, "idle__"}, {0, 6, 5, "idle_12_3"}, {7, 0, 0, ""}};
    for (const auto& [direction, level, viewLevel, name] : cases)
    {
        flatbuffers::FlatBufferBuilder builder;
        builder.Finish(Lib::CreateObjectAnimationDataDirect(builder, "model", "idle__", direction, level, viewLevel));
        const auto* animation = flatbuffers::GetRoot<Lib::ObjectAnimationData>(builder.GetBufferPointer());
        EXPECT_EQ(RSXViewBase::GetClipName(*animation, {1, 2}, 3, 12), name);
    }
}

TEST(ClanNames, AreBrokenNearTheMiddle)
{
    EXPECT_EQ(ClanHouseView::BreakName("Двадцать букв подряд"), "Двадцать букв подряд");
    EXPECT_EQ(ClanHouseView::BreakName("Ninechars fourteenletter"), "Ninechars\nfourteenletter");
    EXPECT_EQ(ClanHouseView::BreakName("A twentyfourlettersinall"), "A twentyfour\nlettersinall");
}

TEST(Stores, CountStagesAndParticles)
{
    for (const auto& [fill, stage] : {std::pair(-1.0f, 0), {0.25f, 0}, {0.26f, 1}, {0.6f, 2}, {7.0f, 3}})
        EXPECT_EQ(IStorageViewController::CalcDiapason(fill), stage) << fill;
    EXPECT_EQ(IStorageViewController::GetNextDiapasonFill(0.3f, 1000), 500);
    for (const auto& [amount, count] : {std::pair(-5, 10), {0, 10}, {450, 5}, {899, 8}, {5000, 9}})
        EXPECT_EQ(Lib::StorageViewLib().GetFarmParticleCount(amount, 900), count) << amount;
}
