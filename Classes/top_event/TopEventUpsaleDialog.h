#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

/// After a lucky upgrade of the top event's building: offers as many levels again, from the store.
class TopEventUpsaleDialog final : public CCBDialog
{
public:
    /// Null when it can't be shown.
    static TopEventUpsaleDialog* Show();

    /// Asks whether the player really wants to let the offer go.
    void onKeyBackPressed() override;

private:
    void OnLoaded() override;
    void OnStarted() override;
    void ShowPrice(int billingId);
    void OnLotBought(const std::string& storeLot, bool bought);

    CCB_BUTTON(OnBuy);
    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelCongrat);
    CCB_MEMBER(label::BLLabel, m_labelProposal);
    CCB_MEMBER(engine::Label, m_labelPrice);
    CCB_MEMBER(RSX::StateNode, m_stateNodeParent);
    CCB_MEMBER(engine::ControlButton, m_buttonBuy_OnBuy);
    CCB_MEMBER(engine::Node, m_nodeBuilding);

    std::string m_storeLot; // empty when the store doesn't sell it
    ScopedConnection m_upgradedConnection;
    ScopedConnection m_lotBoughtConnection;
};

/// Asks whether the player really wants to give up the offer of more levels.
class TopEventUpsaleEnsureDialog final : public CCBLayer
{
public:
    /// Asks over the offer's window, which is closed, too, when the player declines.
    static void Show(CCBLayer& offer);

private:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override { m_offer = nullptr; }

    CCB_BUTTON(OnAccept);
    CCB_BUTTON(OnRefuse);
    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(label::BLLabel, m_labelDescription);
    CCB_MEMBER(label::BLLabel, m_labelButtonAccept);
    CCB_MEMBER(label::BLLabel, m_labelButtonRefuse);

    engine::RefPtr<CCBLayer> m_offer;
};
