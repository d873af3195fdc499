#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/widgets/CarouselHelper.h"
#include "engine/ui/ScrollView.h"

namespace Lib::ShopLot
{
struct ShopLot;
}

/// One lot of the pearl shop: on sale, locked, or sold out for today.
class Shop2ItemPearl final : public CCBNode, public engine::ScrollItem
{
public:
    using Lot = Lib::ShopLot::ShopLot;

    /// `onTap` gets the lot's id. It is called only while the lot is on sale.
    static Shop2ItemPearl* Create(const Lot& lot, std::function<void(int)> onTap);

    /// Shows the lot. To be called again when its state may have changed.
    void SetLot(const Lot& lot);
    int GetLotId() const { return m_lotId; }
    void OnResourceChanged();
    void AnimateBlink(float delay);

    bool isTouchInsideControl(engine::Touch* touch) override;
    void onClick(engine::Touch*) override { m_onTap(m_lotId); }

private:
    bool IsOnSale() const { return m_requirementsMet && !m_soldOut; }
    void ShowLimit(int limit);
    void ShowTexts();
    void FillCarousel(const Lot& lot);

    CCB_BUTTON(OnInfo);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelDescription);
    CCB_MEMBER(label::BLLabel, m_labelRequirement);
    CCB_MEMBER(label::BLLabel, m_labelPurchased);
    CCB_MEMBER(label::BLLabel, m_labelLimit);
    CCB_MEMBER(engine::ControlButton, m_button_OnInfo);
    CCB_MEMBER(engine::Node, m_nodeForChest);
    CCB_MEMBER(engine::Node, m_nodePrice);
    CCB_MEMBER(engine::Node, m_nodeForPrice);
    CCB_MEMBER(engine::Node, m_nodeLimit);
    CCB_MEMBER(RSX::StateNode, m_stateNodeParent);

    std::function<void(int)> m_onTap;
    int m_lotId = 0;
    ResourceMap m_price;
    CarouselHelperBasic m_carousel;
    bool m_soldOut = false;
    bool m_requirementsMet = false;
};

/// The shop's second page: the lots that cost pearls, and the talk that leads to buying one.
class Shop2PagePearl final : public CCBNode, private engine::ScrollDelegate
{
public:
    /// Makes the page. The first lot with a reward of that subtype, if there is one, is in view.
    static Shop2PagePearl* Create(Lib::RewardSubtype wanted);

private:
    void InitWithDefaultSubType(Lib::RewardSubtype wanted);
    void UpdateResourceAmount();
    void UpdateLots();
    void CheckAndBlink();
    void scrollViewDidScroll(engine::ScrollView* view) override;

    void ConfirmPurchase(int lotId);
    bool CheckPurchase(int lotId) const;
    void PurchaseLot(int lotId, int chestKind);
    void OnPurchaseDone(int chestKind, const GiftReward& reward);

    CCB_BUTTON(OnInfo);
    CCB_MEMBER(label::BLLabel, m_labelUpdateTimer);
    CCB_MEMBER(engine::Node, m_nodeForResources);
    CCB_MEMBER(engine::ControlButton, m_button_OnInfo);
    CCB_MEMBER(engine::ScrollView, m_scrollView);
    CCB_MEMBER(engine::Node, m_nodeShadeRight);
    CCB_MEMBER(engine::Node, m_nodeShadeLeft);

    std::vector<Shop2ItemPearl*> m_items; // they stand in the scroll view
    bool m_purchaseWaiting = false;       // for the server, which draws what is in a random lot
    ScopedConnection m_purchaseConnection;
    ScopedConnection m_purchaseInfoConnection;
    ScopedConnection m_resourcesConnection;
};
