#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/economy/Gift.h"

/// One of the rewards of the day.
class DailyQuestPrize final : public CCBNode
{
public:
    static DailyQuestPrize* Create();

    void SetGift(const Gift& gift);
    /// The step of the round that each day brings.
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
    /// Turns out to be one of these, if it was left to luck.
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
