#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"

/// A kind of charge in the armory's queue. A tap takes one out, and a finger that stays takes more.
class ChargeQueueItem final : public CCBNode
{
public:
    /// Null without its model.
    static ChargeQueueItem* CreateItem(int chargeId);

    int GetChargeId() const { return m_chargeId; }
    /// Shows the amount and, for the first in line, the progress. To be called each second too.
    void Update();

private:
    void OnLoaded() override;
    void OnRemoved() override { OnPress(false); }
    void OnPress(bool pressed);
    void CancelOne();

    CCB_MEMBER(engine::Node, m_nodeForImage);
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::Node, m_nodeProgress);
    CCB_MEMBER(engine::NineSlice, m_spriteProgressFiller);
    CCB_MEMBER(engine::Label, m_labelProgressValue);
    CCB_MEMBER(engine::Sprite, m_spriteButton);
    CCB_MEMBER(LabelTooltip, m_tooltip);

    int m_chargeId = 0;
    engine::Size m_fullBar;
    TapArea m_tap;
};
