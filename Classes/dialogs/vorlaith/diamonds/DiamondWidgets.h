#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/ItemTable.h"

// What the jeweler's window is put together from.

/// A kind of soldiers or buildings in the list.
class DiamondItem final : public CCBNode, public TableItem
{
public:
    /// Null without its model.
    static DiamondItem* CreateItem(std::function<void(int)> onTap);

    void SetInfo(bool isUnit, int typeId, bool isLocked);
    void SetSelected(bool selected);
    void ShowNewMarker(bool show) { m_nodeMarkerNew->setVisible(show); }
    int GetTypeId() const { return m_typeId; }
    void OnTapped() override { m_onTap(m_typeId); }

private:
    CCB_MEMBER(engine::NineSlice, m_spritePlain);
    CCB_MEMBER(engine::NineSlice, m_spriteSelected);
    CCB_MEMBER(engine::Node, m_nodeIcon);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Sprite, m_spriteLock);
    CCB_MEMBER(engine::Node, m_nodeMarkerNew);

    int m_typeId = 0;
    std::function<void(int)> m_onTap;
};

/// Puts the picture of a unit type, or of a building as the player has it, into a node in place of what was there.
void ShowDiamondTarget(engine::Node& node, bool isUnit, int typeId);

/// A figure now and after the next step.
class DiamondStatLine : public CCBNode
{
public:
    /// An empty `after` hides the arrow. With `animate` a changed value swells, and the next one fades in.
    void SetText(const std::string& before, const std::string& after, bool animate);
    /// The present value stands in the middle of the line, or back in its place before the arrow.
    void CentreValue(bool centred);

protected:
    void OnLoaded() override { m_valueX = m_labelBefore->positionX(); }

private:
    float m_valueX = 0;
    CCB_MEMBER(engine::Label, m_labelBefore);
    CCB_MEMBER(engine::Sprite, m_spriteArrow);
    CCB_MEMBER(engine::Label, m_labelAfter);
};

/// A figure of an ability with its name, now and after the next step.
class DiamondAbilityStatLine final : public DiamondStatLine
{
public:
    void SetName(const std::string& name) { m_labelStats->setString(name); }

private:
    CCB_MEMBER(engine::Label, m_labelStats);
};
