/*
 * Shows tables of made-up letters on a stage, moves a finger over them and checks which rows
 * scroll, get touched or are swiped out. One object is both the source and the delegate of the
 * tables and notes what they tell it, while the fixture notes the swipes. A shared helper puts
 * each table in the middle of the screen, and the points of the touches follow from that place.
 * Time passes only when the stage steps or runs, so a test can look at a movement halfway.
 */
#include "common/engine_extras/CCMultiColumnTableView.h"
#include "common/engine_extras/TableViewExtended.h"
#include "common/engine_extras/ViewsWithTouchRect.h"
#include "common/utils/scene/LabelUtils.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/NineSlice.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "support/Frames.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
/// A list of letters: a card with an icon and a text in each row.
struct Letters : TableSource, TableDelegate
{
    // The layout hangs on the row's height: the icon sits in the middle of a square at the left
    // end, and the text begins where that square stops. For 640 x 72 these are x = 36 and x = 72.
    struct Cell : TableCell
    {
        explicit Cell(const Size& size)
        {
            auto* card = NineSlice::createWithFrameName("card.png");
            card->setPreferredSize(size - Size(8, 8));
            card->setPosition(size.width / 2, size.height / 2);
            addChild(card);
            icon->setPosition(size.height / 2, size.height / 2);
            addChild(icon);
            text->setAnchor({0, 0.5f});
            text->setPosition(size.height, size.height / 2);
            text->setTextColor({90, 60, 30, 255});
            addChild(text);
        }
        Sprite* icon = Sprite::create();
        Label* text = Label::createWithTTF("", "fonts/officinaserifblackitc.ttf", 24);
    };

    Size cellSizeForTable(TableView*) override { return size; }
    int numberOfCellsInTableView(TableView*) override { return count; }
    TableCell* tableCellAtIndex(TableView* table, int index) override
    {
        // A cell that has left the view is used again, and only new ones are counted in made. It
        // still shows its former row, so whatever differs between rows has to be set below each
        // time. The cast holds because this source hands out no other kind of cell.
        auto* cell = static_cast<Cell*>(table->dequeueCell());
        if (!cell)
        {
            cell = new Cell(size);
            cell->autorelease();
            ++made;
        }
        // Rows 0, 7, 14 and so on get the gift.
        cell->icon->setFrame(index % 7 ? "icon_letter.png" : "icon_gift.png");
        cell->text->setString("Letter " + std::to_string(index + 1));
        return cell;
    }
    void tableCellTouched(TableView*, TableCell* cell, Touch*) override { touched = cell->index(); }

    int count = 1000;
    int made = 0;
    int touched = -1;
    Size size{640, 72};
};

struct Tables : testing::Test, TableViewExtendedDelegate
{
    explicit Tables(const Size& screen = {1280, 720}) : stage(screen), middle(Vec2(screen) * 0.5f)
    {
        // The frames must be loaded before a card or a paper is made from them by name.
        loadFrames("InterfaceBig0_pkm");
    }

    template <class Table>
    Table* show(Table* table)
    {
        auto* back = NineSlice::createWithFrameName("paper.png");
        back->setPreferredSize(table->viewSize() + Size(40, 40));
        back->setPosition(middle);
        stage.scene().addChild(back);
        // The position is the table's lower left corner. A view of 640 x 560 on a screen of 1280 x
        // 720 starts at (320, 80) and ends at y = 640, so row 0 has its middle at 640 - 36 = 604
        // and each further row lies 72 lower.
        table->setPosition(middle - Vec2(table->viewSize()) * 0.5f);
        table->setTableDelegate(&letters);
        table->setFillOrder(TableView::FillOrder::TopDown);
        // Delegate and fill order are set first, so that the rows are laid out with them.
        table->reload();
        stage.scene().addChild(table);
        stage.step();
        return table;
    }

    // Row 0 refuses to be swiped; the others agree.
    bool OnBeforeCellSwipe(TableCell* cell) override { return cell->index() != 0; }
    void OnCellSwipe(TableCell* cell) override { swiped = cell->index(); }

    LogCapture log;
    Letters letters;
    int swiped = -1;
    // Declared after the letters, so the stage goes first and no table in it outlives its source.
    Stage stage;
    Vec2 middle; // of the screen
};

