#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/economy/Gift.h"

/// One way to pay for a level.
struct UpgradeSelectableItemInfo
{
    ResourceMap cost; // of one building, with boosts
    int amount = 0;   // how many of its kind could be upgraded at once
};

/// The button that chooses a way to pay: the building as it will be, and the resource.
class UpgradeSelectableItemResource final : public CCBNode
{
public:
    void SetInfo(const UpgradeSelectableItemInfo& info, std::function<void()> choose);
    void SetBuilding(int typeId, int level);

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::ControlButton, m_button);
    CCB_MEMBER(engine::Node, m_nodeForBuilding);
    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::Node, m_nodeResource);

    std::function<void()> m_choose = [] {};
};

/// The buttons of one way to pay: for the building, and for many of its kind when the player can afford that.
class UpgradeSelectableItem final : public CCBNode
{
public:
    /// The function gets the number of buildings.
    void SetInfo(const UpgradeSelectableItemInfo& info, std::function<void(int)> upgrade);

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnUpgrade);
    CCB_BUTTON(OnMassUpgrade);
    CCB_MEMBER(engine::Node, m_nodeUpgrade);
    CCB_MEMBER(engine::ControlButton, m_buttonUpgrade);
    CCB_MEMBER(engine::Label, m_labelUpgradeItemsAmount);
    CCB_MEMBER(engine::Node, m_nodeUpgradeCost);
    CCB_MEMBER(engine::Node, m_nodeSicretMassUpgrade);
    CCB_MEMBER(engine::Label, m_labelMassUpgradeItemsAmount);
    CCB_MEMBER(engine::ControlButton, m_buttonMassUpgrade);
    CCB_MEMBER(engine::Node, m_nodeMassUpgradeCost);

    std::function<void(int)> m_upgrade = [](int) {};
    int m_amount = 0;
};

/// The lower part of the upgrade window for a level that can be paid in several ways.
class UpgradeSelectableBlock final : public CCBLayer
{
public:
    /// Fills the block, once. `level` is the present one, `constructionPercent` the part of the full price that boosts
    /// leave. False when there is nothing to choose from.
    bool InitWithBuilding(int typeId, int level, int serverId, const std::string& timeText, int constructionPercent);

private:
    bool AddChoice(const UpgradeSelectableItemInfo& info, int typeId, int nextLevel);
    float GetChoiceOffset(int index) const;
    void Select(int index);
    void Upgrade(int index, int count);

    CCB_MEMBER(engine::Node, m_nodeCount);
    CCB_MEMBER(engine::Label, m_labelUpgradeTime);
    CCB_MEMBER(engine::Node, m_nodeSelected);
    CCB_MEMBER(engine::Sprite, m_spriteSelected);

    std::vector<UpgradeSelectableItem*> m_items; // children; by the index of their cost
    int m_choiceCount = 0;
    int m_buildingId = -1;
    int m_constructionPercent = 100;
    int m_selected = 0;
    bool m_upgradeStarted = false;
};
