#include "tests/play/mail/Letters.h"
#include "tests/support/driver/Battlefield.h"

namespace
{
void OpenMail(Driver& game, const char* tab)
{
    game.Tap("m_menuMessageControl");
    game.Tap("MessageDialog", tab);
}

TEST(Reports, AnAttackIsAvengedSharedAndWatched)
{
    Driver game({.player = "largest", .prepare = WithoutMail, .java = true});
    game.server.Attack(game.PlayerId(), 20);
    game.Skip(22s);
    game.Skip(2s);
    OpenMail(game, "T_DEFENCE_LOG");
    game.Picture("attacked");
    game.DoubleTap("MessageDialog", "T_REVENGE");
    Battlefield revenge(game);
    revenge.Storm();
    revenge.FightToTheEnd();
    revenge.GoHome();

    OpenMail(game, "T_DEFENCE_LOG");
    game.See("MessageDialog", "T_ERROR_BATTLE_REVENGE_NOT_AVAILABLE2");
    game.Tap("MessageDialog", "T_ATTACK_MAIL");
    game.Picture("avenged");
    game.Tap("MessageDialog", "T_SHARE_REPLAY");
    game.Tap("AddDescriptionDialog", "T_SEND");
    game.See("MessageDialog", "T_REPLAY_SHARED");
    game.Picture("shared");
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.Tap("MessageDialog", "T_REPLAY");
    Battlefield replay(game);
    EXPECT_EQ(replay.Battle().GetInfo().battleId, revenge.Battle().GetInfo().battleId);
    replay.FightToTheEnd();
}
} // namespace
