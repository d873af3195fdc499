// What a battle's events look like, and that it all leaves again.

#include "Fight.h"
#include "battle_logic/Aspects.h"
#include "common/utils/JsonHelper.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "engine/audio/Audio.h"
#include "engine/render/ParticleSystem.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/BulletLib.h"
#include "game_logic/perks/GuiAction.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ObjectView/HeroRune.h"
#include "game_views/effects/DecorViews.h"
#include "game_views/effects/ObjectBars.h"
#include "game_views/effects/ViewEffects.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "schemas/objects_generated.h"

using namespace fight;
using engine::Node;
using engine::Vec2;

namespace
{
/// The castle, two towers that don't shoot (2, 3), and a wall (4).
const std::string c_village = c_loneCastle + "store 0 10 0\nbuilding 10 1 36 29 2 2 7 100 1\n"
                                             "building 10 1 29 36 2 2 7 100 1\nbuilding 11 1 25 25 1 1 8 100 1\n"
                                             "unit 2 1 5 1 45 500 0 3\nattack 4 1 1000 400\n";

Node& EffectsOf(const Battlefield& field)
{
    return *field.Map().GetLayer(MapZOrder::Effects);
}

void SetHealth(const Battlefield& field, int id, float health)
{
    auto& object = const_cast<GameObject&>(ObjectOf(field, id));
    const bool healed = health >= object.GetHealth();
    object.SetHealth(health);
    field.Map().ObjectHealthChanged(object, healed);
}
} // namespace

