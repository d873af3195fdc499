/*
 * Breaks the connection in various states of the game and checks how it recovers. The player must
 * keep seeing the disconnected dialog until the line works, and must not see it afterwards.
 * Requests that were under way at the break must be given up, or the flags that guard them would
 * block later ones.
 */
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "dialogs/vorlaith/system/Settings2Dialog.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "network/GameProtocol.h"
#include "server/rules/Stock.h"
#include "tests/support/driver/Driver.h"

TEST(BrokenLine, IsToldUntilItIsMendedWhateverIsOnTheScreen)
{
    Driver game("grown");
    gc()->GetProtocol()->BreakProtocol();
    game.See<DisconnectedDialog>();

    // CloseAll sweeps the disconnected dialog away too, so it has to come back by itself within
    // the second.
    Dialogs().PushDialog(Settings2Dialog::Create(), DialogAction::CloseAll); // as a finished building's thanks may do
    game.Wait(1s);
    game.See<DisconnectedDialog>();
    game.See<DisconnectedDialog>().removeFromParent(); // gone by whatever way
    game.Wait(1s);
    game.See<DisconnectedDialog>();

    game.Tap("DisconnectedDialog", "m_closeButton");
    game.Until([&] { return !game.IsHome(); });
    game.ComeHome();
    game.Wait(3s);
    game.SeeNo("DisconnectedDialog");
}

TEST(BrokenLine, IsToldNoMoreOnceItWorksAgain)
{
    Driver game("grown");
    gc()->GetProtocol()->BreakProtocol();
    game.See<DisconnectedDialog>();
    game.LeaveFor(5s);
    game.See("SplashScene");
    game.ComeHome();
    game.Wait(3s);
    game.SeeNo("DisconnectedDialog");

    // Away from home the player stays where he is.
    ASSERT_TRUE(Scenes().VisitVillage(game.AddPlayer().id));
    game.See("VisitGuiLayer");
    game.Wait(3s);
    gc()->GetProtocol()->BreakProtocol();
    game.See<DisconnectedDialog>();
    game.LeaveFor(5s);
    game.SeeNo("DisconnectedDialog");
    game.Wait(3s);
    game.SeeNo("DisconnectedDialog");
    game.See("VisitGuiLayer");
    EXPECT_TRUE(gc()->IsConnected());
}

TEST(BrokenLine, DuringABattleLeavesNoSyncUnderWay)
{
    Driver game("grown");
    // Errors are kept quiet while the sync fails, as the test wants the failure itself and not
    // what the game does about a reported one.
    gc()->GetProtocol()->SupressErrors(true);
    gc()->RequestServerDataSync(true, false);
    game.server.FailNext(server::Fault::ConnectionRefused);
    game.Wait(45s);
    game.server.Heal();
    gc()->GetProtocol()->SupressErrors(false);

    // A sync still counted as under way would swallow this request. The count must therefore rise
    // at once, before the game is given any time.
    const size_t before = game.Sent("getMissions").size();
    gc()->RequestServerDataSync(true, false);
    EXPECT_GT(game.Sent("getMissions").size(), before);
    EXPECT_TRUE(gc()->IsSynced());
}

/// Where a line that works again loads nothing anew, they would wait for ever.
TEST(BrokenLine, LeavesNobodyWaitingForWhatItLost)
{
    Driver game("grown", [](server::Turn& turn) {
        // Something has to lie in the cart, or there would be nothing to farm.
        turn.player.cart = server::AmountsJson({{c_resourceStarMoney, 5}});
    });
    SaleBundleManager& bundles = SaleBundles();
    ArtefactsManager& artefacts = Artefacts();
    ASSERT_TRUE(bundles.FarmRewardCartResources());
    artefacts.UpgradeRelic(artefacts.GetRelics().begin()->first);
    const auto clan = std::make_shared<ClanInfo>();
    clan->id = 70'001;
    ASSERT_TRUE(Alliance().SendInviteRequest(clan) && Alliance().IsRequestToAlliSent(clan->id));
    gc()->GetProtocol()->BreakProtocol();
    // The same call succeeds a second time because the break has dropped the first one, which was
    // still unanswered.
    EXPECT_TRUE(bundles.FarmRewardCartResources());
    EXPECT_FALSE(artefacts.IsUpgradeInProgress());
    EXPECT_FALSE(Alliance().IsRequestToAlliSent(clan->id)) << "it may never have heard of him";
}
