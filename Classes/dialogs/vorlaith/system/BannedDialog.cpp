/*
 * Shows a ban with its reason and end, and resizes the paper to fit these texts. CreateForReason
 * loads the layout and then calls SetData, which measures the layout's own texts before it
 * replaces them. The two buttons open web pages and leave the window as it is, while closing it
 * ends the game.
 */
#include "dialogs/vorlaith/system/BannedDialog.h"

#include "common/RSX/RSXDialogLoader.h"
#include "common/ccb/CCBClass.h"
#include "engine/scene/Director.h"
#include "platform/PlatformUtils.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using PlatformUtils::Platform;

namespace
{
constexpr int64_t c_lastEndTime = 15'999'999'999; // later ones mean for ever
constexpr float c_highestPaper = 768;
} // namespace

CCB_CLASS(BannedDialog);

BannedDialog* BannedDialog::CreateForReason(const std::string& reason, int64_t endTime)
{
    auto* dialog = engine::make<BannedDialog>();
    if (!RSX::DialogLoader::Instance().Load(dialog, "Dialogs/BannedDialog.rsa", "BannedDialog"))
        return nullptr;
    // Only after loading, since SetData needs the labels and the paper of the layout.
    dialog->SetData(reason, endTime);
    return dialog;
}

void BannedDialog::OnLoaded()
{
    m_labelTitle->SetText(tr("T_BANNED_TITLE"));
    m_labelRTFM->SetText(tr("T_BANNED_TERMS"));
    m_labelSupport->SetText(tr("T_BANNED_SUPPORT"));
}

// The content size leaves out the scale of a label, so it is multiplied in.
float BannedDialog::GetTextHeight() const
{
    return m_labelText->contentSize().height * m_labelText->scaleY() +
           m_labelTime->contentSize().height * m_labelTime->scaleY();
}

/// The paper grows with the texts.
void BannedDialog::SetData(const std::string& reason, int64_t endTime)
{
    const float oldHeight = GetTextHeight();
    // A translation equal to its key counts as missing, and a general reason is shown instead.
    const std::string text = tr(reason);
    m_labelText->SetText(text == reason ? tr("T_BANNED_REASON") : text);
    m_labelTime->SetText(endTime > c_lastEndTime ? tr("T_BANNED_FOREVER")
                                                 : tr("T_BANNED_TIME", utils::timeFormat::formatMoment(endTime)));

    const engine::Size paper = m_spritePaper->contentSize();
    // With a paper of 500 and texts growing from 60 to 200, growth is 140: the paper gets 640, and
    // top and bottom move 70 each. Texts of 400 would add 340, but the limit allows 268.
    const float growth = std::min(GetTextHeight() - oldHeight, c_highestPaper - paper.height);
    m_spritePaper->setPreferredSize({paper.width, paper.height + growth});
    m_nodeTop->setPositionY(m_nodeTop->positionY() + growth / 2);
    m_nodeBot->setPositionY(m_nodeBot->positionY() - growth / 2);
}

void BannedDialog::OnRTFM()
{
    Platform::Instance()->OpenUrl(Platform::GetTermsUrl());
}

void BannedDialog::OnSupport()
{
    Platform::Instance()->OpenUrl(Platform::GetSupportUrlLocal());
}

void BannedDialog::OnCloseInternal()
{
    engine::Director::instance().end();
}
