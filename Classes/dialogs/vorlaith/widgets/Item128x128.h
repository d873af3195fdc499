#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"

/// A unit or a spell in a list: its picture, amount, level and marks.
class Item128x128 final : public CCBNode
{
public:
    /// Makes an item without level and info button. Null when there is no model for it.
    static Item128x128* CreateItem();

    /// `extraMark` marks what is no part of an army.
    void SetUnit(int unitId, int amount, int level, bool extraMark);
    void SetSpell(int spellId, int amount, int level, bool extraMark);
    /// Marks and callbacks stay.
    void Clear();

    void SetInfoVisible(bool visible) { m_button_OnInfo->setVisible(visible); }
    /// Shows or hides the level. To be called before the item is filled.
    void SetLevelVisible(bool visible) { m_labelLevel->setVisible(visible); }
    void SetItemCallback(std::function<void()> callback) { m_tap.onTap = std::move(callback); }
    void SetInfoCallback(std::function<void()> callback) { m_infoCallback = std::move(callback); }

protected:
    void OnStarted() override;

private:
    void Fill(const std::string& asset, int amount, int level, bool skillMark, bool extraMark);

    CCB_BUTTON(OnInfo);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeParent);
    CCB_MEMBER(RSX::StateNode, m_stateNodeIcons);
    CCB_MEMBER(engine::ControlButton, m_button_OnInfo);
    CCB_MEMBER(label::BLLabel, m_labelAmount);
    CCB_MEMBER(engine::Label, m_labelLevel);

    TapArea m_tap;
    std::function<void()> m_infoCallback;
};

/// What all tiles of units and spells show alike.
namespace ArmyTile
{
/// Makes the picture of an asset the only child of a node.
void ShowPicture(engine::Node* holder, const std::string& asset);
/// A type without pictures of its own has those of its prototype.
std::string GetAsset(int typeId, bool isSpell);
/// "3x"
std::string FormatAmount(int amount);
bool HasSkillMark(int unitId, int level);
} // namespace ArmyTile
