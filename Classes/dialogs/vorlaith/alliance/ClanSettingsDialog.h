#pragma once

#include "common/utils/Signals.h"
#include "dialogs/vorlaith/alliance/ClanPage.h"
#include "dialogs/vorlaith/alliance/ClanSettings.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

/// The page on which a clan is founded, or the window in which the player changes his own. While he can't found one, it
/// says why.
class ClanSettingsDialog final : public ClanPage
{
public:
    ClanSettingsDialog() : ClanPage("clan_setting") {}

    /// Opens the window. Null when it is the current one already.
    static ClanSettingsDialog* ShowDialog();

private:
    CCB_BUTTON(OnButtonGreen);

    void OnAdded() override;
    void OnRemoved() override { m_locks.Clear(); }
    void ShowPrice();
    void ShowForm(bool show);
    void AwaitCooldown();

    CCB_MEMBER(engine::Node, m_nodeHeadLock);
    CCB_MEMBER(engine::Label, m_labelCooldown);
    CCB_MEMBER(engine::ScrollView, m_scrollCreate);
    CCB_MEMBER(ClanSettings, m_settings);
    CCB_MEMBER(engine::Node, m_nodeBottom);
    CCB_MEMBER(engine::Node, m_nodeBottomLock);
    CCB_MEMBER(engine::Node, m_nodeCost);
    CCB_MEMBER(engine::ControlButton, m_buttonGreen);
    CCB_MEMBER(engine::Label, m_labelGreen);

    NodeTouches m_locks; // keep touches from what is scrolled out of sight
    ScopedConnection m_clanChanged;
};