TEST(BattleSights, TheDemoShowsEveryEventAndLeadsBack)
{
    constexpr int c_framesPerLook = 2;
    struct Noted final : GuiAction
    {
        void DoAction() override { ++runs; }
        int runs = 0;
    };
    Driver game({.player = "grown", .java = true});
    const auto action = std::make_shared<Noted>();
    Scenes().SetReturnCallback([] { FAIL() << "the way back from a replay that was refused"; });
    ASSERT_TRUE(Scenes().TryStartDemo(19, action));
    Battlefield demo(game);
    BattleMapLayerBase& map = demo.Map();

    const auto plays = [&](const char* clip) { return [=, &map] { return !Playing(map, clip).empty(); }; };
    const auto view = [&](int id, std::function<bool(const GameObjectView&)> holds) {
        return [=, &map] { return map.GetObjectView(id) && holds(*map.GetObjectView(id)); };
    };
    const auto isShown = [](const GameObjectView& picture) { return picture.isVisible(); };
    int64_t robbed = 0;
    const ScopedConnection robbery =
        demo.Battle().GetEvents().OnLoot().Connect([&](const Battle::LootData& loot) { robbed += loot.amount; });
    const auto counts = [&](int prize) {
        return [&, prize] { return robbed > 0 && game.Text("m_coinsMineLabel") == FormatGrouped(robbed + prize); };
    };
    const auto after = [](std::function<bool()> first, std::function<bool()> then) {
        return [=, began = false]() mutable { return (began = began || first()) && then(); };
    };
    const auto ends = [&](std::function<bool()> sight) { return after(sight, std::not_fn(sight)); };
    const auto rune = [&](int id, int least, int most) {
        return [=, &map, &demo] {
            const auto* ring =
                map.GetObjectView(id) ? map.GetCompositeObjectView(&ObjectOf(demo, id))->GetUnderlayView() : nullptr;
            const int state = ring ? dynamic_cast<const HeroRune&>(*ring).GetBarState() : -1;
            return state >= least && state <= most;
        };
    };
    const auto standsAt = [&](int id, Vec2 cell) {
        return
            [=, &map, &demo] { return map.GetObjectView(id) && ObjectOf(demo, id).GetIsoPos().distance(cell) < 0.3f; };
    };
    // The ranger's two tricks start far from him, and fly towards a tower and a cell.
    const auto trickShot = [&] {
        return std::ranges::any_of(EffectsOf(demo).children(), [](const auto& shot) {
            return !Playing(*shot, "Volley").empty() &&
                   shot->position().distance(Isometry::PositionForIsoAt({24, 44})) < 90;
        });
    };
    const auto isFrozen = [&] { return !Playing(*map.GetObjectView(3), "Frost").empty(); };
    const auto isStuck = view(101, [&](const auto& picture) { return picture.z() == map.GetObjectView(2)->z(); });
    const auto playerOf = [&](int id, const char* clip) {
        const auto players = map.GetObjectView(id) ? Playing(*map.GetObjectView(id), clip) : Players();
        return players.empty() ? nullptr : players.front();
    };
    const auto does = [&](int id, const char* clip) { return [=] { return playerOf(id, clip) != nullptr; }; };
    const auto isWalking = does(100, "Move_");
    const auto hasPace = [&](int id, const char* clip, float pace) {
        return [=, before = 0.0f]() mutable {
            const RSX::FlatPlayer* player = playerOf(id, clip);
            const float now = player ? player->GetCurrentTime() : 0;
            return std::abs(now - std::exchange(before, now) - c_framesPerLook * pace) < 0.01f;
        };
    };
    const auto isFilled = [&](char third) {
        return [=] { return playerOf(4, "") && playerOf(4, "")->GetAnimationName().back() == third; };
    };
    const auto hears = [](const std::string& name) {
        return [=] { return std::ranges::count(engine::audio::recentlyPlayed(), "sound/battle/" + name + ".mp3") > 0; };
    };
    float towerRange = 0;
    bool volleyFlies = false;
    const ScopedConnection shots = demo.Battle().GetEvents().OnFireStart().Connect([&](const Battle::Attack& shot) {
        const auto& views = EffectsOf(demo).children(); // the last two are this shot's flight and impact
        if (shot.GetId() == 2)
            towerRange = shot.GetAttacker()->GetComponent<Battle::AttackAspect>()->GetRange();
        else if (!shot.GetTarget() && !shot.IsFromCellAttack() && views.size() >= 2)
            volleyFlies = !Playing(*views.end()[-2], "Volley").empty();
    });

    // Most go by the event that brings them. What the attacker has at hand shows only in a battle of his own, and
    // the score only in one against a player: see Hud_test.
    EXPECT_FALSE(view(5, isShown)()) << "the trap";
    std::map<std::string, std::function<bool()>> unseen = {
        {"BuildingCreated, BuildingSpawned", view(1, isShown)},
        {"BuildingActivated", [&] { return towerRange == 8; }},
        {"BuildingFillChanged", after(isFilled('3'), isFilled('1'))},
        {"ActorState", does(101, "Attack_")},
        {"UnitCreated, UnitSpawned", view(6, isShown)},
        {"UnitReplaced", [&] { return view(101, isShown)() && !view(100, isShown)(); }},
        {"BoostHp", [&] { return map.GetObjectView(100) && ObjectOf(demo, 100).GetMaxHealth() == 400; }},
        {"ActorHpChanged", [&] { return screen::FirstOf<GameObjectHealthProgress>(&map); }},
        {"ChangeVisible", view(5, isShown)},
        {"Stick", isStuck},
        {"Unstick", ends(isStuck)},
        {"UnitMove", isWalking},
        {"MoveDurationChanged", standsAt(100, {24.4f, 37})},
        {"ActionDelay", ends(isWalking)},
        {"Stun", plays("Stun")},
        {"NewUnitTarget", plays("AimAnim")},
        {"StartAttack", plays("Attack_")},
        {"FireTarget", plays("Arrow")},
        {"FireTargetFrom", trickShot},
        {"FireCellFrom", after(ends(trickShot), trickShot)},
        {"FireCell", [&] { return volleyFlies; }},
        {"BulletLanded", hears("arrow")},
        {"hits", plays("Spark")},
        {"SkillStarted", rune(6, 1, 24)},
        {"SkillApplied", rune(6, 25, 48)},
        {"SkillProgress", rune(7, 1, 24)},
        {"EffectApplied", plays("Chain")},
        {"EffectRemoved", ends(plays("Chain"))},
        {"AttackSpeedFactor", hasPace(6, "Attack_", 1.3f)},
        {"MovementSpeedFactor", hasPace(6, "Move_", 1.3f)},
        {"slowed", isFrozen},
        {"hurried", view(6, [](const auto& picture) { return picture.scale() > 1.1f; })},
        {"SpellStarted", [&] { return screen::FirstOf<Lightning>(&map); }},
        {"SpellEnded", ends(plays("FrostCloud"))},
        {"ClanFlagDeployed", [&] { return screen::FirstOf<ClanFlagView>(&map); }},
        {"Loot", counts(0)},
        {"particles", [&] { return screen::FirstOf<engine::ParticleSystem>(&map); }},
        {"LootStarsResource", counts(300)},
        {"Star", [&] { return game.Sees("m_nodeStar1"); }},
        {"Progress", [&] { return game.Text("m_damageLabel") != "0%"; }},
        {"ruins", plays("Ruins_")},
        {"the sound of a shot", hears("bow")},
        {"the sound of a skill", hears("horn")},
        {"the sound of a spell", hears("frost")},
        {"the sound of a building without its own", hears("collapse")},
        {"the sound of a unit without its own", hears("swing_1")},
    };
    for (; !unseen.empty() && !demo.Battle().IsCompleted(); game.Step(c_framesPerLook))
    {
        std::erase_if(unseen, [&](const auto& sight) {
            const bool seen = sight.second();
            if (seen && (sight.first == "EffectApplied" || sight.first == "SpellStarted" || sight.first == "ruins"))
                game.stage.shot(sight.first);
            return seen;
        });
    }
    for (const auto& [name, isSeen] : unseen)
        ADD_FAILURE() << "Never seen: " << name;

    demo.FightToTheEnd();
    EXPECT_EQ(action->runs, 0);
    game.ComeHome();
    game.Until([&] { return action->runs == 1; }, 3s);
}

