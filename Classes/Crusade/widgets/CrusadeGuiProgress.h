#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"

/// A resource of the crusade and its amount, at the left or the right edge of a screen.
class CrusadeGuiProgressBase : public CCBNode
{
public:
    // Null without the layout. They show nothing yet.
    static CrusadeGuiProgressBase* CreateLeft();
    static CrusadeGuiProgressBase* CreateRight();

    void SetResourceId(int id);
    int GetResourceId() const { return m_resourceId; }
    void SetAmount(int64_t amount);
    int64_t GetAmount() const { return m_amount; }
    /// Shows what the player has.
    void UpdateAmount();

    bool IsLeft() const { return m_isLeft; }
    virtual bool IsTouchInside(const engine::Touch* touch) const;
    /// The point, in the world, to which the bubble that explains the bar points.
    engine::Vec2 GetPopupPos() const;

protected:
    int64_t GetPlayersAmount() const;
    void KeepAmount(int64_t amount) { m_amount = amount; }

    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::Node, m_nodeSize);

private:
    int m_resourceId = -1;
    int64_t m_amount = 0;
    bool m_isLeft = true;
};

/// A bar on the crusade's map: a plain counter, or the energy with its cap, the time to the next day and the way to the
/// shop. What a battle or an island does to the energy is shown a moment later, when the player looks.
class CrusadeGuiProgress final : public CrusadeGuiProgressBase
{
public:
    enum class Type
    {
        Resource,
        Energy
    };

    /// Null without the layout.
    static CrusadeGuiProgress* CreateProgress();
    void SetResource(int id, Type type);
    /// The button isn't part of it.
    bool IsTouchInside(const engine::Touch* touch) const override;

private:
    CCB_BUTTON(OnPlus);

    void UpdateResource(int changedId);
    void UpdateEnergyRes(int64_t amount, int64_t cap);
    void ShowEnergy(double amount, double cap);
    void UpdateTime();
    void AnimateProgress(int change);
    void IncreaseCapAnim();
    void IncreaseAmountAnim();

    CCB_MEMBER(label::BLLabel, m_labelTime);
    CCB_MEMBER(engine::Sprite, m_spriteProgressEdge);
    CCB_MEMBER(engine::Node, m_nodeProgressFill);
    CCB_MEMBER(engine::NineSlice, m_spriteProgressFill);
    CCB_MEMBER(engine::Node, m_nodeParent);
    CCB_MEMBER(engine::Label, m_labelChange);
    CCB_MEMBER(RSX::StateNode, m_stateChange);
    CCB_MEMBER(engine::ControlButton, m_button_OnPlus);
    CCB_MEMBER(engine::Sprite, m_spriteNotice);

    Type m_type = Type::Resource;
    int64_t m_cap = 0;     // as shown
    bool m_isBusy = false; // with an animation that tells of a change
    ConnectionContainer m_connections;
};
