#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"

/// Units of one type on the card of a request for help.
class ClanHelpItem : public CCBNode
{
public:
    void SetUnitAmount(int amount);

    int GetUnitType() const { return m_unitType; }
    int GetLevel() const { return m_level; }
    int GetUnitAmount() const { return m_amount; }

protected:
    void SetUnit(int unitType, int level, int amount);

    CCB_MEMBER(engine::Node, m_nodeItem);

private:
    CCB_MEMBER(label::BLLabel, m_labelAmount);
    CCB_MEMBER(RSX::StateNode, m_stateNodeIcons);
    CCB_MEMBER(engine::Node, m_nodeForIcon);

    int m_unitType = 0;
    int m_level = 0;
    int m_amount = 0;
};

/// Soldiers that have been given already, on the card of a request for help.
class ClanHelpGifted final : public ClanHelpItem
{
public:
    /// Makes an item at the origin. Null when there is no model for it.
    static ClanHelpGifted* CreateItem();

    void SetClanHelpUnit(int unitType, int level, int amount);

private:
    CCB_MEMBER(engine::Sprite, m_spriteEmpty);
};

/// Soldiers that the player can give, one with each tap, on the card of a request for help.
class ClanHelpToGive final : public ClanHelpItem
{
public:
    /// Makes an item at the origin. Null when there is no model for it.
    static ClanHelpToGive* CreateItem();
    ClanHelpToGive();
    ~ClanHelpToGive() override;

    void SetClanHelpUnit(int unitType, int level, int amount, int armyId);
    /// Sets what a tap calls, with the type of the unit to give.
    void SetCallback(std::function<void(int)> callback) { m_callback = std::move(callback); }
    int GetArmyId() const { return m_armyId; }

    // The card hands its touches on. One finger at a time presses the item.

    bool OnItemTouchStarted(engine::Touch* touch);
    void OnItemTouchMoved(engine::Touch* touch);
    void OnItemTouchEnded(engine::Touch* touch);
    void OnItemTouchCancelled(engine::Touch* touch);

private:
    bool IsTap(const engine::Touch* touch) const;

    int m_armyId = 0;
    std::function<void(int)> m_callback;
    engine::RefPtr<engine::Touch> m_touch;
};