TEST(BattleSights, AUnitWalksEvenlyAndFacesItsWay)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_loneCastle + "unit 1 1 1 1 45 667 0 3\nattack 1 1 1000 0\n");
    field.Tap({41, 30});
    for (int frame = 0; frame < 70; ++frame)
        game.Frame(1.0 / 60);
    GameObjectView& view = *field.Map().GetObjectView(2);

    // Three cells in two seconds towards the upper left, at sixty frames.
    const Vec2 step = Vec2(-32, 16) * 1.5f / 60;
    int uneven = 0;
    for (int frame = 0; frame < 120; ++frame)
    {
        const Vec2 before = view.position();
        game.Frame(1.0 / 60);
        uneven += (view.position() - before).distance(step) > step.length() / 4;
    }
    EXPECT_EQ(uneven, 0);
    EXPECT_EQ(Playing(view, "Move_LT").size(), 1u);
}

TEST(BattleSights, EveryKindOfShotReachesItsTargetAndLeaves)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_village);
    const auto actorOf = [&](int id) {
        const auto actor = std::make_shared<Battle::Actor>();
        const std::shared_ptr<GameObject> object(const_cast<GameObject*>(&ObjectOf(field, id)), [](GameObject*) {});
        actor->AddComponent(ce::make_component<Battle::ObjectAspect>(object, nullptr));
        return actor;
    };
    const Vec2 cell(27, 34);
    const Vec2 target = Isometry::PositionForIsoAt(cell) - Vec2(0, 16);
    const std::string clip = R"({"id":0,"curve":0.5,"anim":{"a":{"b":{"rsx":"rsx/bullets/Hits.rsaf@Spark"}}}})";
    const std::string flight =
        R"("Bullet":{"id":0,"curve":0.5,"anim":{"a":{"b":{"rsx":"rsx/bullets/Shots.rsaf@Arrow","loop":1}}}})";

    const struct
    {
        std::string key, trajectory, assets;
        size_t views;
        int arrives; // which of them; the impact's, where nothing moves there
    } cases[] = {
        {"arrow", "", flight, 1, 0},
        {"arrow", "gravity", R"("Launch":)" + clip + "," + flight + R"(,"Bang":)" + clip, 3, 1},
        {"arrow", "jet", flight, 1, 0},
        {"arrow", "rise", flight, 1, 0},
        {"arrow", "zigzag", flight, 1, 0},
        {"arrow", "vector", flight + R"(,"Bang":)" + clip, 2, 1},
        {"PoisonBall", "", "", 1, 0},
        {"Crystal", "", "", 2, 1},
        {"DarkTowerBullet", "", "", 1, 0},
    };
    for (const auto& [key, trajectory, assets, count, arrives] : cases)
    {
        SCOPED_TRACE(key + " " + trajectory);
        Lib::BulletLib& bullets = *Lib::Loc::Get<Lib::BulletLib>();
        bullets = {};
        bullets.FromJson(JsonHelper::FromString(R"({"bullet":[{"id":1,"key":")" + key + R"(","trajectory":")" +
                                                trajectory + R"(","assetData":{)" + assets + "}}]}"));
        field.Map().MissileAttackLaunch(Battle::Attack(2, actorOf(2), 0.5f, {36, 29}, cell, false));
        const std::vector<engine::RefPtr<Node>> views = EffectsOf(field).children();
        ASSERT_EQ(views.size(), count);
        game.Wait(0.6s);
        const float slack = assets.empty() ? 32 : 1; // a plain picture leaves in the frame of its arrival
        EXPECT_LT(views[size_t(arrives)]->position().distance(target), slack);
        if (trajectory == "vector")
            EXPECT_NEAR(views[0]->scaleX(), views[0]->position().distance(target), 1);
        game.Wait(1.6s);
        EXPECT_EQ(EffectsOf(field).childCount(), 0u);
    }

    // At a building: somewhere on its picture.
    field.Map().MissileAttackLaunch(Battle::Attack(2, actorOf(2), actorOf(1), 0.5f));
    const GameObjectView& castle = *field.Map().GetObjectView(1);
    EXPECT_TRUE(castle.GetArea().contains(EffectsOf(field).children().at(0)->position() - castle.position()));
}