struct TablesOnScreens : Tables, testing::WithParamInterface<Size>
{
    TablesOnScreens() : Tables(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Screens, TablesOnScreens, testing::Values(Size(1280, 720), Size(1024, 768)));
} // namespace

TEST_P(TablesOnScreens, ThousandRowsCanBeFlung)
{
    const RefPtr<TableViewExtended> table = show(TableViewExtended::create(&letters, {640, 560}));
    stage.shot("at_rest");
    const float top = table->contentOffset().y;
    stage.drag(middle - Vec2(0, 210), middle + Vec2(0, 190), 5);
    stage.run(0.2);
    stage.shot("flying");
    EXPECT_FALSE(table->hasStopped());
    stage.run(5);
    EXPECT_TRUE(table->hasStopped());
    // The finger itself moved the list by no more than 400 points; the rest has to come from the
    // fling.
    EXPECT_GT(table->contentOffset().y - top, 1000);
    // A view of 560 shows at most nine rows of 72, so a dozen cells must do for a thousand rows.
    EXPECT_LE(letters.made, 12);
    stage.shot("at_rest_again");

    // With rows filled from the top, offset zero shows the end of the list.
    table->setContentOffset({0, 0});
    stage.step();
    stage.shot("the_end");
    EXPECT_TRUE(table->cellAtIndex(999));
    stage.tap(middle - Vec2(0, 260)); // the last row
    EXPECT_EQ(letters.touched, 999);
}

TEST_F(Tables, CellsAreSwipedOut)
{
    show(TableViewExtended::create(&letters, {640, 560}))->SetExtendedDelegate(this);
    // The way decides: 299 points are too few and 300 are enough, to either side. Row 0 stays
    // whatever the way, since the delegate refuses it.
    const struct
    {
        float row, way;
        int swiped;
    } cases[] = {{1, 299, -1}, {1, -300, 1}, {2, 400, 2}, {0, 400, -1}};
    for (const auto& c : cases)
    {
        swiped = -1;
        // Half the way is taken off so that the drag is centred on the screen: 400 points run from
        // x = 440 to 840.
        const Vec2 from(640 - c.way / 2, 604 - 72 * c.row);
        stage.drag(from, from + Vec2(c.way, 10), 10);
        EXPECT_EQ(swiped, -1); // still on its way
        stage.run(0.6);
        EXPECT_EQ(swiped, c.swiped) << c.way;
        EXPECT_EQ(letters.touched, -1);
    }
}

TEST_F(Tables, CellsSwipedOutQuicklyAreAllTold)
{
    const RefPtr<TableViewExtended> table = show(TableViewExtended::create(&letters, {640, 560}));
    struct : TableViewExtendedDelegate
    {
        bool OnBeforeCellSwipe(TableCell*) override { return true; }
        void OnCellSwipe(TableCell* cell) override
        {
            gone.push_back(cell->index());
            table->reload(); // as a list does that has lost a row
        }
        TableViewExtended* table;
        std::vector<int> gone;
    } remover;
    // The delegate keeps a plain pointer, which the reference held by the test keeps valid.
    remover.table = table.get();
    table->SetExtendedDelegate(&remover);
    // No time passes between the drags, so all three cells are on their way together. The first
    // report reloads the table, and the other two must still come, with their own rows and in the
    // order of the drags.
    for (const float row : {1, 3, 2})
        stage.drag({440, 604 - 72 * row}, {840, 604 - 72 * row}, 3);
    EXPECT_TRUE(remover.gone.empty());
    stage.run(1);
    EXPECT_EQ(remover.gone, (std::vector{1, 3, 2}));
}

TEST_F(Tables, TheWheelTellsOfASwipedCellBeforeItShowsAnotherRow)
{
    show(TableViewExtended::create(&letters, {640, 560}))->SetExtendedDelegate(this);
    stage.drag({440, 532}, {840, 540}, 10); // row 1
    // Scrolling could give the moving cell to another row, so the swipe has to be told with index
    // 1 first.
    engine::TouchDispatcher::instance().wheelTurned(middle, -5);
    stage.run(1);
    EXPECT_EQ(swiped, 1);
}

