/*
 * Shows or hides a sign with a text and a looping icon for a bad connection. OnLoaded prepares
 * both and hides the sign; SetShown then switches it, and without an icon the text appears alone.
 */
#include "dialogs/vorlaith/system/GuiConnectionDialog.h"

#include "common/ccb/CCBClass.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/scene/LabelUtils.h"
#include "flat/RSXFlatPlayer.h"
#include "utils/Localization.h"

CCB_CLASS(GuiConnectionDialog);

void GuiConnectionDialog::OnLoaded()
{
    UpdateLabel(m_connectionLabel, tr("T_CONNECTION_BAD"));
    SFLI::FrameLoader::Instance().LoadFile("NetworkIcon_pkm.sfli");
    m_icon = RSX::FlatPlayer::Create("rsx/anims/NetworkIcon.rsaf", "icon");
    if (m_icon)
        m_animationPlaceholder->addChild(m_icon);
    setVisible(false);
}

void GuiConnectionDialog::SetShown(bool shown)
{
    // Repeating the same state must not start the running animation over.
    if (isVisible() == shown)
        return;
    setVisible(shown);
    if (m_icon && shown)
        m_icon->PlayCurrentAnimation(RSX::Player::Looped, 0);
    else if (m_icon)
        m_icon->StopAnimation();
}
