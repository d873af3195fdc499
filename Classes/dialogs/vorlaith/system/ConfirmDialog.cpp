/*
 * Asks a question and passes the answer on when the window closes. OnLoaded notes the sizes and
 * positions of the layout, from which SetMessage works out the grown window. OnOk only sets
 * m_isOkChosen and closes; OnCloseInternal then picks the callback by that flag, and the visible
 * controls decide whether it is called at all.
 */
#include "dialogs/vorlaith/system/ConfirmDialog.h"

#include "common/utils/Logger.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"

#include <algorithm>

CCB_CLASS(ConfirmDialog);

namespace
{
constexpr float c_messageRoom = 90; // layout units that a message has before the window grows

void SetHeight(const CCBMember<engine::NineSlice>& sprite, float height)
{
    sprite->setPreferredSize({sprite->contentSize().width, height});
}
} // namespace

ConfirmDialog* ConfirmDialog::Create()
{
    return Dialogs().Create<ConfirmDialog>("confirm_dialog.ccbi");
}

void ConfirmDialog::OnLoaded()
{
    SetButtonsCaption(tr("T_OK"), tr("T_CANCEL"));
    // Kept so that SetMessage starts from the layout each time: a second message replaces the
    // growth of the first instead of adding to it.
    m_paperHeight = m_spritePaper->contentSize().height;
    m_frameHeight = m_spriteFrame->contentSize().height;
    m_headY = m_nodeHead->positionY();
    m_buttonsY = m_nodeButtons->positionY();
    m_nodeHead->setVisible(false);
    m_layerBackground->setVisible(false);
}

void ConfirmDialog::OnOk()
{
    m_isOkChosen = true;
    Close();
}

void ConfirmDialog::OnCloseInternal()
{
    // The no is judged by its label, not its button: after HideCloseButton alone, closing still
    // calls the cancel callback.
    const bool isAnswered = m_isOkChosen ? m_okButton->isVisible() : m_closeLabel->isVisible();
    // A copy, so the callback may set new ones while it runs. It must leave the window alive, as
    // the signal is fired afterwards.
    const std::function<void()> callback = m_isOkChosen ? m_okCallback : m_cancelCallback;
    if (isAnswered && callback)
        callback();
    m_closeSignal.Call();
}

void ConfirmDialog::SetMessage(const std::string& text)
{
    LoggerDoLog(ILogger::Debug, "ConfirmDialog", "SetMessage, text = %s", text.c_str());
    m_messageLabel->setString(text);
    const float scale = engine::Reader::resolutionScale;
    // Sizes are in layout units, positions in scaled ones. At scale 2 a label 300 high takes 150
    // units, 60 more than its room: the paper grows by 60, and head and buttons move 60 * 2 / 2 =
    // 60 each.
    const float extra = std::max(m_messageLabel->contentSize().height / scale - c_messageRoom, 0.0f);
    SetHeight(m_spritePaper, m_paperHeight + extra);
    SetHeight(m_spriteFrame, m_frameHeight + extra);
    m_nodeHead->setPositionY(m_headY + extra * scale / 2);
    m_nodeButtons->setPositionY(m_buttonsY - extra * scale / 2);
}

void ConfirmDialog::SetTitle(const std::string& text)
{
    m_nodeHead->setVisible(!text.empty());
    m_titleLabel->setString(text);
}

void ConfirmDialog::SetButtonsCaption(const std::string& ok, const std::string& cancel)
{
    UpdateLabel(m_closeLabel, cancel);
    UpdateLabel(m_okLabel, ok);
}

void ConfirmDialog::SetButtonsColor(ButtonColor ok, ButtonColor cancel)
{
    SetButtonSprite(m_okButton.GetNode(), ok);
    SetButtonSprite(m_closeButton.GetNode(), cancel);
}

void ConfirmDialog::SetSingleButton()
{
    m_nodeCancel->setVisible(false);
    // Set in advance, so closing by any way takes the OK callback.
    m_isOkChosen = true;
    m_nodeOk->setPositionX(m_nodeButtons->contentSize().width / 2);
}

void ConfirmDialog::ShowBackground(bool show)
{
    m_layerBackground->setVisible(show);
}

void ConfirmDialog::HideBorders()
{
    m_spriteFrame->setVisible(false);
}

void ConfirmDialog::HideCloseButton()
{
    ShowButton(m_closeButton, false);
}

void ConfirmDialog::HideControlls()
{
    HideCloseButton();
    ShowButton(m_okButton, false);
    m_okLabel->setVisible(false);
    m_closeLabel->setVisible(false);
}

// Also shows a button that HideCloseButton had hidden, and puts the default captions back.
void ConfirmDialog::ShowControlls()
{
    ShowButton(m_okButton, true);
    ShowButton(m_closeButton, true);
    m_okLabel->setVisible(true);
    m_closeLabel->setVisible(true);
    SetButtonsCaption(tr("T_OK"), tr("T_CANCEL"));
}

void ConfirmDialog::SetCooldown(float seconds)
{
    HideControlls();
    scheduleOnce([this](float) { ShowControlls(); }, seconds, "SC");
}
