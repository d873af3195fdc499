#include "dialogs/vorlaith/framework/GuiLayerBase.h"

#include "account/SyncServiceManager.h"
#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/framework/ConditionalDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/BannedDialog.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "dialogs/vorlaith/system/VillageSyncDialog.h"
#include "dialogs/vorlaith/widgets/UserNotifications.h"
#include "engine/input/Listener.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/economy/ShopController.h"
#include "platform/PlatformUtils.h"
#include "utils/Localization.h"

GuiLayerBase::GuiLayerBase() : m_notifications(UserNotifications::create())
{
    setKeypadEnabled(true);
    const engine::Size window = engine::Director::instance().winSize();
    m_notifications->setPosition(window.width * 0.5f, window.height * 0.25f);
    addChild(m_notifications, DialogManager::Top);
    schedule([this](float) { RunSystemDialogs(); }, "GuiLayerBase::update::actions", 1.0f);
    Dialogs().SetActiveGui(this);
    ListenToGame();
}

void GuiLayerBase::ListenToGame()
{
    GameController* const game = gc();
    if (!game)
        return;
    const auto keep = [this](SignalConnection connection) { m_connections.AddConnection(std::move(connection)); };
    keep(game->GetVersionMissmatchSignal().Connect([this] { ShowVersionMismatchDialog(); }));
    keep(game->GetErrorSignal().Connect([this, game] { ShowProtocolErrorDialog([game] { game->Recover(true); }); }));
    keep(game->GetSignalReourceCollectionLocked().Connect([this] { ShowResourceCollectingLockedInfo(); }));
    keep(Shop().GetSignalResourcesSpendingLocked().Connect([this] { ShowResourceSpendingLockedInfo(); }));
    keep(game->GetDisconnectSignal().Connect(
        [this](GameControllerType::DisconnectedReason reason, const std::function<void()>& retry) {
            ShowDisconnectedDialog(reason, retry);
        }));
    keep(game->GetBannedConnection().Connect(
        [this](const std::string& reason, long until) { ShowBannedDialog(reason, until); }));
    keep(Sl::Get<GuiSignals>()->m_troubleOver.Connect([this] {
        ++m_troublesOver;
        if (const engine::RefPtr<CCBLayer> dialog = std::exchange(m_troubleDialog, nullptr))
            dialog->Close();
    }));
    keep(Sl::Get<SyncServiceManager>()->GetExtAuthMismatchSignal().Connect(
        [this](const VillageSyncData& first, const VillageSyncData& second, const std::function<void()>& keepFirst,
               const std::function<void()>& keepSecond) {
            ShowExtAuthMismatchDialog(first, second, keepFirst, keepSecond);
        }));
}

GuiLayerBase::~GuiLayerBase()
{
    auto* dialogs = static_cast<DialogManager*>(Sl::TryGet<IDialogManager>()); // gone already when the game ends
    if (dialogs && dialogs->GetActiveGui() == this)
        dialogs->SetActiveGui(nullptr);
}

void GuiLayerBase::RunSystemDialogs()
{
    if (m_systemDialogs.IsIdle() && gc())
        gc()->RepeatTrouble(); // another screen said it, or its window is gone and nothing is mended
    m_systemDialogs.RunActions();
}

void GuiLayerBase::AddTroubleDialog(const char* name, std::function<CCBLayer*()> make, DialogAction action)
{
    const auto makeWhileItLasts = [this, make = std::move(make), before = m_troublesOver] {
        m_troubleDialog = before == m_troublesOver ? make() : nullptr;
        return m_troubleDialog.get();
    };
    AddSystemDialog(std::make_unique<ConditionalDialog>(name, makeWhileItLasts, action, DialogManager::Top));
}

void GuiLayerBase::OnLoaded()
{
    QX_ASSERT(false, "Never called because only inherited classes are loaded from CCB!");
}

void GuiLayerBase::onKeyReleased(int code, engine::Event*)
{
    if (code != engine::Keys::Back)
        return;
    if (Dialogs().GetCurrentDialog())
        Dialogs().KeyBackPressed();
    else if (!GoBack() && gc() && !tutor::Enabled())
        gc()->UserRequestedExit();
}

void GuiLayerBase::AddNotification(const std::string& text)
{
    m_notifications->AddNotification(text);
}

void GuiLayerBase::ShowResourceCollectingLockedInfo()
{
    AddNotification(tr("T_COLLECTING_LOCKED_WHILE_ASSAULT"));
}

void GuiLayerBase::ShowResourceSpendingLockedInfo()
{
    AddNotification(tr("T_SPENDING_LOCKED_WHILE_ASSAULT"));
}

void GuiLayerBase::ShowDisconnectedDialog(GameControllerType::DisconnectedReason reason,
                                          const std::function<void()>& recover)
{
    const auto make = [reason, recover]() -> CCBLayer* {
        auto* dialog = DisconnectedDialog::CreateForReason(reason);
        if (dialog)
            dialog->SetCallback(recover);
        return dialog;
    };
    AddTroubleDialog("ShowDisconnectedDialog", make, DialogAction::None);
}

void GuiLayerBase::ShowExtAuthMismatchDialog(const VillageSyncData& first, const VillageSyncData& second,
                                             const std::function<void()>& keepFirst,
                                             const std::function<void()>& keepSecond)
{
    AddSystemDialog(std::make_unique<ConditionalDialog>(
        "ExtAuthSyncVillage",
        [=] {
            Dialogs().CloseCurrentDialog(); // first: the settings resume the tutorial as they close
            tutor::Pause();                 // until the login that follows the choice
            return VillageSyncDialog::Create(first, second, keepFirst, keepSecond);
        },
        DialogAction::None, DialogManager::Normal));
}

void GuiLayerBase::ShowBannedDialog(const std::string& reason, int64_t until)
{
    AddSystemDialog(std::make_unique<ConditionalDialog>(
        "ShowBannedDialog", [reason, until] { return BannedDialog::CreateForReason(reason, until); },
        DialogAction::None, DialogManager::Top));
}

void GuiLayerBase::ShowProtocolErrorDialog(const std::function<void()>& recover)
{
    ShowMessage("ShowProtocolErrorDialog", "T_CRITICAL_ERROR_WINDOW", "T_ERROR_UNKNOWN", recover);
}

void GuiLayerBase::ShowVersionMismatchDialog()
{
    ShowMessage("ShowVersionMismatchDialog", "T_OLD_VERSION", "T_GOTO_APPSTORE",
                [] { PlatformUtils::Platform::Instance()->OpenStorePage(); });
}

/// A message that nothing but its button closes.
void GuiLayerBase::ShowMessage(const char* name, const char* titleKey, const char* messageKey,
                               std::function<void()> callback)
{
    const auto make = [title = tr(titleKey), message = tr(messageKey), callback]() -> CCBLayer* {
        auto* dialog = SmallDialog::CreateForMessage(title, message);
        if (!dialog)
            return nullptr;
        tutor::Pause();
        dialog->SetCallback(callback);
        dialog->HideCloseButton();
        dialog->ShowBackground(false);
        return dialog;
    };
    AddTroubleDialog(name, make, DialogAction::CloseCurrent);
}
