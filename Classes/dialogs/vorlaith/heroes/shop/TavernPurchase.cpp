/*
 * Holds what windows for buying share: the button's animation, the wait for an answer and the
 * following of a shop slot. BuySlot sets m_isWaiting and plays the flight, and the answer may come
 * before or after the flight ends. Settle runs only when both are over, and then either closes the
 * window or shows the new price.
 */
#include "dialogs/vorlaith/heroes/shop/TavernPurchase.h"

#include "common/utils/Assert.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "utils/Localization.h"

void TavernPurchase::BeforeLoaded()
{
    CCBDialog::BeforeLoaded();
    m_labelWaitForResponce->setString(tr("T_WAIT_FOR_PURCHASE"));
    m_labelButtonOpen->setString(tr("T_GET_FOR"));
}

void TavernPurchase::Await()
{
    m_isWaiting = true;
    m_stateNodeAnim->SetMulti(Waiting);
    tavern::Play(*m_stateNodeAnim, true);
}

void TavernPurchase::OnAnswered()
{
    m_isWaiting = false;
    // During the flight only the flag changes; the end of the flight then calls Settle.
    if (!m_isPlaying)
        Settle();
}

void TavernPurchase::PlayPurchase()
{
    m_isPlaying = true;
    m_stateNodeAnim->SetMulti(Flight);
    tavern::Play(*m_stateNodeAnim);
    m_endConnection = m_stateNodeAnim->GetAnimationEndedConnection().Connect([this] {
        m_endConnection.Disconnect();
        m_isPlaying = false;
        // The flight is over but no answer has come, so the waiting animation loops until
        // OnAnswered.
        if (m_isWaiting)
            Await();
        else
            Settle();
    });
}

void TavernPurchase::Settle()
{
    // Decided here, so that a flight which is still playing is seen to its end before the window
    // closes.
    if (m_closes)
        return Close();
    ShowPrice();
    m_stateNodeAnim->SetMulti(Ready);
    tavern::Play(*m_stateNodeAnim);
}

void TavernPurchase::CloseSoon()
{
    m_closes = true;
    OnAnswered();
}

bool TavernPurchase::FollowSlot(size_t index)
{
    const auto& slots = Heroes().GetShopSlots();
    // The index is checked first, as the second check already reads the slot.
    if (!QX_ASSERT(index < slots.size(), "Wrong slot index (%d)", int(index)) ||
        !QX_ASSERT(!slots[index].isSoldOut, "Slot at index (%d) was sold", int(index)))
        return false;
    const Lib::HeroShopItem* item = HeroPortalTable().GetShopItem(slots[index].libId);
    if (!QX_ASSERT(item && item->GetReward().HasCost(), "Wrong slot (%d)", slots[index].libId))
        return false;

    m_index = index;
    m_slot = slots[index];
    ShowPrice();
    m_shopConnection = Heroes().GetHeroShopChangedConnection().Connect([this] { OnShopChanged(); });
    // The window may open on a slot whose purchase is still running, and then starts by waiting.
    if (m_slot.isPurchasePending)
        Await();
    return true;
}

void TavernPurchase::OnShopChanged()
{
    const auto& slots = Heroes().GetShopSlots();
    // The slot is sold, gone or holds another offer, so there is nothing left to buy here.
    if (m_index >= slots.size() || slots[m_index].isSoldOut || slots[m_index].libId != m_slot.libId)
        return CloseSoon();
    m_slot = slots[m_index];
    // Changes that come while the purchase is pending are no answer yet.
    if (!m_slot.isPurchasePending)
        OnAnswered();
}

void TavernPurchase::BuySlot()
{
    if (IsBusy())
        return;
    tavern::PlaySound("sound/perks_collect.mp3");
    if (!Heroes().CheckAndBuyHeroSlot(m_index, m_slot.libId))
        return;
    // Set before the flight, whose end handler reads it.
    m_isWaiting = true;
    PlayPurchase();
}

void TavernPurchase::ShowSlotPrice()
{
    // boughtAmount comes from the slot as last copied, so the price follows each purchase.
    if (const Lib::HeroShopItem* item = HeroPortalTable().GetShopItem(m_slot.libId))
        m_labelButtonValue->setString(std::to_string(item->GetCost(m_slot.boughtAmount).amount));
    m_layoutButtonText->UpdateLayout();
}