TEST_F(Tables, RefusedCellGivesWayALittle)
{
    const RefPtr<TableViewExtended> table = show(TableViewExtended::create(&letters, {640, 560}));
    table->SetExtendedDelegate(this);
    const RefPtr<TableCell> cell = table->cellAtIndex(0);
    stage.down({400, 604});
    stage.step();
    // The finger goes 400 points to the right, but the refused cell follows by only 30 to 70.
    for (int i = 1; i <= 40; ++i)
    {
        stage.move({400 + 10.0f * float(i), 604});
        stage.step();
    }
    EXPECT_GT(cell->positionX(), 30);
    EXPECT_LT(cell->positionX(), 70);
    stage.shot("pulled");
    table->setScrollingEnabled(false); // drops the finger
    EXPECT_EQ(cell->positionX(), 0);
}

TEST_F(Tables, MostlyUprightMovesScroll)
{
    const RefPtr<TableViewExtended> table = show(TableViewExtended::create(&letters, {640, 560}));
    table->SetExtendedDelegate(this);
    const float top = table->contentOffset().y;
    stage.down({640, 300});
    stage.step();
    // The first move is 10 across and 14 up, more upright than not, so it becomes a scroll. The
    // second goes 30 across and 26 up, and the offset must hold both: 14 + 26 = 40.
    stage.move({650, 314});
    stage.step();
    stage.move({680, 340});
    stage.step();
    EXPECT_EQ(table->contentOffset().y - top, 40); // the first points aren't lost
}

TEST_F(Tables, TouchRectBoundsWhereScrollingBegins)
{
    auto* made = TableViewWithTouchRect::create();
    made->setSource(&letters);
    made->setViewSize({640, 560});
    const RefPtr<TableViewWithTouchRect> table = show(made);
    const auto scrollsFrom = [&](float x) {
        const Vec2 before = table->contentOffset();
        stage.drag({x, 200}, {x, 300}, 20);
        // The second lets the list come to rest, so that one drag can't disturb the next
        // measurement.
        stage.run(1);
        return table->contentOffset() != before;
    };
    EXPECT_TRUE(scrollsFrom(900));
    // The rectangle is in the table's own space: 0 to 320 covers 320 to 640 on the screen. So x =
    // 900 now lies outside it and x = 400 inside.
    table->SetTouchRect({0, 0, 320, 560});
    EXPECT_FALSE(scrollsFrom(900));
    EXPECT_TRUE(scrollsFrom(400));
}

TEST_F(Tables, ColumnsFillTheView)
{
    letters.size = {200, 72};
    letters.count = 44;
    const RefPtr<CCMultiColumnTableView> table = show(CCMultiColumnTableView::create(&letters, {640, 560}, 3));
    stage.shot("vertical");
    // 44 cells in three columns fill 14 rows and leave two cells for a fifteenth.
    EXPECT_EQ(table->contentSize(), Size(640, 15 * 72));
    // The middle column is centred in the view: (640 - 200) / 2 = 220.
    EXPECT_EQ(table->cellAtIndex(1)->positionX(), 220);
    stage.tap({850, 600});
    EXPECT_EQ(letters.touched, 2);
    table->setContentOffset({0, 0});
    stage.step();
    EXPECT_TRUE(table->cellAtIndex(43)); // in a row that isn't full
    stage.tap({640, 100});
    EXPECT_EQ(letters.touched, 43);
    // The last row holds only cells 42 and 43. Its third place is empty, so the tap leaves the
    // former value.
    stage.tap({850, 100});
    EXPECT_EQ(letters.touched, 43);

    stage.scene().removeAllChildren();
    using Anchor = CCMultiColumnTableView::ContentAnchor;
    show(CCMultiColumnTableView::create(&letters, {640, 300}, 4, TableView::Direction::Horizontal, Anchor::Middle));
    stage.shot("horizontal");
    // Here cells run down a column first and then on to the next. The view spans (320, 210) to
    // (960, 510), so the taps meet the top and the bottom of the first column, cells 0 and 3, and
    // the top of the second, cell 4.
    stage.tap({420, 490});
    EXPECT_EQ(letters.touched, 0);
    stage.tap({420, 230});
    EXPECT_EQ(letters.touched, 3);
    stage.tap({620, 490});
    EXPECT_EQ(letters.touched, 4);
}
