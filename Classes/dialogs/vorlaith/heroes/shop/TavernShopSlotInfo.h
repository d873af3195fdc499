/*
 * Declares the window for a stone offer: the steps of a purchase come from TavernPurchase, and
 * this class adds the picture, the texts and the progress towards the next level.
 */
#pragma once

#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"
#include "dialogs/vorlaith/heroes/shop/TavernPurchase.h"

/// Sells the stones of one of the tavern's offers.
class TavernShopSlotInfo final : public TavernPurchase
{
public:
    /// Null when there is nothing to buy.
    static TavernShopSlotInfo* Show(size_t slot);

private:
    bool Init(size_t slot);
    void ShowPrice() override { ShowSlotPrice(); }
    void ShowStones();
    void OnCloseInternal() override;
    CCB_BUTTON(OnBuy);

    CCB_MEMBER(engine::Label, m_labelWatsInside);
    CCB_MEMBER(label::BLLabel, m_labelStoneDesc);
    CCB_MEMBER(engine::Label, m_labelToLevel);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::Label, m_labelStonesAmount);
    CCB_MEMBER(engine::Node, m_nodeForPicture);
    CCB_MEMBER(RSX::StateNode, m_stateNodeProgress);
    CCB_MEMBER(RSX::StateNode, m_stateNodeResProgress);
    CCB_MEMBER(RSX::StateNode, m_stateNodeResAnim);
    CCB_MEMBER(Scale9SpriteSmallSizeFix, m_sprite9Progress);

    int m_resourceId = -1;
    // Copied once in Init. Only the held amount is read anew, so reached and needed stay fixed
    // while the window is open.
    tavern::Stone m_stone;
    ScopedConnection m_countedConnection;
};
