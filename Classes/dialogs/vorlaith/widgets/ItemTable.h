#pragma once

#include "engine/ui/TableView.h"

/// What nodes in a table's rows implement to be tapped one by one.
struct TableItem
{
    virtual ~TableItem() = default;
    virtual void OnTapped() = 0;
};

/// A table in whose rows several things stand side by side. The one under a finger grows a little; it hears of a tap
/// after the table's delegate.
class ItemTable : public engine::TableView
{
public:
    static ItemTable* create() { return engine::make<ItemTable>(); }
    /// Makes a table that fills a node, from the top down. A source that goes before the table has to take itself out.
    static ItemTable* createIn(engine::Node& room, engine::TableSource* source);

    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void onTouchCancelled(engine::Touch* touch, engine::Event* event) override;
    /// What stands in front of the rows, such as a title that stays: while it shows, a finger on it presses none.
    void SetCover(const engine::Node* cover) { m_cover = cover; }
    /// Fills it anew and keeps its place, counted from the top.
    void ReloadInPlace();
    /// Brings a row as near to the middle as the ends allow, at once.
    void CentreRow(int index);

protected:
    void onScrollBegan() override;
    void dropTouch() override;

private:
    void Release();
    void MoveTo(float y);

    const engine::Node* m_cover = nullptr;
    engine::RefPtr<engine::Node> m_pressed;
};