TEST(BattleSights, HeroesWhoStrikeFromCloseShowTheirMainSkill)
{
    constexpr int c_woodcutter = 14;
    constexpr int c_shieldmaiden = 92;
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(
        game, c_loneCastle + "hero 14 1 1 0 950 500 0 3\nattack 1 75 1000 0\nskill 5 1 3000 0 2 140 1000\n" +
                  "hero 92 1 1 0 950 500 0 3\nattack 1 75 1000 0\nskill 11 1 3000 0 4 110 1000\n");
    field.Battle().Spawn(c_woodcutter, 34, 31, 0);
    field.Battle().Spawn(c_shieldmaiden, 31, 34, 0);
    const BattleWatcher seen(field.Battle().GetEvents());
    game.Until([&] { return seen.Count("FireStart") == 4; }, 3s);
    EXPECT_EQ(EffectsOf(field).childCount(), 0u) << "blows";
    game.Until([&] { return !Playing(field.Map(), "Tree").empty() && !Playing(field.Map(), "Storm").empty(); }, 3s);
}

TEST(BattleSights, EveryBlowHurtsWhenTheWeaponIsDownAlsoAfterASkill)
{
    constexpr int c_knight = 11;
    constexpr float c_down = 11; // a frame of the clip
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(
        game, c_loneCastle + "hero 11 1 1 0 950 500 0 3\nattack 1 60 1000 0\nskill 1 1 3000 0 4 0 800\n");
    field.Battle().Spawn(c_knight, 34, 31, 0);
    const BattleWatcher seen(field.Battle().GetEvents());
    const ScopedConnection blows = field.Battle().GetEvents().OnFireStart().Connect([&](const Battle::Attack&) {
        const Players striking = Playing(*field.Map().GetObjectView(2), "Attack_");
        ASSERT_EQ(striking.size(), 1u);
        EXPECT_NEAR(striking[0]->GetCurrentTime(), c_down, 2) << "blow " << seen.Count("FireStart");
    });
    game.Until([&] { return seen.Count("SkillApplied") == 2; }, 10s);
    EXPECT_GT(seen.Count("FireStart"), 3);
}

TEST(BattleSights, SpellsLastTheirTime)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_village);
    for (const auto& [spell, seconds] : {std::pair(c_lightning, 4.3s), {c_fire, 2.1s}, {c_frost, 5.0s}})
    {
        SCOPED_TRACE(spell);
        field.Map().SpellLaunched({7, spell, {33, 33}});
        field.Map().SpellLaunched({7, spell, {34, 34}}); // in its place
        if (spell != c_frost)
            field.Map().SpellEnded(7, spell); // they play on
        game.Wait(0.8s);
        game.stage.shot("spell");
        game.Wait(seconds - 0.9s);
        EXPECT_EQ(EffectsOf(field).childCount(), 1u);
        field.Map().SpellEnded(7, spell);
        game.Wait(0.3s);
        EXPECT_EQ(EffectsOf(field).childCount(), 0u);
    }
}

