/*
 * A table of relics in which the page is the source of its own table and a row carries three
 * cards.
 */
#pragma once

#include "dialogs/vorlaith/treasures/RelicsItemRelic.h"

/// One row of the list: a title, or three relics.
class RelicsRowRelic final : public CCBNode
{
public:
    void SetData(const RelicsDataSource::Triad& triad);

private:
    CCB_MEMBER(engine::Node, m_nodePlaceholder);
    CCB_MEMBER(engine::Label, m_labelPlaceholder);
    CCB_MEMBER(engine::Node, m_nodeData);
    // The cards take the entries of the triad in this order.
    CCB_MEMBER(RelicsItemRelic, m_item1);
    CCB_MEMBER(RelicsItemRelic, m_item2);
    CCB_MEMBER(RelicsItemRelic, m_item3);
};

/// The list of relics.
class RelicsPageRelics final : public CCBLayer, private engine::TableSource
{
public:
    ~RelicsPageRelics() override;

    // An id that isn't in the list does nothing; with open, the relic's window follows the
    // scrolling.
    void ScrollToRelic(int relicId, bool open);

private:
    void OnLoaded() override;
    void OnAdded() override { Update(); }
    void Update();

    engine::Size tableCellSizeForIndex(engine::TableView* table, int index) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    int numberOfCellsInTableView(engine::TableView*) override;

    CCB_MEMBER(engine::Node, m_nodeForTable);

    // Shared by reference count, so the destructor has to take the page out of it.
    engine::RefPtr<ItemTable> m_table;
    ScopedConnection m_updateConnection;
};
