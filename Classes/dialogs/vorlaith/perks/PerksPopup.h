#pragma once

#include "dialogs/vorlaith/perks/PerkWidgets.h"

namespace Lib
{
struct PerkTaskState;
} // namespace Lib

/// Slides in for a moment when a task gets on or is done. A tap opens the perk book on it.
class PerksPopup final : public CCBLayer
{
public:
    /// Shows a popup of the perks manager as soon as no window is open.
    static void PushPopup(int popupId);
    static void PushAllPopups();

    void SetTask(const Lib::PerkTaskState& state, const Lib::PerkTask& task);

private:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;
    void OpenBook();
    void Dismiss();

    CCB_BUTTON(OnClose);

    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Sprite, m_spriteDone);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Node, m_nodeProgress);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress);
    CCB_MEMBER(engine::Label, m_labelProgress);

    int m_taskId = 0;
    int m_tab = 1;
    engine::Vec2 m_outside; // where the panel comes from
    PerksProgress m_progress;
    TapArea m_tap;
};
