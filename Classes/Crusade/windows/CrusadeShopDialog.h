#pragma once

#include "Crusade/CrusadeLib.h"
#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"

class GuiOrientationAdapter;

/// The crusade's daily offer: a row of purchases of which the next one is shown. Buying it opens a barrel.
class CrusadeShopDialog final : public CCBDialog
{
public:
    /// Null, and nothing shown, while no crusade runs or when it has nothing to sell.
    static CrusadeShopDialog* Show();
    CrusadeShopDialog();
    ~CrusadeShopDialog() override;

    /// Hurries the animation of a purchase.
    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;

private:
    bool Init();
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;
    void ShowResources();
    void RefreshResources();
    void ApplyLotInfo();
    void ShowPrice(const ResourceMap& cost);
    void RestPrice();
    void UpdateButton();

    // The time to the next day.
    void SetTimeUpdate();
    bool CountDown(int64_t refreshTime);
    void AnnounceRefresh();
    void OnState();

    // CrusadeShopDialogPurchase.cpp: each step calls the next
    void Buy();
    void RunRewardStartingAnimation();
    void StartAddBarrelsAnimation();
    void StartEndAnimation();
    void OnAnimationEnded();
    void Play(int from, int to, void (CrusadeShopDialog::*next)());
    void SimpleBuyAnim();
    void AddBarrels();
    void FloatChange(engine::Label& amount, int64_t change, int64_t result, float delay);

    void UpdateTutor();
    void ShowBarrelHint();

    const CCBButtonHandler m_buyHandler{this, "Left", [this] { Buy(); }};
    CCB_MEMBER(engine::Label, m_labelMyRes);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(LinearLayoutNode, m_nodeTimeContainer);
    CCB_MEMBER(engine::Label, m_labelTimeTitle);
    CCB_MEMBER(engine::Label, m_labelTimeAmount);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBuyAnim);
    CCB_MEMBER(engine::Label, m_labelRewardAmountLeft);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::ControlButton, m_button_Left);
    CCB_MEMBER(engine::Label, m_labelCostLeft);
    CCB_MEMBER(engine::Node, m_nodeForCostLeft);
    CCB_MEMBER(engine::Node, m_nodeForResources);
    CCB_MEMBER(engine::Label, m_labelRefresh);
    CCB_MEMBER(engine::Node, m_nodeForBarrels);

    Lib::CrusadeLib::ShopLot m_lot;
    int m_sublot = 0; // that is offered now
    CostPair m_cost;  // none: free
    CostPair m_reward;

    // In the panel of what the player has; null for what isn't there.
    engine::Node* m_rewardIcon = nullptr;
    engine::Label* m_rewardAmount = nullptr;
    engine::Label* m_premiumAmount = nullptr;

    bool m_refreshInProgress = false; // nothing is sold until the new day's offer is there
    bool m_isPriceResting = false;
    bool m_isAnimating = false;
    bool m_skipsAnimations = false; // the player was in a hurry once
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter;
    ScopedConnection m_stateConnection;
    ScopedConnection m_shopConnection;
    ScopedConnection m_resourceConnection;
    ScopedConnection m_animationConnection;
};
