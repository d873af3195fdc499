#pragma once

#include "engine/ui/ScrollView.h"

#include <map>
#include <vector>

namespace engine
{

class TableView;

/// A row. One that waits to be used again has no index.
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

    /// Shows its cells at once.
    static TableView* create(TableSource* source = nullptr, const Size& viewSize = {}, Node* container = nullptr);
    TableView();
    virtual bool initWithSource(TableSource* source, const Size& viewSize, Node* container);

    TableSource* source() const { return m_source; }
    void setSource(TableSource* source) { m_source = source; }
    void setTableDelegate(TableDelegate* delegate);
    FillOrder fillOrder() const { return m_fillOrder; }
    /// Lays out shown cells anew.
    void setFillOrder(FillOrder order);

    /// Shows the rows that come into view.
    void setViewSize(const Size& size) override;

    /// Recycles all cells, then asks for sizes, number and the visible cells anew; the last call is
    /// `scrollViewDidScroll`. The offset stays, but the first cells and content that fits begin at the top.
    virtual void reload();
    /// A used cell to be refilled, or null.
    TableCell* dequeueCell();
    /// Null when not shown.
    TableCell* cellAtIndex(int index) const;
    /// By index.
    const std::map<int, RefPtr<TableCell>>& shownCells() const { return m_cells; }

    /// n + 1 entries from the start of the content: row i spans entry i to i + 1.
    const std::vector<float>& cellPositions() const { return m_positions; }

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;

protected:
    // The layout. Offsets are measured from the start of the content: from the top when filled top-down.
    virtual void updateCellPositions();
    virtual void updateTableContentSize();
    virtual Vec2 offsetFromIndex(int index) const;
    /// May lie outside the table's range.
    virtual int indexFromOffset(const Vec2& offset) const;
    /// Whether rows follow each other from the top down. Offsets then count from the top.
    virtual bool isFilledDownwards() const;
    void notifyScrolled() override;
    void onScrollBegan() override;
    void dropTouch() override;
    /// Takes the highlight off the touched cell: the touch is no tap on it any more.
    void forgetTouchedCell();

    RefPtr<TableCell> m_touchedCell;
    std::vector<float> m_positions{0.0f};

private:
    int cellCount() const { return int(m_positions.size()) - 1; }
    float along(const Vec2& vector) const;
    Vec2 startOffset(const Vec2& contentPoint) const;
    void showVisibleCells();
    bool showCell(int index);
    void recycle(int index);
    TableCell* cellUnder(Touch* touch) const;

    TableSource* m_source = nullptr;
    TableDelegate* m_tableDelegate = nullptr;
    FillOrder m_fillOrder = FillOrder::BottomUp;
    std::map<int, RefPtr<TableCell>> m_cells;
    std::vector<RefPtr<TableCell>> m_queue;
    Direction m_laidOutDirection = Direction::Both;
    bool m_hadCells = false;
    bool m_isShowing = false; // asking the source for cells
    unsigned m_reloads = 0;
};

} // namespace engine
