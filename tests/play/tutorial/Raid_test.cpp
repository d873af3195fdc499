// The robbers' raid on the new player's village, which he only watches.

#include "tests/play/battle/Fight.h"
#include "tests/play/shop/Shopping.h"
#include "tests/support/driver/Pupil.h"

namespace
{
ON_BOTH_SCREENS(TutorialsRaid);

TEST_P(TutorialsRaid, IsBeatenOffBeforeThePlayersEyes)
{
    // The player is only a spectator here, so the test drives the tutorial up to the call to arms
    // and from then on just looks.
    Driver game({.player = "new", .java = true, .screen = GetParam()});
    Pupil pupil(game);
    pupil.Follow([&] { return game.Sees("T_TUTOR_TO_ARMS"); });
    // Taken before the tap, so that the same cell can be compared once the raid's own map is up.
    const engine::Vec2 castle = game.PlaceOf({31, 31});
    game.Tap("T_TUTOR_TO_ARMS");

    const Battlefield raid(game);
    EXPECT_LT(game.PlaceOf({31, 31}).distance(castle), 1) << "the village stands as it stood";
    game.Wait(1s);
    for (const char* attackers : {"m_stopControl", "m_timeLabel", "m_nameLabelMine", "m_damageLabel"})
        EXPECT_FALSE(game.Sees(attackers)) << attackers;
    // Server ids in a set: a unit seen in several seconds still counts once.
    std::set<int> seen;
    // One sample a second, 60 at most. Each shot falls on second 1, 5, 9 and so on.
    for (int second = 0; second < 60 && !raid.Battle().IsCompleted(); ++second, game.Wait(1s))
    {
        if (second % 4 == 1)
            game.stage.shot("raid");
        IGameObjectIterator& objects = raid.Battle().GetObjectIterator();
        do
        {
            const GameObject* object = objects.GetElement();
            const GameObjectView* view = object ? raid.Map().GetObjectView(object) : nullptr;
            if (view && object->GetType() == GameObject::Type::Unit &&
                screen::WholeScreen().contains(view->toWorldFromAnchor({})))
                seen.insert(object->GetServerId());
        } while (objects.Next());
    }
    const BattleAttackResult& result = raid.Battle().GetResult();
    int sent = 0;
    for (const auto& [type, unit] : result.usedUnits)
        sent += unit.amountSpawned;
    EXPECT_GT(sent, 0);
    // Each robber sent must have been inside the screen in at least one sample, so one who lives
    // only between two samples would fail this.
    EXPECT_EQ(int(seen.size()), sent);
    EXPECT_EQ(result.stars, 0);
}
} // namespace
