#include "engine/input/Touch.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "engine/ui/TableView.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <set>

using namespace engine;

namespace
{

constexpr float RowHeight = 50;

/// Rows with their index as tag; logs what it is asked and told.
struct Source : TableSource, TableDelegate
{
    int count = 0;
    float firstHeight = RowHeight;
    std::set<int> gaps;
    std::string log;
    int made = 0;
    std::function<void(TableView*)> onTouched;

    void add(const std::string& entry) { log += log.empty() ? entry : " " + entry; }

    Size tableCellSizeForIndex(TableView* table, int index) override
    {
        if (index == 0 && (log.empty() || log.back() != 'e'))
            add("size");
        return {table->viewSize().width, index == 0 ? firstHeight : RowHeight};
    }
    int numberOfCellsInTableView(TableView*) override
    {
        add("number");
        return count;
    }
    TableCell* tableCellAtIndex(TableView* table, int index) override
    {
        add("cell" + std::to_string(index));
        if (gaps.contains(index))
            return nullptr;
        TableCell* cell = table->dequeueCell();
        if (!cell)
        {
            cell = TableCell::create();
            ++made;
        }
        cell->setTag(index);
        return cell;
    }
    void scrollViewDidScroll(ScrollView*) override { add("scrolled"); }
    void tableCellWillRecycle(TableView*, TableCell* cell) override { add("recycle" + std::to_string(cell->index())); }
    void tableCellHighlighted(TableView*, TableCell* cell) override { add("light" + std::to_string(cell->index())); }
    void tableCellUnhighlighted(TableView*, TableCell* cell) override { add("dark" + std::to_string(cell->index())); }
    void tableCellTouched(TableView* table, TableCell* cell, Touch*) override
    {
        add("touch" + std::to_string(cell->index()));
        if (onTouched)
            onTouched(table);
    }
};

/// A table of 200 x 100 at (100, 100), index 0 at the top.
struct Fixture
{
    Stage stage{{800, 600}, Stage::Undrawn};
    Source source;
    RefPtr<TableView> table;

    explicit Fixture(int count)
    {
        source.count = count;
        table = TableView::create(&source, {200, 100});
        table->setTableDelegate(&source);
        table->setFillOrder(TableView::FillOrder::TopDown);
        table->setPosition(100, 100);
        stage.scene().addChild(table.get());
        source.log.clear();
    }

    std::vector<int> shown() const
    {
        std::vector<int> result;
        for (const auto& [index, cell] : table->shownCells())
            result.push_back(index);
        return result;
    }
    std::string logOf(const std::function<void()>& function)
    {
        source.log.clear();
        function();
        return source.log;
    }
};

} // namespace

TEST(TableView, AsksInOrderWhenItReloads)
{
    Fixture f(3);
    EXPECT_EQ(f.logOf([&] { f.table->reload(); }), "recycle0 recycle1 size number size cell0 size cell1 scrolled");
    EXPECT_EQ(f.source.made, 2) << "cells are used again";
    EXPECT_EQ(f.table->cellPositions(), (std::vector<float>{0, 50, 100, 150}));
    EXPECT_EQ(f.table->cellAtIndex(0)->position(), Vec2(0, 100));
    EXPECT_EQ(f.table->cellAtIndex(0)->tag(), 0);
    EXPECT_EQ(f.table->cellAtIndex(2), nullptr);
}

TEST(TableView, KeepsItsOffsetWhenItCan)
{
    const struct
    {
        int before;
        int after;
        float offset;
        float expected;
    } cases[] = {
        {100, 100, -3000, -3000}, {100, 60, -2000, -2000}, {100, 1, -3000, 50}, // fits: the top
        {0, 100, 0, -4900},                                                     // the first rows
        {100, 0, -3000, 100},
    };
    for (const auto& c : cases)
    {
        Fixture f(c.before);
        f.table->setContentOffset({0, c.offset});
        f.source.count = c.after;
        f.table->reload();
        EXPECT_EQ(f.table->contentOffset(), Vec2(0, c.expected)) << c.before << " to " << c.after;
    }
    Fixture f(100);
    f.table->setDirection(ScrollView::Direction::Horizontal);
    f.table->reload();
    EXPECT_EQ(f.table->contentOffset(), Vec2());
}

