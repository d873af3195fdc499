#pragma once

#include "battle_pass/windows/BattlePassRewardItem.h"
#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"

namespace Lib::BattlePass
{
struct Reward;
}

/// Cuts a bar's filling off at its right end, or closes it.
void ShowBarEnd(Scale9SpriteSmallSizeFix& bar, bool closed);
/// The width of a bar whose middle part has none.
float SmallestWidth(const engine::NineSlice& bar);

/// A station of the reward track: its two rewards, and the piece of the bar that runs through it. Places on the track
/// are those of the station's parent.
class BattlePassRewardStation final : public CCBNode
{
public:
    /// The last one of a track has a look of its own. Null without its model.
    static BattlePassRewardStation* CreateStation(const Lib::BattlePass::Reward& reward, bool isLast);

    int GetScore() const { return m_score; }
    /// Makes its rewards, which takes a moment. False when they are there.
    bool ShowRewards();
    // Null before ShowRewards, and when the station has no such reward.
    BattlePassRewardItem* GetGold() const { return m_gold; }
    BattlePassRewardItem* GetBlue() const { return m_blue; }

    /// Shows which rewards can be collected, by the player's points and pass.
    void UpdateRewardState();
    /// Plays how the rewards open, after a delay: when the bar gets there.
    void AnimateUnlock(float delay);

    // The piece of the bar
    float GetMinProgressPos() const { return PlaceOf(*m_nodeFiller); }
    float GetMaxProgressPos() const { return PlaceOf(*m_nodeMaxPos); }
    void SetProgressShift(float position);
    void SetProgressFull();
    const Scale9SpriteSmallSizeFix& GetFiller() const { return *m_spriteFiller; }

private:
    float PlaceOf(const engine::Node& mark) const;
    float FullWidth() const { return m_nodeMaxPos->positionX() - m_nodeFiller->positionX(); }
    void UpdateState(BattlePassRewardItem* item);

    CCB_MEMBER(engine::Node, m_nodeForBlue);
    CCB_MEMBER(engine::Node, m_nodeForGold);
    CCB_MEMBER(engine::Node, m_nodeMaxPos);
    CCB_MEMBER(engine::Node, m_nodeFiller);
    CCB_MEMBER(Scale9SpriteSmallSizeFix, m_spriteFiller);

    const battle_pass::Pictures m_pictures;
    int m_score = 0;
    int m_freeLot = 0;
    int m_goldLot = 0;
    bool m_hasRewards = false;
    BattlePassRewardItem* m_gold = nullptr; // both are children
    BattlePassRewardItem* m_blue = nullptr;
};
