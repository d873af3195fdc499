#include "common/utils/JsonHelper.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "haxe/hxinternal/BattlePlayback.h"
#include "haxe/hxinternal/EventsController.h"
#include "schemas/objects_generated.h"
#include "support/BattleWatcher.h"
#include "support/driver/Driver.h"

using engine::Vec2;
using Lib::ObjectState;
using Lines = BattleWatcher::Lines;

namespace
{
constexpr int c_tower = 1, c_archer = 2; // the objects

/// A tower on 10,10 and an archer on 4,4.
class Playback : public testing::Test
{
protected:
    Playback()
    {
        playback->OnCbBuildingCreated(c_tower, 10, 2, 500'000, false, false);
        playback->OnCbUnitCreated(c_archer, 2, 2500);
        EXPECT_EQ(seen.Take(), Lines{});
        playback->OnCbBuildingSpawned(c_tower, 10, 10);
        playback->OnCbUnitSpawned(c_archer, 4, 4);
        EXPECT_EQ(seen.Take(), (Lines{"ObjectAdded 1", "ObjectAdded 2"}));
    }

    const GameObject& Object(int id)
    {
        IGameObjectIterator& objects = playback->GetObjectIterator();
        while ((!objects.GetElement() || objects.GetElement()->GetServerId() != id) && objects.Next())
            ;
        return *objects.GetElement();
    }

    Driver game;
    std::unique_ptr<BattlePlayback> playback = std::make_unique<BattlePlayback>();
    BattleWatcher seen{playback->GetPlaybackEvents()};
};
} // namespace

TEST_F(Playback, AnObjectIsCreatedOnce)
{
    ExpectComplaint("created twice");
    const GameObject* tower = &Object(c_tower); // as its view holds it
    playback->OnCbBuildingCreated(c_tower, 10, 3, 500'000, false, false);
    EXPECT_EQ(&Object(c_tower), tower);
}

TEST_F(Playback, UnitsWalkStopAndShoot)
{
    const GameObject& archer = Object(c_archer);
    EXPECT_EQ(archer.GetMaxHealth(), 2.5f);
    playback->OnCbUnitMove(c_tower, 1000, 0, 0); // buildings stay
    playback->OnCbUnitMove(c_archer, 1000, 5, 5);
    playback->OnCbUnitMove(c_archer, 1000, 6, 5);
    for (const Vec2 place : {Vec2(4, 4), Vec2(4.75f, 4.75f), Vec2(5.5f, 5.5f), Vec2(6, 5.5f)})
    {
        playback->MoveObjects(0.5f);
        EXPECT_EQ(archer.GetIsoPos(), place);
        EXPECT_EQ(archer.GetState(), ObjectState::Moving);
    }
    playback->MoveObjects(0.5f);
    EXPECT_EQ(archer.GetIsoPos(), Vec2(6.5f, 5.5f));
    EXPECT_EQ(archer.GetState(), ObjectState::Normal);

    playback->OnCbUnitMove(c_archer, 1000, 6, 9);
    playback->MoveObjects(0.5f);
    playback->MoveObjects(0);
    playback->OnCbMoveDurationChanged(c_archer, 2000);
    playback->MoveObjects(0);
    EXPECT_FLOAT_EQ(archer.GetIsoPos().y, 7.5f); // no jump
    seen.Take();
    playback->OnCbStartAttack(c_archer, 9, 7);
    playback->MoveObjects(1);
    EXPECT_EQ(archer.GetState(), ObjectState::Attacking);
    EXPECT_GT(archer.GetDirection().x, 0.9f);
    EXPECT_EQ(seen.Take(), (Lines{"ObjectStateChanged 2", "ObjectStateChanged 2", "StartAttack 2"}));

    ExpectComplaint("Duplicate attackId!");
    playback->OnCbFireTarget(c_archer, 500, c_tower, 7);
    playback->OnCbFireCell(c_tower, 300, 1, 1, 7);
    playback->OnCbFireCellFrom(c_tower, 3, 3, 0, 1, 2, 7);
    playback->OnCbFireTarget(c_archer, 500, 99, 8);
    playback->OnCbBulletLanded(7);
    playback->OnCbBulletLanded(7);
    EXPECT_EQ(seen.Take(), (Lines{"FireStart 2 0.5 6.5,7.5 at 10,10", "FireStart 1 0 from 3,3 to 1,2",
                                  "FireFinish 1 0 from 3,3 to 1,2", "FireFinish 2 0.5 6.5,7.5 at 10,10"}));

    playback->OnCbActorHpChanged(c_tower, 500'000);
    playback->OnCbActorHpChanged(c_tower, 0);
    EXPECT_EQ(seen.Take(),
              (Lines{"ObjectHpChanged 1 1", "ObjectHpChanged 1 0", "ObjectStateChanged 1", "ObjectDied 1"}));
    EXPECT_EQ(Object(c_tower).GetState(), ObjectState::Destroyed);

    // Ids that nobody can have make no table.
    AllowComplaints("Bad object id");
    for (const int id : {-1, INT32_MAX})
    {
        EXPECT_TRUE(playback->OnCbUnitCreated(id, 2, 1));
        EXPECT_TRUE(playback->OnCbUnitSpawned(id, 1, 1));
        EXPECT_TRUE(playback->OnCbAttackSpeedFactor(id, 2));
    }
    EXPECT_EQ(seen.Take(), Lines{});
}

TEST_F(Playback, EffectsMergeAndMayDelayADeath)
{
    const auto effects = std::make_shared<Lib::BattleEffectLib>();
    effects->LoadFromJson(JsonHelper::FromString(R"({"effectView": [
        {"id": 1, "color": "c80000", "scale": 1.5}, {"id": 2, "color": "0000c8", "scale": 1.2, "targetType": "unit"},
        {"id": 3, "changeDeath": 9, "changeDeathDelay": 1}]})"));
    Lib::Loc::Register(effects);

    playback->OnCbEffectApplied(5, 2, c_tower); // for units only
    playback->OnCbEffectApplied(6, 1, c_archer);
    playback->OnCbAttackSpeedFactor(c_archer, 2);
    playback->OnCbEffectApplied(7, 2, c_archer);
    playback->OnCbEffectRemoved(6, c_archer);
    playback->OnCbEffectRemoved(6, c_archer);
    EXPECT_EQ(seen.Take(),
              (Lines{"ObjectEffectsChanged 2 ff3737 1.5 1 1", "ObjectEffectsStarted 2 6 1",
                     "ObjectEffectsChanged 2 ff3737 1.5 2 1", "ObjectEffectsChanged 2 ff37ff 1.7 2 1",
                     "ObjectEffectsStarted 2 7 2", "ObjectEffectsChanged 2 3737ff 1.2 2 1", "ObjectEffectsEnded 2 6"}));

    // Skill 1 is one that shows when it is cast.
    playback->OnCbSkillStarted(1, 4, c_archer, true, 10);
    playback->OnCbSkillApplied(1, 4, c_archer);
    playback->OnCbSkillProgress(2, 4, c_archer, 80);
    playback->OnCbSkillProgress(2, 4, c_archer, 10);
    playback->OnCbSkillApplied(2, 4, c_archer);
    EXPECT_EQ(seen.Take(), (Lines{"ObjectSkillCounter 2 10 -1 0", "ObjectStateChanged 2",
                                  "ObjectSkillCounter 2 10 -1 1", "SkillApplied 1 4", "ObjectSkillCounter 2 1000 80 0",
                                  "ObjectSkillCounter 2 1000 10 1", "SkillApplied 2 4"}));

    playback->OnCbEffectApplied(8, 3, c_archer);
    playback->OnCbEffectApplied(9, 3, c_tower);
    playback->OnCbActorHpChanged(c_tower, 0);
    game.Wait(0.6s);
    playback->OnCbActorHpChanged(c_archer, 0);
    EXPECT_EQ(seen.Count("ObjectDied"), 0);
    game.Wait(0.6s);
    EXPECT_EQ(seen.Count("ObjectDied 1"), 1);
    EXPECT_EQ(Object(c_tower).GetStateId(), 9);
    playback.reset(); // with the archer's death still to come
    game.Wait(1s);
    EXPECT_EQ(seen.Count("ObjectDied"), 1);
}
