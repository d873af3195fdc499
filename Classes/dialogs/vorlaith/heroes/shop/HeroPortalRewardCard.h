#pragma once

#include "common/RSX/RSXLinkObject.h"
#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"
#include "dialogs/vorlaith/heroes/TavernParts.h"
#include "game_logic/economy/Gift.h"

/// The card that a portal has dealt. It comes face down; a tap turns it up, and another one sends it away.
class HeroPortalRewardCard final : public CCBNode
{
public:
    static HeroPortalRewardCard* create() { return tavern::Create<HeroPortalRewardCard>(); }
    ~HeroPortalRewardCard() override;

    // False, after a report, when there is nothing to show. The player has the gift already.

    bool SetReward(const Gift& gift);
    /// Shows stones that were of no use and became scrolls.
    bool SetConvertedReward(const Gift& gift, const Converted& conversion);

    /// Turns the card over, or sends it on its way; false when it has gone.
    bool Tap();
    Connectable<>& GetNextRewardConnection() { return m_nextReward; }

private:
    enum Stage // the sets of the card's states
    {
        Away,
        Coming,
        FaceDown,
        Turning,
        Reward,
        RewardLeaving,
        Conversion,
        ConversionLeaving
    };

    bool ShowStones(const Gift& gift, int resourceId, int64_t amount);
    void Enter(Stage stage);
    void Leave();
    void CountUp(int64_t gained);
    void ShowCount(int64_t have, int64_t total);
    void StopLoop();

    CCB_MEMBER(RSX::MultiStateNode, m_multiStateNode);
    CCB_MEMBER(RSX::StateNode, m_stateNodeResIcon);
    CCB_MEMBER(RSX::StateNode, m_stateNodeProgressResIcon);
    CCB_MEMBER(RSX::StateNode, m_stateNodeResIconFly1);
    CCB_MEMBER(RSX::StateNode, m_stateNodeResIconFly2);
    CCB_MEMBER(RSX::StateNode, m_stateNodeResIconFly3);
    CCB_MEMBER(RSX::StateNode, m_stateNodeHeroIcon);
    CCB_MEMBER(RSX::StateNode, m_stateNodeProgress);
    CCB_MEMBER(RSX::StateNode, m_stateNodeLevel);
    CCB_MEMBER(engine::Label, m_labelResourceAmount);
    CCB_MEMBER(engine::Label, m_labelRewardTitle);
    CCB_MEMBER(engine::Label, m_labelRewardDesc);
    CCB_MEMBER(engine::Label, m_labelHeroName);
    CCB_MEMBER(engine::Label, m_labelToLevel);
    CCB_MEMBER(engine::Label, m_labelResProgress);
    CCB_MEMBER(engine::Label, m_labelScrollAmount);
    CCB_MEMBER(engine::Node, m_nodeFroHeroIcon);
    CCB_MEMBER(Scale9SpriteSmallSizeFix, m_sprite9Progress);

    int m_resourceId = 0;
    tavern::Stone m_stone;
    bool m_isConverted = false;
    bool m_hasReached = false; // enough for the next level
    int m_loopSound = -1;
    ScopedConnection m_stageConnection;
    ScopedConnection m_countConnection;
    ScopedConnection m_levelConnection;
    SafeSignal<> m_nextReward;
};
