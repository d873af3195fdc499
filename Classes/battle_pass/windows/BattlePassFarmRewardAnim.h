#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"

#include <optional>

/// Where an animation shows one reward.
struct BattlePassPrize
{
    engine::Node& icon;
    engine::Label& amount;
};

/// Shows a collected reward: it flies in from its station, and goes by itself.
class BattlePassFarmRewardAnimBase : public CCBNode
{
public:
    // Null without its model, like all animations below.
    static BattlePassFarmRewardAnimBase* CreateFarmAnim();

    /// What the station has promised.
    BattlePassPrize GetPrize() const { return {*m_nodeForIcon, *m_labelRewardAmount}; }
    /// Sets from where on the screen the reward flies in. Without it nothing flies.
    void SetStartScreenPosition(const engine::Vec2& position) { m_start = position; }
    /// Plays the animation, which then removes itself. Call it once, when it has a parent.
    virtual void Play();

protected:
    void FlyIn();
    void RemoveAfter(float seconds);

    CCB_MEMBER(RSX::StateNode, m_stateNode);

private:
    CCB_MEMBER(engine::Node, m_nodeItem);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelRewardAmount);
    std::optional<engine::Vec2> m_start;
};

/// Shows a reward with what has come of it: a random one, or one for which another was given.
class BattlePassFarmRewardAnimConvert : public BattlePassFarmRewardAnimBase
{
public:
    static BattlePassFarmRewardAnimConvert* CreateFarmAnim(bool isRandom);
    BattlePassPrize GetFinalPrize() const { return {*m_nodeForIconFinal, *m_labelRewardAmountFinal}; }

private:
    CCB_MEMBER(engine::Node, m_nodeForIconFinal);
    CCB_MEMBER(engine::Label, m_labelRewardAmountFinal);
};

/// Shows a random reward, what it was, and what was given in its place.
class BattlePassFarmRewardAnimRndConvert final : public BattlePassFarmRewardAnimConvert
{
public:
    static BattlePassFarmRewardAnimRndConvert* CreateFarmAnim();
    BattlePassPrize GetConvertedPrize() const { return {*m_nodeForIconMid, *m_labelRewardAmountMid}; }

private:
    CCB_MEMBER(engine::Node, m_nodeForIconMid);
    CCB_MEMBER(engine::Label, m_labelRewardAmountMid);
};

/// One of several rewards. It waits, fully shown, until its row is complete.
class BattlePassMultipleFarmAnimItem : public CCBNode
{
public:
    static BattlePassMultipleFarmAnimItem* CreateItem();

    BattlePassPrize GetFinalPrize() const { return {*m_nodeForIconFinal, *m_labelRewardAmountFinal}; }
    /// The state in which it waits.
    virtual int GetFreezeFrame() const { return 11; }
    void Play();
    void PlayHappyEnding();

private:
    CCB_MEMBER(RSX::StateNode, m_stateNode);
    CCB_MEMBER(engine::Node, m_nodeForIconFinal);
    CCB_MEMBER(engine::Label, m_labelRewardAmountFinal);
};

/// One of several rewards, with what it was given in place of.
class BattlePassMultipleFarmConvertAnimItem final : public BattlePassMultipleFarmAnimItem
{
public:
    static BattlePassMultipleFarmConvertAnimItem* CreateItem();

    BattlePassPrize GetConvertedPrize() const { return {*m_nodeForIconMid, *m_labelRewardAmountMid}; }
    int GetFreezeFrame() const override { return 39; }

private:
    CCB_MEMBER(engine::Node, m_nodeForIconMid);
    CCB_MEMBER(engine::Label, m_labelRewardAmountMid);
};

/// Several rewards, in rows that come one after another.
class BattlePassFarmRewardAnimMultiple final : public BattlePassFarmRewardAnimBase
{
public:
    static BattlePassFarmRewardAnimMultiple* CreateFarmAnim();

    BattlePassMultipleFarmAnimItem* AddItem();
    BattlePassMultipleFarmConvertAnimItem* AddConvertedItem();
    void Play() override;

private:
    void Add(BattlePassMultipleFarmAnimItem* item);
    void PlayHappyEnding(size_t first, size_t end);

    CCB_MEMBER(engine::Node, m_nodeForItems);
    std::vector<BattlePassMultipleFarmAnimItem*> m_items; // children
};
