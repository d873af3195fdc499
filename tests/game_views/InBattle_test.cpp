/*
 * Checks what views show during a battle, with a staged battle that does nothing by itself. A test
 * fires one of its signals or starts an effect on a view, lets frames or seconds pass, and then
 * counts nodes, running actions or bursts. The passing of time matters, since several results
 * appear or vanish only after it.
 */
#include "common/utils/JsonHelper.h"
#include "game_logic/ViewControllers/StorageViewControllers.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/player/BattleInfo.h"
#include "game_views/effects/ViewEffects.h"
#include "haxe/BattleData.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "tests/game_views/Views.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
/// A battle in which only happens what the test fires.
struct StagedBattle final : IBattleWrapper, Battle::IEvents
{
    using IEvents::buildingFillChanged;
    using IEvents::loot;
    using IEvents::objectHpChanged;

    const BattleInfo& GetInfo() const override { return info; }
    IEvents& GetEvents() override { return *this; }
    const Battle::BattleData& GetData() override { return data; }
    BattleStatus GetBattleStatus() const override { return BattleStatus::RUNNING; }
    bool HasFailed() const override { return false; }

    MOCK_METHOD(int, GetTimeLeft, (), (override));
    // This returns a reference, for which gMock has no default value, so a call fails unless a
    // test sets an action.
    MOCK_METHOD(IGameObjectIterator&, GetObjectIterator, (), (override));
    MOCK_METHOD(void, Attach, (), (override));
    MOCK_METHOD(void, Update, (float), (override));
    MOCK_METHOD(void, BatchUpdate, (float), (override));
    MOCK_METHOD(void, DeployMagic, (int, int, int, int), (override));
    MOCK_METHOD(void, BuySpell, (int), (override));
    MOCK_METHOD(void, Spawn, (int, int, int, int), (override));
    MOCK_METHOD(void, DeployClanHelp, (int, int), (override));
    MOCK_METHOD(void, SelectArmy, (int), (override));
    MOCK_METHOD(void, Finish, (), (override));
    // The status stays RUNNING, so nobody should ask for a result; throwing makes such a call show
    // up.
    const BattleAttackResult& GetResult() override { throw std::logic_error("It never ends"); }
    MOCK_METHOD(std::shared_ptr<std::string>, GetCommandLog, (), (override));
    MOCK_METHOD(std::shared_ptr<std::string>, GetNextCommandLogPart, (), (override));

    BattleInfo info;
    Battle::BattleData data;
};

void LoadEffects(const char* json)
{
    JsonDocument document;
    document.Parse(json);
    Lib::Loc::Get<Lib::BattleEffectLib>()->LoadFromJson(document);
}
} // namespace

