#pragma once

#include "common/RSX/RSXLinkObject.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "dialogs/vorlaith/heroes/shop/HeroPortalDeck.h"

/// A portal opens and deals its cards; in the end it may be opened again.
class TavernOpenPortalDialog final : public CCBDialog
{
public:
    /// Opens the window in place of the one on top.
    static void Show(int portalId, const GiftReward& reward);

    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void onKeyBackPressed() override;

private:
    enum Phase // the sets of the window's states
    {
        Dealing,
        Offer,
        Closed
    };

    void SetPortal(int portalId);
    void OnLoaded() override;
    void OnStarted() override;
    CCB_BUTTON(OnOpenNext);
    CCB_BUTTON(OnOk);

    void Deal();
    bool SkipCurrentAnim();
    void ShowEnd();
    /// False when it can't be opened again.
    bool ShowOffer();
    void AwaitPortal();

    CCB_MEMBER(HeroPortalDeck, m_heroPortalDeck);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Label, m_labelScrollCost);
    CCB_MEMBER(engine::Label, m_labelOpenNextTitle);
    CCB_MEMBER(engine::Label, m_labelOpenNext);
    CCB_MEMBER(engine::Label, m_labelCloseTitle);
    CCB_MEMBER(engine::Label, m_labelButtonOk);
    CCB_MEMBER(LinearLayoutNode, m_layoutCost);
    CCB_MEMBER(RSX::MultiStateNode, m_stateNode);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBuyCost);
    CCB_MEMBER(RSX::StateNode, m_stateNodeButton);
    CCB_MEMBER(RSX::StateNodeRSXLoopedAnim, m_rsxWaitAnim);
    CCB_MEMBER(engine::ControlButton, m_button_OnOpenNext);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::ControlButton, m_button_OnOk);
    CCB_MEMBER(engine::Sprite, m_spriteBg);
    CCB_MEMBER(HeroPortalAnimBig, m_rsxLinkPortal);

    int m_portalId = 1;
    ScopedConnection m_deckConnection;
    ScopedConnection m_emptyConnection;
    ScopedConnection m_purchaseConnection;
};
