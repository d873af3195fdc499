/*
 * Shows one slot of the hero shop as a tile and plays the change when its offer is sold or
 * replaced. UpdateSlot compares the slot shown so far with the manager's present one and either
 * redraws the tile through ShowSlot or hands a list of steps to Animate. The update method then
 * runs these steps by the clock, and a step without states redraws the tile in the middle of the
 * change. Changes of resources and heroes refresh only the stone count. While a purchase window is
 * open, the tile doesn't listen to the shop.
 */
#include "dialogs/vorlaith/heroes/shop/TavernDialogShopItem.h"

#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/Time.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/heroes/shop/TavernShopScrollInfo.h"
#include "dialogs/vorlaith/heroes/shop/TavernShopSlotInfo.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "utils/Localization.h"

#include <algorithm>

using std::to_string;

CCB_CLASS(TavernDialogShopItem);

namespace
{
// States of the tile. Between them it changes.
enum State
{
    // These are positions on one timeline of the tile, and a step plays the states from one of
    // them to another. A change of the layout's timeline has to be followed here.
    Stones = 0,
    StonesPriceless = 6,
    SoldBegins = 7,
    Sold = 19,
    SoldEmptied = 26,
    Shuttered = 31,
    ShutterWaited = 34,
    StonesComing = 35,
    StonesThere = 46,
    ScrollsComing = 47,
    Scrolls = 64,
    ScrollsGone = 70
};

const Lib::HeroShopItem* FindOffer(const HeroShopSlot& slot)
{
    const Lib::HeroShopItem* item = HeroPortalTable().GetShopItem(slot.libId);
    // An offer without a cost counts as none, and ShowSlot hides the tile for it.
    return item && item->GetReward().HasCost() ? item : nullptr;
}

bool SellsScrolls(const Lib::HeroShopItem& item)
{
    return item.GetReward().resourceId == tavern::GetScrollId();
}
} // namespace

void TavernDialogShopItem::OnLoaded()
{
    m_stateFrame->setCascadeOpacity(true);
    m_nodeForImage->setCascadeOpacity(true);
}

void TavernDialogShopItem::SetIndex(size_t index)
{
    m_index = index;
    setVisible(false); // until there is an offer
    UpdateSlot();
    Follow();
    m_resourceConnection = Resources().GetResourceChangedConnection().Connect([this](int) { UpdateStones(); });
    m_heroConnection = m_heroes.GetHeroInfoChangedConnection().Connect([this](int) { UpdateStones(); });
}

void TavernDialogShopItem::Follow()
{
    // Assigning the connection anew is how the tile starts to listen again after OnBuy has cut it.
    m_shopConnection = Heroes().GetHeroShopChangedConnection().Connect([this] { UpdateSlot(); });
}

void TavernDialogShopItem::UpdateSlot()
{
    const auto& slots = Heroes().GetShopSlots();
    if (m_index >= slots.size())
        return;
    // The old slot is kept for the comparison below, while m_slot already holds the new one for
    // ShowSlot and GetSwap.
    const HeroShopSlot before = std::exchange(m_slot, slots[m_index]);
    if (before.libId != 0 && m_slot.isSoldOut && !before.isSoldOut)
    {
        m_labelSold->setString(tr("T_HERO_SHOP_SOLD"));
        // The flag is used up here, so the sound comes once and only after a purchase window has
        // been closed.
        if (std::exchange(m_soundsWhenSold, false))
            SoundHelper::GetDension()->PlaySoundForce("sound/Dialog/TavernDialog/soldout.mp3");
        return Animate({{Stones, StonesPriceless}, {SoldBegins, Sold}});
    }
    if (before.libId == 0 || before.libId == m_slot.libId)
    {
        // The offer is the same or the first one, so nothing has to be played. Steps that are
        // still running are dropped, or they would go on changing the state that ShowSlot sets.
        m_steps.clear();
        return ShowSlot();
    }
    Animate(GetSwap(before));
}

/// The steps from the offer before, which goes behind a shutter, to the present one.
std::vector<TavernDialogShopItem::Step> TavernDialogShopItem::GetSwap(const HeroShopSlot& before)
{
    // m_isScroll still describes the old offer, because ShowSlot has not run yet. The empty step
    // stands after Shuttered, so the contents change while the tile is in that state.
    std::vector<Step> steps{before.isSoldOut ? Step{Sold, SoldEmptied}
                            : m_isScroll     ? Step{Scrolls, ScrollsGone}
                                             : Step{Stones, StonesPriceless},
                            {SoldEmptied, Shuttered},
                            {},
                            {Shuttered, ShutterWaited}};
    const Lib::HeroShopItem* item = FindOffer(m_slot);
    if (m_slot.isSoldOut)
        steps.insert(steps.end(), {{Stones, StonesPriceless}, {SoldBegins, Sold}});
    else if (item && SellsScrolls(*item))
        steps.push_back({ScrollsComing, Scrolls});
    else
        steps.push_back({StonesComing, StonesThere});
    return steps;
}

