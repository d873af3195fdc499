#pragma once

#include "common/RSX/RSXStateNode.h"
#include "dialogs/vorlaith/army/ArmyParts.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/widgets/touch/HoldRepeat.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

struct ArmyItemInfo;

/// A type of unit or spell in an army, or among what it misses. It follows the army by itself; a finger on it removes
/// one, and more as it stays.
class ArmyQueueItem final : public CCBNode
{
public:
    static ArmyQueueItem* create();

    // Each of these sets what the item shows, and ends a press of it.
    void SetInfo(int typeId, bool isSpell, army_gui::CurrentArmy army)
    {
        Fill(InArmy, typeId, isSpell, std::move(army));
    }
    void SetReplenishInfo(int typeId, bool isSpell, army_gui::CurrentArmy army)
    {
        Fill(Missing, typeId, isSpell, std::move(army));
    }
    void SetEmpty(bool replenish);

    /// Without its minus sign it takes no touches.
    void SetMinusVisible(bool visible);

private:
    enum State
    {
        InArmy,
        Missing,
        EmptyInArmy,
        EmptyMissing
    };

    void OnLoaded() override;
    void OnRemoved() override { Release(); }

    void Fill(State state, int typeId, bool isSpell, army_gui::CurrentArmy army);
    void SetState(State state);
    void ShowProgress(bool show);
    const ArmyItemInfo& Counts() const;
    void UpdateAmount();
    void UpdateReplenishAmount();
    void UpdateProgressBar();

    bool OnTouchDown(engine::Touch* touch);
    bool Minus();
    void UpdateMinus();
    void Release();

    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeProgress);
    CCB_MEMBER(engine::Sprite, m_spriteMinus);
    CCB_MEMBER(engine::Sprite, m_spriteProgress);
    CCB_MEMBER(engine::Sprite, m_spriteEmpty);
    CCB_MEMBER(engine::Sprite, m_spriteEmptyReplenish);
    CCB_MEMBER(label::BLLabel, m_labelProgress);
    CCB_MEMBER(label::BLLabel, m_labelAmount);
    CCB_MEMBER(RSX::StateNode, m_stateNode);
    CCB_MEMBER(LabelTooltip, m_tooltip);

    State m_state = EmptyInArmy;
    bool m_isSpell = false;
    int m_typeId = 1;
    army_gui::CurrentArmy m_army;
    bool m_minusTried = false;   // since the last release
    int m_raised = 0;            // by how much it stands in front while the finger holds it
    engine::Rect m_progressRect; // of a full bar
    ScopedConnection m_armyConnection;
    HoldRepeat m_hold;
    NodeTouches m_touches;
};
