#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "dialogs/vorlaith/system/Settings2Dialog.h"
#include "network/GameProtocol.h"
#include "tests/support/driver/Driver.h"

TEST(BrokenLine, IsToldUntilItIsMendedWhateverIsOnTheScreen)
{
    Driver game("grown");
    gc()->GetProtocol()->BreakProtocol();
    game.See<DisconnectedDialog>();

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
