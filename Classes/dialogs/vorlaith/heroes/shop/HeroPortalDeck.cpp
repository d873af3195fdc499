/*
 * Turns a reward into a stack of cards and deals them one at a time onto a single card node.
 * SetReward fills m_cards in reverse order of dealing, NextReward plays the deal, and
 * ShowRewardCard takes the last entry and hands it to that node. When the card leaves, its signal
 * calls NextReward again, until the stack is empty and the empty signal goes out. SetReward has to
 * come before the first deal, since it also connects the card's signal.
 */
#include "dialogs/vorlaith/heroes/shop/HeroPortalDeck.h"

#include "common/utils/Assert.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/heroes/HeroRules.h"

#include <algorithm>
#include <limits>

using tavern::Stone;

CCB_CLASS(HeroPortalDeck);

namespace
{
// Sets of the pile's states.
enum Deal
{
    First,
    Odd,
    Even
};

/// Higher ones are dealt later.
int64_t GetRank(int resourceId)
{
    if (resourceId == tavern::GetScrollId())
        return std::numeric_limits<int64_t>::max();
    const auto stone = Stone::Find(resourceId);
    if (!stone)
        return 0;
    // The tier outweighs the price as long as the price stays below 10000: tier 2 and a price of
    // 30 give 20030.
    const int64_t hero =
        10000 * tavern::GetTier(stone->heroId) + Units().GetHeroLevelRequiredResource(stone->heroId, 1).amount;
    if (stone->kind == Stone::ForHero)
        return hero;
    const auto first = HeroRules::GetSkillPrice(stone->skillId, 1);
    // For the same hero and a skill with heroLevel 3 this is 10 * (20030 + 3) = 200330, so a
    // skill's stones come after those of its hero.
    return 10 * (hero + (first ? first->heroLevel : 0));
}
} // namespace

void HeroPortalDeck::OnLoaded()
{
    m_pile = {m_card1.GetNode(),  m_card2.GetNode(),  m_card3.GetNode(),  m_card4.GetNode(),
              m_card5.GetNode(),  m_card6.GetNode(),  m_card7.GetNode(),  m_card8.GetNode(),
              m_card9.GetNode(),  m_card10.GetNode(), m_card11.GetNode(), m_card12.GetNode(),
              m_card13.GetNode(), m_card14.GetNode(), m_card15.GetNode(), m_card16.GetNode()};
}

void HeroPortalDeck::SetReward(const GiftReward& reward)
{
    std::vector<Gift> gifts = reward.gifts;
    std::ranges::stable_sort(gifts, std::greater<>(), [](const Gift& gift) { return GetRank(gift.id); });
    m_cards.clear();
    for (Gift& gift : gifts)
    {
        const auto found = reward.converted.find(gift.id);
        const auto conversions = found == reward.converted.end() ? std::vector<Converted>() : found->second;
        // A gift of 50 with conversions of 20 and 10 becomes one plain card of 20 and two
        // conversion cards.
        for (const Converted& conversion : conversions)
            gift.amount -= conversion.amount;
        QX_ASSERT(gift.amount >= 0, "HeroPortalDeck::ShowRewardCard(): reward.amount = %d (<0)", int(gift.amount));
        // What no conversion explains comes after them, so it lies below.
        if (gift.amount > 0)
            m_cards.push_back({gift, {}});
        for (const Converted& conversion : conversions)
            m_cards.push_back({gift, conversion});
    }
    m_cardConnection = m_activeCard->GetNextRewardConnection().Connect([this] { NextReward(); });
}

/// All cards but the one that is about to be dealt.
void HeroPortalDeck::ShowPile()
{
    // The coming card is still in m_cards here, so 3 cards show 2 sprites, and 17 or more show all
    // 16.
    for (size_t i = 0; i < m_pile.size(); ++i)
        if (m_pile[i])
            m_pile[i]->setVisible(i + 1 < m_cards.size());
}

void HeroPortalDeck::NextReward()
{
    m_dealConnection.Disconnect();
    ShowPile();
    if (m_cards.empty())
    {
        m_cardConnection.Disconnect();
        return m_emptySignal.Call();
    }
    if (!std::exchange(m_hasStarted, true))
    {
        m_stateNodeDeck->SetMulti(First);
        tavern::PlaySound("sound/Dialog/TavernDialog/DeckShow.mp3");
    }
    else
        m_stateNodeDeck->SetMulti(std::exchange(m_isOdd, !m_isOdd) ? Odd : Even);
    tavern::Play(*m_stateNodeDeck);
    m_dealConnection = m_stateNodeDeck->GetAnimationEndedConnection().Connect([this] { ShowRewardCard(); });
}

void HeroPortalDeck::ShowRewardCard()
{
    m_dealConnection.Disconnect();
    if (m_cards.empty())
        return;
    const Card card = m_cards.back();
    m_cards.pop_back();
    const bool shown = card.conversion ? m_activeCard->SetConvertedReward(card.gift, *card.conversion)
                                       : m_activeCard->SetReward(card.gift);
    // A card that was not shown would never signal that it has left, so the deck moves on by
    // itself.
    if (!shown)
        NextReward();
}

bool HeroPortalDeck::SkipCurrentAnim()
{
    if (!m_stateNodeDeck->IsPlaying())
        return false;
    // Disconnected before the jump, or an end signal from it could deal a second card.
    m_dealConnection.Disconnect();
    m_stateNodeDeck->SetState(m_stateNodeDeck->GetStateCount() - 1, true);
    ShowRewardCard();
    return true;
}

bool HeroPortalDeck::Next()
{
    if (SkipCurrentAnim())
        return true;
    // Tap has to come first: it may send the card away and so start the next deal. It returns
    // false then, and the stack or the running animation tells that there is more to come.
    if (m_hasStarted)
        return m_activeCard->Tap() || !m_cards.empty() || m_stateNodeDeck->IsPlaying();
    if (m_cards.empty())
        return false;
    NextReward();
    return true;
}
