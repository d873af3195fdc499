#pragma once

#include "common/RSX/RSXLinkObject.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/heroes/TavernParts.h"
#include "game_logic/heroes/HeroInfo.h"

/// A window that sells the same thing again and again. What was bought flies to where it counts; then the answer is
/// awaited, and the next one can be bought.
class TavernPurchase : public CCBDialog
{
protected:
    /// Shows what the next purchase costs. Called whenever one can be made.
    virtual void ShowPrice() = 0;

    bool IsBusy() const { return m_isWaiting || m_isPlaying; }
    void Await();
    void OnAnswered();
    void PlayPurchase();
    /// Closes the window as soon as nothing plays any more.
    void CloseSoon();

    // An offer of the tavern's shop

    /// Shows an offer, and whatever happens to it. False, after a report, when it can't be bought.
    bool FollowSlot(size_t index);
    void BuySlot();
    const HeroShopSlot& GetSlot() const { return m_slot; }
    void ShowSlotPrice();

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelWaitForResponce);
    CCB_MEMBER(engine::Label, m_labelButtonOpen);
    CCB_MEMBER(engine::Label, m_labelButtonValue);
    CCB_MEMBER(LinearLayoutNode, m_layoutButtonText);
    CCB_MEMBER(RSX::MultiStateNode, m_stateNodeAnim);
    CCB_MEMBER(RSX::StateNodeRSXLoopedAnim, m_rsxWaitAnim);
    CCB_MEMBER(engine::Sprite, m_spriteBlackBack);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);
    CCB_MEMBER(engine::ControlButton, m_button_OnBuy);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);

private:
    enum Set
    {
        Flight,
        Waiting,
        Ready
    };

    void BeforeLoaded() override;
    void Settle();
    void OnShopChanged();

    size_t m_index = 0;
    HeroShopSlot m_slot;
    bool m_isWaiting = false;
    bool m_isPlaying = false;
    bool m_closes = false;
    ScopedConnection m_shopConnection;
    ScopedConnection m_endConnection;
};
