#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"
#include "engine/ui/TableView.h"

#include <span>

struct StorageItemInfo
{
    int32_t id = 0;
    int32_t typeId = 0;
    int64_t expire = 0; // server time
};

/// One place of the storage: an item's picture, and a gauge of how much of its life has passed.
class ConsumablesStorageItem final : public CCBNode
{
public:
    void SetConsumable(const StorageItemInfo& item);
    void SetEmpty();
    /// 0 for none.
    int GetConsumableId() const { return m_consumableId; }

private:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(RSX::StateNode, m_stateNodePie);
    int m_consumableId = 0;
};

class ConsumablesStorageRow final : public CCBNode
{
public:
    static constexpr size_t c_places = 5;

    /// Fills the row's places with the first of these items; places left over are empty.
    void SetRowConsumables(std::span<const StorageItemInfo> items);
    std::array<ConsumablesStorageItem*, c_places> GetItems() const;

private:
    CCB_MEMBER(ConsumablesStorageItem, m_item1);
    CCB_MEMBER(ConsumablesStorageItem, m_item2);
    CCB_MEMBER(ConsumablesStorageItem, m_item3);
    CCB_MEMBER(ConsumablesStorageItem, m_item4);
    CCB_MEMBER(ConsumablesStorageItem, m_item5);
};

/// All items that the player holds. A touch on one tells of it.
class ConsumablesStorageDialog final : public CCBDialog, private engine::TableSource, private engine::TableDelegate
{
public:
    /// Opens the window in place of all others; null when it can't be shown.
    static ConsumablesStorageDialog* Show();

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_spriteBrownBg.GetNode(), true, 15); }

private:
    void ListItems();
    void UpdateConsumables();
    void UpdateEmptyState();

    int numberOfCellsInTableView(engine::TableView*) override;
    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void tableCellTouched(engine::TableView*, engine::TableCell* cell, engine::Touch* touch) override;
    void scrollViewDidScroll(engine::ScrollView* view) override;

    CCB_BUTTON(OnEmpty);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelEmpty);
    CCB_MEMBER(label::BLLabel, m_labelDesc);
    CCB_MEMBER(label::BLLabel, m_labelButtonEmpty);
    CCB_MEMBER(engine::NineSlice, m_spriteBrownBg);
    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::Sprite, m_spriteScrollShadeTop);
    CCB_MEMBER(engine::Sprite, m_spriteScrollShadeBot);
    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(engine::ControlButton, m_button_OnEmpty);
    std::vector<StorageItemInfo> m_items; // as shown
    ScopedConnection m_updateConnection;
};
