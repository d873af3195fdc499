#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"
#include "consumables/Consumable.h"

namespace Consumable
{
/// Holds all windows of the items.
inline constexpr const char* c_dialogsModel = "Dialogs/ConsumablesStorageDialog.rsa";

/// Fills the node with a type's picture, and gives the type's rules. Null, and no picture, for an unknown type.
const Lib::Consumable::Type* ShowPicture(engine::Node* place, int typeId);
} // namespace Consumable

/// A window about one held item, with its name and picture. It closes when the item goes.
class ConsumableDialog : public CCBDialog
{
protected:
    /// The item's rules, or null.
    const Lib::Consumable::Type* SetItem(int id);
    std::string GetNameKey() const;
    void AddTouchDelegate() override { AddDelegateWithClose(m_nodeContent.GetNode()); }

    int m_consumableId = 0;
    ScopedConnection m_updateConnection;

private:
    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelSellTitle);
};

/// Asks before an item is sold.
class ConsumableSellDialog final : public ConsumableDialog
{
public:
    /// Null when it can't be shown.
    static ConsumableSellDialog* Show(int id);

private:
    CCB_BUTTON(OnSell);
    CCB_MEMBER(label::BLLabel, m_labelAmount);
};

/// Tells what an item does and how long it keeps, and offers to use or to sell it.
class ConsumableInfoDialog final : public ConsumableDialog
{
public:
    /// Null when it can't be shown.
    static ConsumableInfoDialog* Show(int id);

private:
    void SetData(int id);
    void UpdateButtons();
    /// The key of the reason why it can't be used now; null when it can.
    const char* FindObstacle() const;
    std::string GetQuestion() const;
    void OnUseCallback();

    CCB_BUTTON(OnUse);
    CCB_BUTTON(OnSell);
    CCB_MEMBER(label::BLLabel, m_labelDescription);
    CCB_MEMBER(label::BLLabel, m_labelUseTitle);
    CCB_MEMBER(label::BLLabel, m_labelExpire);
    CCB_MEMBER(engine::Node, m_nodeButtons);
    CCB_MEMBER(engine::ControlButton, m_button_OnUse);
    CCB_MEMBER(engine::ControlButton, m_button_OnSell);

    Consumable::Effect m_effect{};
    ScopedConnection m_resourceConnection;
};
