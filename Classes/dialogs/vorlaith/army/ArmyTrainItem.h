#pragma once

#include "dialogs/vorlaith/army/ArmyCard.h"
#include "dialogs/vorlaith/widgets/touch/HoldRepeat.h"

class GuiCustomElementAnchor;

/// A unit or a spell that can be trained, or the building that it waits for. Its table hands it the touches.
class ArmyTrainItem final : public ArmyCard
{
public:
    void SetInfo(int typeId, bool isSpell, const ResourceMap& cost, army_gui::CurrentArmy army);
    /// Shows a locked unit or spell, and which building unlocks it. The text is empty without a building.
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
    bool IncreaceAmount();
    void ButtonUp();

    CCB_BUTTON(OnInfo);

    GuiCustomElementAnchor* m_anchor = nullptr; // a child
    army_gui::CurrentArmy m_army;
    int m_typeId = 0;
    bool m_isSpell = false;
    bool m_locked = false;
    bool m_pressed = false;
    HoldRepeat m_hold;
};