TEST_F(Views, OfTheCastleDropItsLootOnceHoweverLarge)
{
    const auto fight = std::make_shared<StagedBattle>();
    const GameBuilding& castle = Building(BuildingTypes::c_castle);
    StorageViewControllerFullDropBattle controller(castle, fight);
    std::vector<std::pair<int, int>> bursts;
    controller.GetPlunderSignal().Connect([&](const Plunder& one) { bursts.emplace_back(one.resourceId, one.count); });

    // Carries the id of another building and must leave no burst, however much it holds.
    fight->loot.Call({castle.GetServerId() + 1, c_resourceFood, 9'000'000'000'000});
    // More than a 32-bit int can hold, its limit being 2'147'483'647.
    fight->loot.Call({castle.GetServerId(), c_resourceGold, 5'000'000'000});
    fight->loot.Call({castle.GetServerId(), c_resourceFood, 1'000'000'000});
    game.Step(2);
    // The castle has dropped its loot by now, so this adds no third burst.
    fight->loot.Call({castle.GetServerId(), c_resourceGold, 100});
    game.Step(2);
    EXPECT_THAT(bursts, ElementsAre(std::pair(c_resourceGold, 8), std::pair(c_resourceFood, 4)));
}

TEST_F(Views, OfAStoreSpillWhenItIsHitAndShowRareLoot)
{
    const auto fight = std::make_shared<StagedBattle>();
    fight->info.defender.alliance.title = "Ravens";
    battle.SetBattle(fight);
    const int type = BuildingTable().GetStorageBuildingType(c_resourceGold);
    GameBuilding &store = Building(type), &twin = Building(type, {9, 5});
    store.SetHealth(100);
    const View view = Show(battle, store), twinView = Show(battle, twin);
    const auto spills = [&](const GameBuilding& target, bool healed) {
        fight->objectHpChanged.Call(target, healed);
        game.Step(2);
        // The batch node may not exist before the first spill, which counts as 0. The count isn't
        // reset between calls, so the single 1 at the end also confirms that the earlier calls
        // added nothing.
        const engine::Node* batch = layers.GetLayer(MapZOrder::Effects)->childByName("StorageFxBatch_coins.plist");
        return batch ? batch->childCount() : 0;
    };

    fight->buildingFillChanged.Call(store, 0);
    EXPECT_EQ(spills(store, false), 0u) << "empty";
    fight->buildingFillChanged.Call(store, 0.9f);
    EXPECT_EQ(PlayerOf(view).GetAnimationName().back(), '3');
    EXPECT_EQ(PlayerOf(twinView).GetAnimationName().back(), '0');
    EXPECT_EQ(spills(store, true), 0u) << "healed";
    EXPECT_EQ(spills(twin, false), 0u) << "another one";
    EXPECT_EQ(spills(store, false), 1u);

    const auto popups = [&](int resourceId, int64_t amount) {
        fight->loot.Call({store.GetServerId(), resourceId, amount});
        EXPECT_EQ(twinView->GetObjectView()->childCount(), 1u);
        // Leaves out the one child that the picture has without popups. The twin, checked above,
        // must keep to that one child whatever the store loots.
        return view->GetObjectView()->childCount() - 1;
    };
    EXPECT_EQ(popups(c_resourceGold, 25), 0u);
    EXPECT_EQ(popups(0, 0), 0u);
    EXPECT_EQ(popups(0, 25), 1u);
    game.Wait(1.1s);
    // An amount of 0 adds no popup, so this call just counts what is left: the earlier one is gone
    // after 1.1 seconds.
    EXPECT_EQ(popups(0, 0), 0u);
}

TEST_F(Views, CarryEffectsUntilTheyEndOrTheObjectFalls)
{
    LoadEffects(R"({"effectView": [
        {"id": 1, "emitter": {"particle": "coins.plist"}},
        {"id": 2, "emitter": {"rsx": "rsx/anims/DeathSkullEffect.rsaf@End", "loop": 0}},
        {"id": 3, "rsxAction": {"on": {"a": {"link": "rsx/buildings/mill@Idle", "loop": 1}},
                                "off": {"a": {"link": "rsx/buildings/mill@Idle"}}}},
        {"id": 4, "animation": {"on": {"a": {"rsx": "rsx/anims/BattleSigns.rsaf@Stun", "loop": 1, "position": "object"}}}}
    ]})");
    GameBuilding& castle = Building(BuildingTypes::c_castle);
    const View view = Show(battle, castle);
    GameObjectView& picture = *view->GetObjectView();
    // Collects the tags of emitters under the markers of the current clip; a tag is the number
    // under which the effect was started.
    const auto emitters = [&] {
        std::vector<int> tags;
        for (const engine::Node* marker : picture.GetMarkerNodes("marker_emitter"))
            for (const auto& emitter : marker->children())
                tags.push_back(emitter->tag());
        return tags;
    };

    game.Step(); // markers come with the first frame
    // The first number names this one run and the second the effect from the JSON. Runs 10 and 11
    // share effect 1, and ending 10 must leave 11 alone.
    view->ObjectEffectsStarted(10, 1, layers);
    view->ObjectEffectsStarted(11, 1, layers);
    view->ObjectEffectsStarted(12, 2, layers);
    view->ObjectEffectsStarted(13, 99, layers); // unknown
    view->ObjectEffectsEnded(10);
    view->ObjectEffectsEnded(10);
    view->ObjectEffectsEnded(12);
    // Ending 10 twice does no harm, and the unknown effect 99 leaves nothing. Run 12 is still
    // there although it was ended, and is gone after the wait below.
    EXPECT_THAT(emitters(), ElementsAre(11, 12));

    castle.GetBuildingInfo().SetLevel(5); // another clip, with a marker of its own
    // The new clip brings another marker, so run 11 has to move over to it to survive.
    view->UpdateState(castle);
    game.Wait(1s);
    EXPECT_THAT(emitters(), ElementsAre(11));

    view->ObjectEffectsStarted(20, 3, layers);
    game.Wait(5s);
    EXPECT_EQ(picture.runningActionCount(), 1u);
    view->ObjectEffectsEnded(20);
    game.Wait(1s);
    // The "off" action has taken the place of the looping "on" action, and is over by 2.2 seconds
    // after the end.
    EXPECT_EQ(picture.runningActionCount(), 1u) << "its ending";
    game.Wait(1.2s);
    EXPECT_EQ(picture.runningActionCount(), 0u);

    view->ObjectEffectsStarted(21, 3, layers);
    view->ObjectEffectsStarted(22, 4, layers);
    game.Wait(3s);
    EXPECT_EQ(picture.childCount(), 2u);
    // Hiding cuts emitters and actions off at once, without the "off" action. The child that the
    // sign of run 22 added may take up to 1.2 seconds more.
    view->Hide();
    EXPECT_THAT(emitters(), IsEmpty());
    EXPECT_EQ(picture.runningActionCount(), 0u);
    game.Wait(1.2s);
    EXPECT_EQ(picture.childCount(), 1u);
}

TEST_F(Views, OfASkullFlyTheLeastWayWhenItsRangeIsReversed)
{
    auto& scatter = const_cast<Lib::UnitLib::SkullScatter&>(UnitTable().GetSkullScatter());
    // The table is changed before Create(), so that the new effect can take up these values. No
    // delay lets the flight finish within the half second below.
    scatter.delay = 0;
    // Both ranges run backwards, from 30 to 29 and from 50 to 10. The skull is expected at their
    // first values, (30, 50), and not somewhere between.
    scatter.x = {30, 29};
    scatter.y = {50, 10};
    const engine::RefPtr<engine::Node> skull = UnitDeathEffect::Create(1);
    map->addChild(skull.get());
    game.Wait(0.5s);
    EXPECT_LT(skull->position().distance({30, 50}), 0.1f);
}
