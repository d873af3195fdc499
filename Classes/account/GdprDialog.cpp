/*
 * Puts the consent question on screen and hands the player's answer to one callback. Show creates
 * the window, stores the callback and pushes it; OnLoaded then fills in the texts and OnAdded
 * fades in the backdrop. OnAccept and onKeyBackPressed both take the callback out of m_callback
 * before they use it, so one window answers at most once. Opening the policy leaves the question
 * as it is.
 */
#include "account/GdprDialog.h"

#include "account/GdprManager.h"
#include "common/ccb/CCBClass.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/scene/Director.h"
#include "platform/PlatformUtils.h"
#include "utils/Localization.h"

CCB_CLASS(GdprDialog);

namespace
{
constexpr const char* c_category = "GdprDialog";
constexpr uint8_t c_dimming = 208;
constexpr float c_dimmingTime = 0.25f;
} // namespace

GdprDialog* GdprDialog::Show(std::function<void(bool)> callback)
{
    auto* dialog = Dialogs().Create<GdprDialog>("gdpr_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->m_callback = std::move(callback);
    return Dialogs().PushDialog(dialog, DialogAction::CloseAll);
}

void GdprDialog::OnLoaded()
{
    LabelConfig plain;
    plain.outline = false;
    UpdateLabel(m_labelTitle, tr("T_GDPR_DIALOG_TITLE"));
    UpdateLabel(m_labelText, tr("T_GDPR_TEXT"), plain);
    Reparent(m_labelRead, m_buttonRead);
    Reparent(m_labelAccept, m_buttonAccept);
    UpdateLabel(m_labelRead, tr("T_GDPR_READ"));
    UpdateLabel(m_labelAccept, tr("T_GDPR_ACCEPT"));
}

void GdprDialog::OnAdded()
{
    m_layerBackground->stopAllActions();
    // The fade runs from the current opacity, so the layer must start at 0.
    m_layerBackground->setOpacity(0);
    m_layerBackground->runAction(engine::FadeTo::create(c_dimmingTime, c_dimming));
}

void GdprDialog::OnOpenUrl()
{
    LoggerDoLog(ILogger::Debug, c_category, "open url");
    PlatformUtils::Platform::OpenForeignUrl(Sl::Get<GdprManager>()->GetPolicyUrl());
}

void GdprDialog::OnAccept()
{
    // A second tap finds m_callback empty and merely closes the window.
    if (const auto callback = std::exchange(m_callback, nullptr))
    {
        LoggerDoLog(ILogger::Debug, c_category, "accept");
        callback(true);
    }
    Close();
}

void GdprDialog::onKeyBackPressed()
{
    if (const auto callback = std::exchange(m_callback, nullptr))
    {
        LoggerDoLog(ILogger::Debug, c_category, "decline");
        callback(false);
        // Only an unanswered window ends the game. After an accept the callback is gone, and the
        // back key does no more than close.
        engine::Director::instance().end();
    }
    Close();
}
