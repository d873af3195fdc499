#pragma once

#include "dialogs/vorlaith/heroes/shop/HeroPortalRewardCard.h"

/// What a portal gives, dealt as cards: the most common first, scrolls last.
class HeroPortalDeck final : public CCBNode
{
public:
    static HeroPortalDeck* create() { return tavern::Create<HeroPortalDeck>(); }

    void SetReward(const GiftReward& reward);
    bool HasStarted() const { return m_hasStarted; }
    /// Deals the next card, or tells that there is none.
    void NextReward();
    /// What a tap does; false when there is nothing left to do.
    bool Next();
    /// Puts the card that is being dealt at its place. False when none is.
    bool SkipCurrentAnim();
    Connectable<>& GetEmptyDeckConnection() { return m_emptySignal; }

private:
    /// One card: a gift, or what was of no use and became a part of it.
    struct Card
    {
        Gift gift;
        std::optional<Converted> conversion;
    };

    void OnLoaded() override;
    void ShowPile();
    void ShowRewardCard();

    CCB_MEMBER(RSX::MultiStateNode, m_stateNodeDeck);
    CCB_MEMBER(HeroPortalRewardCard, m_activeCard);
    CCB_MEMBER(engine::Sprite, m_card1);
    CCB_MEMBER(engine::Sprite, m_card2);
    CCB_MEMBER(engine::Sprite, m_card3);
    CCB_MEMBER(engine::Sprite, m_card4);
    CCB_MEMBER(engine::Sprite, m_card5);
    CCB_MEMBER(engine::Sprite, m_card6);
    CCB_MEMBER(engine::Sprite, m_card7);
    CCB_MEMBER(engine::Sprite, m_card8);
    CCB_MEMBER(engine::Sprite, m_card9);
    CCB_MEMBER(engine::Sprite, m_card10);
    CCB_MEMBER(engine::Sprite, m_card11);
    CCB_MEMBER(engine::Sprite, m_card12);
    CCB_MEMBER(engine::Sprite, m_card13);
    CCB_MEMBER(engine::Sprite, m_card14);
    CCB_MEMBER(engine::Sprite, m_card15);
    CCB_MEMBER(engine::Sprite, m_card16);

    std::vector<engine::Sprite*> m_pile; // the top one first
    std::vector<Card> m_cards;           // the next one last
    bool m_hasStarted = false;
    bool m_isOdd = true; // deals after the first take turns
    ScopedConnection m_dealConnection;
    ScopedConnection m_cardConnection;
    SafeSignal<> m_emptySignal;
};
