#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"

/// From red to green; 1 is certain.
engine::Color4B GetChanceColor(float chance);

/// Explains in three steps how the chance of an upgrade works.
class TopEventChanceInfoPopup final : public CCBNode
{
public:
    /// Empty when the event lacks its model.
    static TopEventChanceInfoPopup* create();

private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Label, m_label1);
    CCB_MEMBER(engine::Label, m_label2);
    CCB_MEMBER(engine::Label, m_label3);
    CCB_MEMBER(label::BLLabel, m_labelText1);
    CCB_MEMBER(label::BLLabel, m_labelText2);
    CCB_MEMBER(label::BLLabel, m_labelText3);
};
