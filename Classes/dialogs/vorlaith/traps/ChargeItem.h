#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"

/// Calls a step again and again, after half a second. To be ended with StopRepeating when the finger lifts.
void RepeatWhileHeld(engine::Node& node, const std::function<void(float)>& step);
void StopRepeating(engine::Node& node);

/// The card of a charge. At the armory it makes one at a touch, and more while that lasts; in the store it is marked to
/// be destroyed in the same way.
class ChargeItem final : public CCBNode
{
public:
    /// Lets a card mark charges in the store's window, and ask how many are left.
    struct Store
    {
        std::function<void(int chargeId, int count)> mark;
        std::function<int(int chargeId)> countLeft;
    };

    /// Null without its model.
    static ChargeItem* CreateItem();

    // What the card shows: a charge to make, one in store, or an empty place.

    void SetCharge(int chargeId);
    void SetInventoryState(int chargeId, std::shared_ptr<const Store> store);
    void SetEmpty();

private:
    void OnLoaded() override;
    void OnStarted() override;
    void OnRemoved() override { EndPress(); }
    void Show(int chargeId);
    void UpdateAmount();
    void UpdateAvailability();
    void UpdateCost();

    void OnPress(bool pressed);
    void EndPress();
    void AppendToQueue();
    void OnDelete(bool pressed);

    CCB_BUTTON(OnInfo);

    CCB_MEMBER(engine::Sprite, m_spriteEmpty);
    CCB_MEMBER(engine::Node, m_nodeCard);
    CCB_MEMBER(engine::Node, m_nodeForImage);
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::Node, m_nodeCost);
    CCB_MEMBER(engine::Node, m_nodeForCost);
    CCB_MEMBER(engine::Label, m_labelInactive);
    CCB_MEMBER(engine::Node, m_nodeDelete);

    int m_chargeId = 0;
    bool m_canMake = false; // the player has a trap for it
    std::shared_ptr<const Store> m_store;
    float m_heldTime = 0; // seconds, of the delete button
    TapArea m_card;
    TapArea m_delete;
    ConnectionContainer m_connections;
};
