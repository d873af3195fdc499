#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/label/BLLabel.h"

/// Stands in for the crusade while the player can't enter it: tells when the next one starts, or which castle it wants.
class CrusadeStub final : public CCBDialog
{
public:
    /// Null when it is on top already.
    static CrusadeStub* Show();
    CrusadeStub();

private:
    void OnStarted() override;
    void ShowMinLevel(int eventId);
    void CountDownTo(int64_t start);

    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelStartIn);
    CCB_MEMBER(engine::Label, m_labelTime);
    CCB_MEMBER(LinearLayoutNode, m_layout);
    CCB_MEMBER(engine::Sprite, m_spriteClock);
};
