#pragma once

#include "engine/ui/ScrollView.h"

#include <map>
#include <vector>

namespace engine
{

class TableView;

/// One row. Queued rows have no index.
class TableCell : public Node
{
public:
    static constexpr int NoIndex = -1;
    static TableCell* create();

    int index() const { return m_index; }
    void setIndex(int index) { m_index = index; }
    /// Clears what must not survive a recycling.
    virtual void reset() { m_index = NoIndex; }

private:
    int m_index = NoIndex;
};

struct TableSource
{
    virtual ~TableSource() = default;
    virtual Size tableCellSizeForIndex(TableView* table, int /*index*/) { return cellSizeForTable(table); }
    virtual Size cellSizeForTable(TableView*) { return {}; }
    /// Null leaves a gap.
    virtual TableCell* tableCellAtIndex(TableView* table, int index) = 0;
    virtual int numberOfCellsInTableView(TableView* table) = 0;
};

struct TableDelegate : ScrollDelegate
{
    virtual void tableCellTouched(TableView*, TableCell*, Touch*) {}
    virtual void tableCellHighlighted(TableView*, TableCell*) {}
    virtual void tableCellUnhighlighted(TableView*, TableCell*) {}
    virtual void tableCellWillRecycle(TableView*, TableCell*) {}
};

/// A scroll view of recycled cells. Source and delegate are plain pointers; a dying table calls nobody.
class TableView : public ScrollView
{
public:
    enum class FillOrder
    {
        TopDown, // index 0 at the top
        BottomUp,
    };

    static TableView* create(TableSource* source, const Size& viewSize, Node* container = nullptr);
    TableView();
    ~TableView() override;
    virtual bool initWithSource(TableSource* source, const Size& viewSize, Node* container);
    bool initWithViewSize(const Size& viewSize, Node* container = nullptr) override;

    TableSource* source() const { return m_source; }
    void setSource(TableSource* source) { m_source = source; }
    TableDelegate* tableDelegate() const { return m_tableDelegate; }
    void setTableDelegate(TableDelegate* delegate);
    FillOrder fillOrder() const { return m_fillOrder; }
    void setFillOrder(FillOrder order);
    void setDirection(Direction direction) override;

    /// Recycles all cells, then asks for number, sizes and the visible cells anew; the last call is `scrollViewDidScroll`.
    virtual void reload();
    /// A used cell to be refilled, or null.
    TableCell* dequeueCell();
    /// Null when not shown.
    TableCell* cellAtIndex(int index) const;
    void updateCellAtIndex(int index);
    const std::vector<TableCell*>& shownCells() const { return m_shown; }

    /// n + 1 entries from the start of the content: row i spans entry i to i + 1.
    const std::vector<float>& cellPositions() const { return m_positions; }

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

protected:
    virtual void updateCellPositions();
    virtual void updateTableContentSize();
    /// Where a cell is placed in the container.
    virtual Vec2 offsetFromIndex(int index) const;
    virtual int indexFromOffset(const Vec2& offset) const;
    void notifyScrolled() override;
    void onScrollBegan() override;

    RefPtr<TableCell> m_touchedCell;
    std::vector<float> m_positions{0.0f};

private:
    void showVisibleCells();
    void recycle(TableCell* cell);

    TableSource* m_source = nullptr;
    TableDelegate* m_tableDelegate = nullptr;
    FillOrder m_fillOrder = FillOrder::BottomUp;
    std::map<int, RefPtr<TableCell>> m_cells; // by index
    std::vector<TableCell*> m_shown;
    std::vector<RefPtr<TableCell>> m_queue;
    bool m_hadCells = false;
    bool m_directionChanged = true;
    bool m_reloading = false;
};

} // namespace engine
