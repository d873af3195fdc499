#pragma once

#include "common/ccb/CCBElement.h"
#include "promo_actions/PromoAction.h"

/// What the promo button and a row of the sales share: a sale's picture, its badge and its time.
class PromoActionView : public CCBNode
{
public:
    const PromoAction& GetAction() const { return m_action; }

protected:
    /// Makes the picture of a sale for the foot of `m_nodeForIcon`, without adding it. Null for a sale without one.
    engine::Sprite* CreatePicture(const PromoAction& action) const;
    void SetSaleText();
    std::string GetTimeText() const;

    PromoAction m_action;
    CCB_MEMBER(engine::Node, m_nodeForIcon);

private:
    CCB_MEMBER(engine::Node, m_nodeSale);
    CCB_MEMBER(engine::Label, m_labelSaleTitle);
    CCB_MEMBER(engine::Label, m_labelSaleAmount);
    CCB_MEMBER(engine::Label, m_labelSale);
    CCB_MEMBER(engine::Label, m_labelSaleX);
};
