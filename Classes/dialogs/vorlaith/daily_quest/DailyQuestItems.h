#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/economy/Gift.h"

/// One of the rewards of the day.
class DailyQuestPrize final : public CCBNode
{
public:
    static DailyQuestPrize* Create();

    void SetGift(const Gift& gift);
    /// Shows the step that each day adds to the round, in place of a gift.
    void SetDay();
    /// Flies to a place on the screen, and is gone there.
    void FlyTo(const engine::Vec2& place, float delay);
    /// Names the reward; may be empty.
    std::string GetHint() const;
    bool IsTouched(const engine::Touch* touch) const;

private:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelAmount);

    Gift m_gift;
};

/// What a certain day of the round brings on top.
class DailyQuestMilestone final : public CCBNode
{
public:
    static DailyQuestMilestone* Create();

    void SetGift(const Gift& gift, int day);
    void SetReceived(bool received);
    int GetDay() const { return m_day; }
    std::string GetHint() const;
    bool IsTouched(const engine::Touch* touch) const;
    /// Shows which of these gifts a random reward has turned out to be. Does nothing for other rewards.
    void Reveal(const std::vector<Gift>& gifts);

private:
    CCB_MEMBER(engine::Sprite, m_spriteLight);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::Sprite, m_spriteCheck);
    CCB_MEMBER(engine::Label, m_labelDay);

    Gift m_gift;
    int m_day = 0;
};