void TavernDialogShopItem::Animate(std::vector<Step> steps)
{
    m_steps = std::move(steps);
    // One start time serves the whole list; update moves it on from step to step.
    m_stepStart = utils::time::TimeMilliseconds();
    scheduleUpdate();
    // Shows the first state now and not only at the next frame.
    update(0);
}

void TavernDialogShopItem::update(float)
{
    const int64_t now = utils::time::TimeMilliseconds();
    // Passes as many steps as the time allows. For {0, 6} and {7, 19}, which last 200 and 400 ms,
    // a call after 300 ms drops the first and shows 7 + 100 * 12 / 400 = 10.
    while (!m_steps.empty())
    {
        const Step step = m_steps.front();
        if (step.Swaps())
        {
            m_steps.erase(m_steps.begin());
            // ShowSlot also sets a resting state, but a later step replaces it before this call
            // returns.
            ShowSlot();
            continue;
        }
        const int64_t duration = step.GetDuration();
        // The clamp keeps the state within the step, even if the clock is set back. The duration
        // isn't zero, since steps with equal ends were taken out above.
        const int64_t elapsed = std::clamp<int64_t>(now - m_stepStart, 0, duration);
        // A step that is already over is skipped without being shown, except the last, whose final
        // state has to stay.
        if (elapsed < duration || m_steps.size() == 1)
            m_stateNodeItem->SetState(step.from + int(elapsed * (step.to - step.from) / duration));
        if (elapsed < duration)
            return;
        // Moves on by the step's length and not to the present time, so a late frame doesn't
        // stretch the animation.
        m_stepStart += duration;
        m_steps.erase(m_steps.begin());
    }
    unscheduleUpdate();
}

void TavernDialogShopItem::ShowSlot()
{
    const Lib::HeroShopItem* item = FindOffer(m_slot);
    // With -1, UpdateStones leaves the hidden tile's label alone.
    m_resourceId = item ? item->GetReward().resourceId : -1;
    setVisible(item != nullptr);
    if (!item)
        return;
    m_isScroll = SellsScrolls(*item);
    if (m_isScroll)
    {
        m_stateNodeItem->SetState(m_slot.isSoldOut ? Sold : Scrolls);
        m_stateFrame->SetState(2);
        m_stateCrystal->setVisible(false);
        m_nodeForImage->removeAllChildren();
        utils::image::StretchImageIntoNode(m_nodeForImage.GetNode(), "scroll_pack_1"); // for the sold out one
        m_labelScroll->setString("x" + to_string(item->GetReward().amount));
    }
    else
    {
        m_stateNodeItem->SetState(m_slot.isSoldOut ? Sold : Stones);
        ShowStone();
    }
    if (m_slot.isSoldOut)
        m_labelSold->setString(tr("T_HERO_SHOP_SOLD"));
    UpdateStones();
    // The cost depends on how many were bought before, so it is worked out from the slot each
    // time.
    m_labelCost->setString(to_string(item->GetCost(m_slot.boughtAmount).amount));
    m_costLayout->UpdateLayout();
}

void TavernDialogShopItem::ShowStone()
{
    const auto stone = tavern::Stone::Find(m_resourceId);
    // Cleared before the check, so that an unknown resource doesn't keep the picture of the last
    // offer.
    m_nodeForImage->removeAllChildren();
    if (!QX_ASSERT(stone, "no hero and no skill for tavern slot %d resource %d", m_slot.libId, m_resourceId))
        return;
    m_stateCrystal->setVisible(true);
    m_stateCrystal->SetState(stone->kind);
    m_stateFrame->SetState(std::max(tavern::GetTier(stone->heroId) - 1, 0));
    tavern::ShowHero(m_nodeForImage.GetNode(), stone->heroId);
}

void TavernDialogShopItem::UpdateStones()
{
    if (m_resourceId < 0)
        return;
    if (m_isScroll)
        m_labelResource->setString(to_string(tavern::Held(m_resourceId)));
    else if (const auto stone = tavern::Stone::Find(m_resourceId))
        m_labelResource->setString(to_string(tavern::Held(m_resourceId) - stone->reached) + "/" +
                                   to_string(stone->needed - stone->reached));
}

void TavernDialogShopItem::OnBuy()
{
    // No window opens while a purchase is pending or the tile is still changing.
    if (m_slot.isPurchasePending || m_slot.isSoldOut || m_slot.libId < 1 || !m_steps.empty())
        return;
    CCBLayer* window = m_isScroll ? static_cast<CCBLayer*>(TavernShopScrollInfo::ShowForSlot(m_index))
                                  : TavernShopSlotInfo::Show(m_index);
    utils::sound::PlayClickSound();
    if (!window)
        return;
    // The tile stands still behind the window. On closing, UpdateSlot compares with the slot from
    // before it opened, so a sale made there is played then.
    m_shopConnection.Disconnect();
    m_closeConnection = window->GetCloseSignal().Connect([this] {
        m_closeConnection.Disconnect();
        // Has to be set before UpdateSlot, which reads it.
        m_soundsWhenSold = true;
        UpdateSlot();
        Follow();
    });
}
