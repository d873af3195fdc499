#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/army/ArmyParts.h"
#include "dialogs/vorlaith/widgets/HoldRepeat.h"

class GuiCustomElementAnchor;

/// A unit or a spell that can be trained, or the building that it waits for. Its table hands it the touches.
class ArmyTrainItem final : public CCBNode
{
public:
    /// Null without its model.
    static ArmyTrainItem* CreateItem();

    void SetInfo(int typeId, bool isSpell, army_gui::CurrentArmy army);
    /// Without a building there is no text.
    void SetLockedInfo(int typeId, bool isSpell, int buildingType, int buildingLevel);
    void SetEmpty();

    /// Queues one, and more while the finger stays. False when none was queued.
    bool OnTouchBegan(const engine::Touch* touch);
    /// False, and the press is over, once the finger has left.
    bool OnTouchMoved(const engine::Touch* touch);
    void OnTouchEnded() { ButtonUp(); }
    bool IsTouchable() const { return isVisible() && !m_locked; }

private:
    void OnStarted() override;

    void Reset(int typeId, bool isSpell, bool locked);
    void CreateImage();
    void ShowCost(const ResourceMap& cost);
    bool IncreaceAmount();
    void ButtonUp();

    CCB_BUTTON(OnInfo);
    CCB_MEMBER(engine::ControlButton, m_button_OnInfo);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeCostHolder);
    CCB_MEMBER(engine::Node, m_nodeParent);
    CCB_MEMBER(engine::NineSlice, m_spriteCostShade);
    CCB_MEMBER(engine::Sprite, m_spriteLongLight);
    CCB_MEMBER(engine::Sprite, m_spriteLongShadow);
    CCB_MEMBER(engine::Sprite, m_spriteLocked);
    CCB_MEMBER(label::BLLabel, m_labelLocked);
    CCB_MEMBER(label::BLLabel, m_labelLavel);

    GuiCustomElementAnchor* m_anchor = nullptr; // a child
    army_gui::CurrentArmy m_army;
    int m_typeId = 0;
    bool m_isSpell = false;
    bool m_locked = false;
    bool m_pressed = false;
    army_gui::CostColumn m_cost;
    ScopedConnection m_resourceConnection;
    HoldRepeat m_hold;
};
