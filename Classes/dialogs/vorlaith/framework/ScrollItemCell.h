#pragma once

#include "common/ccb/Layout.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/ui/TableView.h"

#include <string>

/// A table's cell that holds one item made from a layout.
template <class Item>
class ScrollItemCell : public engine::TableCell
{
public:
    /// A cell that the table has to spare, else a new one with its item in the middle. It has the given size, or that
    /// of its item. Null when the layout yields no such item.
    static ScrollItemCell* Take(engine::TableView* table, const std::string& layout, const engine::Size& size = {})
    {
        if (auto* used = dynamic_cast<ScrollItemCell*>(table->dequeueCell()))
            return used;
        auto* cell = engine::make<ScrollItemCell>();
        if (!cell->initWithFile(layout, CCBClass<Item>::Name()))
            return nullptr;
        cell->setContentSize(size == engine::Size::Zero ? cell->m_item->contentSize() : size);
        Layout::AddAndCenterInParent(cell, cell->GetItem());
        return cell;
    }

    /// Makes the item and keeps it, without placing it. False when the layout yields no such item.
    bool initWithFile(const std::string& layout, const std::string& name)
    {
        m_item = dynamic_cast<Item*>(Dialogs().CreateDialog(layout, name));
        return GetItem() != nullptr;
    }

    Item* GetItem() const { return m_item.get(); }

private:
    engine::RefPtr<Item> m_item;
};
