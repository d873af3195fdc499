#pragma once

#include "common/ccb/CCBElement.h"

/// The words in a charge's info: which trap it is for, and whether it takes more than plain resources to make.
class ChargeInfoNode final : public CCBNode
{
public:
    /// Shows the words for a charge, or none when it is unknown.
    void SetChargeId(int chargeId);

private:
    CCB_MEMBER(engine::Label, m_labelCharge);
    CCB_MEMBER(engine::Label, m_labelHint);
};
