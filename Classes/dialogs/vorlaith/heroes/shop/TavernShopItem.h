#pragma once

#include "dialogs/vorlaith/heroes/TavernParts.h"

/// A portal of the tavern's shop, or a pack of scrolls that the store sells in its place.
class TavernShopItem final : public CCBNode
{
public:
    static TavernShopItem* create() { return tavern::Create<TavernShopItem>(); }

    /// Shows the first portal of a slot that the player is allowed. Slots count from 1.
    void SetSlot(int slot);
    void update(float elapsed) override;

private:
    CCB_BUTTON(OnOpen);
    void LookForPrices();
    void UpdateSlot();
    void FindSlot();
    /// False when the store doesn't sell it.
    bool ShowPrice(int portalId);
    void ShowScrolls(int amount, bool animated);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelScrollsCount);
    CCB_MEMBER(engine::Label, m_labelScrolls);
    CCB_MEMBER(RSX::StateNode, m_stateScroll);
    CCB_MEMBER(RSX::StateNode, m_stateSale);
    CCB_MEMBER(engine::ControlButton, m_button_OnOpen);
    CCB_MEMBER(RSX::StateNode, m_stateButton);
    CCB_MEMBER(engine::Label, m_labelBilling);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(HeroPortalAnimSmall, m_rsxLinkPortal);
    CCB_MEMBER(RSX::StateNode, m_statePortalItem);

    int m_slot = 0;
    int m_portalId = -1;
    int64_t m_changeStart = 0; // ms
    bool m_isScrollPack = false;
    ScopedConnection m_shopConnection;
};
