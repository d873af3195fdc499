/*
 * Draws what the promo button and the rows of the sales list have in common. Derived classes set
 * m_action and then call SetSaleText and GetTimeText, while CreatePicture takes its action as an
 * argument and so can be used before m_action changes.
 */
#include "promo_actions/PromoActionView.h"

#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CloverManager.h"
#include "promo_actions/PromoActionLook.h"
#include "promo_actions/PromoActionsController.h"
#include "utils/NumberFormat.h"

engine::Sprite* PromoActionView::CreatePicture(const PromoAction& action) const
{
    engine::Sprite* picture = Sl::Get<PromoActionsController>()->GetActionSprite(action);
    if (!picture)
        return nullptr;
    // The anchor is the middle of the lower edge, so at height 0 the picture stands on the foot of
    // the node.
    picture->setAnchor({0.5f, 0});
    picture->setPosition(m_nodeForIcon->contentSize().width / 2, 0);
    // Only the height is fitted: a picture 240 high in a node of 120 is scaled by 0.5, and its
    // width follows.
    picture->setScale(m_nodeForIcon->contentSize().height / picture->contentSize().height);
    return picture;
}

void PromoActionView::SetSaleText()
{
    using enum PromoAction::Type;
    const PromoAction::Type type = m_action.type;
    // The second builder is also offered at his usual price.
    const bool hasDiscount = type == BuilderSale && m_action.price < m_action.fullPrice;
    std::string sale, factor;
    // The themed clover must be asked for first, as its type also matches the list below and would
    // get the plain sale badge.
    if (const CloverData* clover = promo::FindThemedClover(m_action))
        factor = "x" + FormatDecimal(clover->multiplier, 1);
    else if (type == Offer)
        sale = "OFFER", factor = "x2";
    else if (type == CloverNewbie || type == Clover44 || type == CloverMass || type == SaleBundle ||
             type == SaleBundleBig || type == ElixirSale || (type == BuilderSale && !hasDiscount))
        sale = tr("T_SALE_ICON");

    // The word, the factor and the percentage are separate badges. An offer shows the first two; a
    // builder at 30 instead of 40 shows just the last, with "25%".
    m_labelSale->setVisible(!sale.empty());
    UpdateLabel(m_labelSale, sale);
    m_labelSaleX->setVisible(!factor.empty());
    UpdateLabel(m_labelSaleX, factor, LabelConfig({74, 23, 8, 255}));
    m_nodeSale->setVisible(hasDiscount);
    UpdateLabel(m_labelSaleTitle, tr("T_SALE_ICON"));
    UpdateLabel(m_labelSaleAmount, hasDiscount ? promo::GetDiscountText(m_action.price, m_action.fullPrice) : "");
}

std::string PromoActionView::GetTimeText() const
{
    return Countdown::ClockUpToADay(gc()->GetTimeLeft(m_action.timestampEnd));
}
