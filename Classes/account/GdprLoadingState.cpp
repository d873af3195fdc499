/*
 * Holds the loading back until the player has consented, then starts the fetching of the accounts.
 * Start goes straight on with a consent given earlier and asks otherwise; the answer comes back
 * through OnDialogDone.
 */
#include "account/GdprLoadingState.h"

#include "account/GdprDialog.h"
#include "account/GdprManager.h"
#include "account/SyncServiceManager.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

namespace Loading
{
namespace
{
constexpr float c_retryPeriod = 0.5f; // seconds
}

GdprLoadingState::GdprLoadingState() : m_self(std::make_shared<GdprLoadingState*>(this)) {}

GdprLoadingState::~GdprLoadingState() = default;

void GdprLoadingState::Start()
{
    if (Sl::Get<GdprManager>()->GetConsent())
        OnConsent();
    else
        Ask();
}

void GdprLoadingState::Update(float elapsed)
{
    m_untilNextTry -= elapsed;
    // Also reached when Show gave null: it is then tried again every half second instead of on
    // each frame.
    if (m_isFinished || m_untilNextTry > 0 || (m_dialog && Dialogs().IsShown(m_dialog.get())))
        return;
    Ask();
}

void GdprLoadingState::Ask()
{
    m_untilNextTry = c_retryPeriod;
    // The dialog may outlive this state. The lambda holds m_self weakly, so an answer that comes
    // too late is dropped.
    m_dialog = GdprDialog::Show([self = std::weak_ptr(m_self)](bool accepted) {
        if (const auto state = self.lock())
            (*state)->OnDialogDone(accepted);
    });
}

void GdprLoadingState::OnDialogDone(bool accepted)
{
    LoggerDoLog(ILogger::Debug, "GdprLoadingState", "set consent to %s", accepted ? "YES" : "NO");
    GdprManager& manager = *Sl::Get<GdprManager>();
    manager.SetConsent(accepted);
    if (manager.GetConsent())
        OnConsent();
}

void GdprLoadingState::OnConsent()
{
    m_isFinished = true;
    Sl::Get<SyncServiceManager>()->FetchAccounts();
}
} // namespace Loading
