/*
 * Puts a table of 100 rows on a stage and checks that taps reach the right row and that few rows
 * are made. The source creates rows from the layout that the container names, and each row gets
 * the container and its index through SetData. Rows write their index back into that shared
 * container when touched.
 */
#include "tests/support/WindowStage.h"

#include "dialogs/vorlaith/framework/TableViewBasic.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
struct Names : TableViewContainerBasic
{
    int64_t GetSize() const override { return 100; }
    std::string GetCCBI() const override { return layout; }

    std::string layout = "sampler_list_item.ccbi";
    std::vector<int64_t> touched;
};

class SamplerListItem : public CCBNode, public TableViewItemBasic<Names>
{
public:
    void SetData(std::shared_ptr<Names> names, int64_t index) override
    {
        // Each row holds a share of the container, which lets the test count rows by use_count.
        m_names = std::move(names);
        m_index = index;
    }
    void Touched() override { m_names->touched.push_back(m_index); }

private:
    std::shared_ptr<Names> m_names;
    int64_t m_index = -1;
};
CCB_CLASS(SamplerListItem);

using Source = TableViewDataSourceBasic<SamplerListItem, Names>;
} // namespace

TEST(Tables, UseTheirRowsAgainAndPassTapsToThem)
{
    const auto names = std::make_shared<Names>();
    Source source(names);
    WindowStage stage({1366, 768}, Stage::Undrawn);
    TableView* table = TableView::create(nullptr, {400, 200});
    table->setDirection(ScrollView::Direction::Vertical);
    table->setFillOrder(TableView::FillOrder::TopDown);
    stage.gui->addChild(table);
    source.Attach(table);
    stage.step();

    // 125 from the bottom is 75 below the top edge, where row 1 stands.
    stage.tap({200, 125});
    table->setContentOffset({0, 0}); // the last rows
    stage.step();
    stage.tap({200, 25});
    EXPECT_EQ(names->touched, (std::vector<int64_t>{1, 99}));
    // Two shares belong to the test and the source, so at most six rows are alive.
    EXPECT_LE(names.use_count(), 2 + 6) << "no more rows than can be seen";
}

TEST(Tables, HaveNoRowsWithoutDataOrLayout)
{
    WindowStage stage({1366, 768}, Stage::Undrawn);
    TableView* table = TableView::create(nullptr, {400, 200});
    Source source;
    EXPECT_EQ(source.numberOfCellsInTableView(table), 0);
    EXPECT_EQ(source.tableCellAtIndex(table, 0), nullptr);

    const auto names = std::make_shared<Names>();
    source.SetContainer(names);
    // The layout makes a node of the wrong class, and the source gives no cell for it.
    names->layout = "sampler_part.ccbi"; // of another class
    EXPECT_EQ(source.tableCellAtIndex(table, 0), nullptr);
}
