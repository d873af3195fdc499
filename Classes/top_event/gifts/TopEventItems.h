#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "top_event/TopEventInfo.h"

class UpgradeUnlockTooltip;

/// How the windows of the top event present a reward. What isn't known stays empty.
struct TopEventRewardFace
{
    std::string name;
    std::string hint;    // what it is good for
    std::string picture; // none for decor

    explicit TopEventRewardFace(const Gift& reward);
};

/// Shows a reward in a node, in place of what it held: its picture, or decor as on the map. False without a picture.
bool ShowTopEventReward(engine::Node* node, const Gift& reward);
/// Whether the player has the decor that a resource stands for.
bool HasDecor(int resourceId);
/// Whether the player has the artefact, the decor or the event's bonus, or as many shards as he can hold.
bool HasTopEventReward(const Gift& reward);

/// A reward of the top event as a tile.
class TopEventDialogItemBase : public CCBNode
{
public:
    /// False when there is no picture of it, and the tile should go.
    virtual bool SetItem(const TopEventRewardInfo& reward);
    /// Shows the amount, unless it is 1.
    void UpdateAmount(int64_t amount);
    virtual void UseGoldFrame(bool) {}

    bool IsTouchInside(const engine::Touch& touch) const;
    /// Above the tile.
    void ShowTooltip(UpgradeUnlockTooltip& tooltip) const;

protected:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelAmount);

    std::string m_name;
    std::string m_hint;
};

/// One of the gifts that the event's building may bring, with marks for skills, and for what goes to the army.
class TopEventRSXSmallItem final : public TopEventDialogItemBase
{
public:
    /// Makes a tile in the look of the event. Null when the event has no such tiles.
    static TopEventRSXSmallItem* Create();

    /// Shards and the event's bonus have frames of their own.
    bool SetItem(const TopEventRewardInfo& reward) override;
    void UseGoldFrame(bool gold) override;
    /// Sets the level of the event's building that the gift takes. Until it is reached the tile is dim and tells it.
    void SetRequiredLevel(int level);
    /// Ticks off what the player has already.
    void ShowMark();

private:
    enum Frame : int
    {
        Plain,
        Gold,
        Shard,
        Bonus
    };

    void OnLoaded() override;

    CCB_MEMBER(RSX::StateNode, m_stateNodeFrame);
    CCB_MEMBER(engine::Sprite, m_spriteAbility);
    CCB_MEMBER(engine::Sprite, m_spriteGift);
    CCB_MEMBER(engine::Sprite, m_spriteCheckmark);
    CCB_MEMBER(engine::Node, m_nodeLocked);
    CCB_MEMBER(engine::Label, m_labelLevel);

    TopEventRewardInfo m_reward;
};
