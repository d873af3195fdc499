#pragma once

#include "dialogs/vorlaith/heroes/shop/TavernPurchase.h"

/// Sells scrolls: one of the tavern's offers, or a pack from the store.
class TavernShopScrollInfo final : public TavernPurchase
{
public:
    // Null when there is nothing to buy.

    static TavernShopScrollInfo* ShowForSlot(size_t slot);
    static TavernShopScrollInfo* ShowForPortal(int portalId);

private:
    void OnLoaded() override;
    bool SetSlot(size_t slot);
    bool SetPortal(int portalId);
    void ShowPrice() override;
    void TellOfPurchase();
    void AwaitStore();
    void OnCloseInternal() override;
    void Report(const char* action) const;
    CCB_BUTTON(OnBuy);

    CCB_MEMBER(label::BLLabel, m_labelStoneDesc);
    CCB_MEMBER(engine::Label, m_labelScrollsAmount);
    CCB_MEMBER(engine::Label, m_labelScrollRewardAmount);
    CCB_MEMBER(engine::Label, m_labelBilling);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBuyCost);
    CCB_MEMBER(engine::Label, m_labelScrollRewardAmountPortal);
    CCB_MEMBER(engine::Label, m_labelScrollsPortal);
    CCB_MEMBER(RSX::StateNode, m_stateNodeScrolls);

    int m_portalId = 0; // 0: it sells an offer of the shop
    int m_billingId = 0;
    int m_boughtAmount = -1; // of the offer, as last shown
    ScopedConnection m_storeConnection;
};