TEST(TableView, ShowsWhatTheViewCoversWhereverItIs)
{
    using Rows = std::vector<int>;
    Fixture f(1000);
    const struct
    {
        float fromTop;
        Rows rows;
    } cases[] = {{0, {0, 1}}, {25, {0, 1, 2}}, {50, {1, 2}}, {49900, {998, 999}}, {-60, {0}}, {-200, {}}, {60000, {}}};
    for (const auto& c : cases)
    {
        f.table->setContentOffset({0, f.table->minOffset().y + c.fromTop});
        EXPECT_EQ(f.shown(), c.rows) << c.fromTop;
    }
    EXPECT_LE(f.source.made, 5);
    f.table->setContentOffset({0, -200});
    f.table->setViewSize({200, 200});
    EXPECT_EQ(f.shown(), (Rows{992, 993, 994, 995}));
    f.table->setViewSize({200, 100});

    f.source.gaps = {1};
    f.source.firstHeight = 0;
    f.table->setContentOffset(f.table->minOffset());
    f.table->reload();
    EXPECT_EQ(f.table->cellPositions()[1], 0);
    f.table->setContentOffset(f.table->minOffset());
    EXPECT_EQ(f.shown(), Rows{2}) << "row 0 has no height, row 1 no cell";
}

TEST(TableView, MakesCellsOnTheWayToAnOffset)
{
    Fixture f(100);
    f.table->setContentOffsetInDuration(f.table->minOffset() + Vec2(0, 1000), 0.2f);
    f.stage.run(0.1);
    EXPECT_GT(f.shown().front(), 2);
    f.stage.run(0.2);
    EXPECT_EQ(f.shown(), (std::vector<int>{20, 21}));
}

TEST(TableView, TellsOfTheTouchedCell)
{
    Fixture f(100);
    const Vec2 secondRow(200, 125);
    EXPECT_EQ(f.logOf([&] { f.stage.tap(secondRow); }), "light1 dark1 touch1");

    f.stage.down(secondRow);
    f.stage.step();
    f.source.log.clear();
    f.stage.move(secondRow + Vec2(0, 15));
    f.stage.step();
    EXPECT_EQ(f.source.log.substr(0, 5), "dark1") << "it is a scroll now";
    f.stage.up();
    f.stage.run(1);
    EXPECT_EQ(f.source.log.find("touch"), std::string::npos);

    // The row's handler starts the table anew, and then reads the row.
    f.table->setContentOffset(f.table->minOffset());
    f.source.onTouched = [](TableView* table) { table->reload(); };
    EXPECT_NE(f.logOf([&] { f.stage.tap(secondRow); }).find("touch1 recycle0"), std::string::npos);
}

TEST(TableView, SurvivesASourceThatDiesOrShrinks)
{
    Fixture f(100);
    f.source.count = 0;
    f.source.gaps = {50, 51, 52};
    f.table->setContentOffset({0, f.table->minOffset().y + 2500});
    EXPECT_TRUE(f.shown().empty());

    auto source = std::make_unique<Source>();
    source->count = 10;
    TableView* table = TableView::create(source.get(), {200, 100});
    table->setTableDelegate(source.get());
    f.stage.scene().addChild(table);
    source.reset();
    table->removeFromParent();
    f.stage.step(2);

    EXPECT_TRUE(TableView::create(nullptr, {}));
}

TEST(TableView, PictureOfAThousandRows)
{
    struct Rows : TableSource
    {
        Size cellSizeForTable(TableView* table) override { return {table->viewSize().width, 64}; }
        int numberOfCellsInTableView(TableView*) override { return 1000; }
        TableCell* tableCellAtIndex(TableView* table, int index) override
        {
            TableCell* cell = table->dequeueCell();
            if (!cell)
            {
                cell = TableCell::create();
                Node* paper = ColorLayer::create({240, 226, 196, 255}, {table->viewSize().width - 8, 58});
                paper->setPosition(4, 3);
                cell->addChild(paper);
                Label* label = Label::createWithTTF("", Label::defaultFont(), 24);
                label->setTextColor({60, 36, 20, 255});
                label->setAnchor({0, 0.5f});
                label->setPosition(20, 32);
                cell->addChild(label, 0, "text");
            }
            static_cast<Label*>(cell->childByName("text"))->setString("Village " + std::to_string(index + 1));
            return cell;
        }
    } rows;
    Stage stage({600, 500});
    stage.scene().addChild(ColorLayer::create({92, 128, 84, 255}));
    Node* frame = ColorLayer::create({60, 36, 20, 255}, {408, 408});
    frame->setPosition(96, 46);
    stage.scene().addChild(frame);
    TableView* table = TableView::create(&rows, {400, 400});
    table->setFillOrder(TableView::FillOrder::TopDown);
    table->setPosition(100, 50);
    stage.scene().addChild(table);
    stage.step();
    stage.shot("top");
    stage.drag({300, 100}, {300, 400}, 4);
    stage.run(0.25);
    stage.shot("gliding");
    stage.run(3);
    stage.shot("stopped");
    EXPECT_GT(table->shownCells().begin()->first, 10);
    EXPECT_EQ(stage.pixel(300, 470), Color4B(92, 128, 84, 255)) << "rows are cut at the edge";
    table->setContentOffset({0, 0});
    stage.step();
    stage.shot("bottom");
    EXPECT_NE(table->cellAtIndex(999), nullptr);
}