TEST(BattleSights, BuildingsSmokeAndDropRubies)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_village);
    const auto smokes = [&] { return AllOf<engine::ParticleSystem>(field.Map().GetLayer(MapZOrder::Objects)).size(); };
    const struct
    {
        int id;
        float health; // of 100
        size_t smokes;
    } blows[] = {{4, 10, 0}, {2, 50, 0}, {2, 49, 1}, {2, 20, 1}, {2, 90, 1}, {2, 0, 1}};
    for (const auto& [id, health, expected] : blows)
    {
        SetHealth(field, id, health);
        EXPECT_EQ(smokes(), expected) << id << " at " << health;
    }
    field.Map().ObjectDied(ObjectOf(field, 2));
    game.Wait(2.5s);
    EXPECT_EQ(smokes(), 0u);

    // They wait for the castle's first blow, and are sixteen at most.
    std::set<engine::RefPtr<Node>> rubies;
    const auto watch = [&] {
        for (int frame = 0; frame < 70; ++frame, game.Step())
            for (const char* clip : {"RotateAnim", "GlowAnim"})
                for (Node* ruby : Playing(field.Map(), clip))
                    rubies.insert(ruby);
        return std::exchange(rubies, {}).size();
    };
    field.Map().OnLoot({1, 0, 2});
    field.Map().OnLoot({1, 1, 500});
    field.Map().OnLoot({1, 0, 1});
    EXPECT_EQ(watch(), 0u);
    SetHealth(field, 1, 999'000);
    EXPECT_EQ(watch(), 3u);
    field.Map().OnLoot({1, 0, 1'000'000'000});
    EXPECT_EQ(watch(), 16u);
    EXPECT_EQ(watch(), 0u);
}

TEST(BattleSights, LinksJoinTheirSourceAndEndOneByOne)
{
    constexpr int c_chained = 4;
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_village);
    BattleMapLayerBase& map = field.Map();
    const auto markerOf = [&](int id) {
        const GameObjectView& view = *map.GetObjectView(id);
        return map.toWorld(view.position() + view.GetTargetOffset(nullptr, nullptr));
    };
    const auto expectLinksTo = [&](std::vector<int> ids) {
        const Players links = Playing(map, "Chain");
        ASSERT_EQ(links.size(), ids.size());
        for (size_t i = 0; i < ids.size(); ++i)
        {
            EXPECT_LT(links[i]->parent()->toWorld({0, 0}).distance(markerOf(3)), 1);
            EXPECT_LT(links[i]->parent()->toWorld({1, 0}).distance(markerOf(ids[i])), 1);
        }
    };
    for (const int id : {3, 1, 2, 4})
        map.ObjectEffectsStarted(ObjectOf(field, id), 100 + id, c_chained);
    expectLinksTo({1, 2, 4});

    const_cast<GameObject&>(ObjectOf(field, 3)).SetIsoPos({26, 38});
    map.ObjectMoved(ObjectOf(field, 3));
    map.ObjectEffectsEnded(ObjectOf(field, 1), 101);
    map.ObjectEffectsEnded(ObjectOf(field, 2), 101); // none of his
    game.Wait(1s);
    expectLinksTo({2, 4});

    map.ObjectDied(ObjectOf(field, 3));
    game.Wait(1s);
    EXPECT_EQ(EffectsOf(field).childCount(), 0u);
}

TEST(BattleSights, TheFallenLeaveASkullAndHeroesStay)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_loneCastle + "attack 20 500 200 0\nunit 1 1 2 1 45 500 0 3\n"
                                                                 "hero 11 1 1 0 45 500 0 3\n");
    field.Battle().Spawn(c_fighter, 36, 31, 1);
    field.Battle().Spawn(11, 31, 36, 0);
    game.Until([&] { return !Playing(field.Map(), "End").empty(); }, 3s);
    game.Wait(3s);
    EXPECT_EQ(ObjectOf(field, 3).GetHealth(), 0);
    EXPECT_EQ(field.Map().GetObjectView(2), nullptr);
    EXPECT_NE(field.Map().GetObjectView(3), nullptr);
    EXPECT_EQ(EffectsOf(field).childCount(), 0u);
}
