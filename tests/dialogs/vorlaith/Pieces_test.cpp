/*
 * Tries out a scrolling list of records, yes-or-no questions, a countdown on a label and the
 * filling in of text templates, each on a stage that draws nothing. The list makes its own rows,
 * so the list test learns what stands at a point by tapping there and reading the record that the
 * row has left in a static field. The questions and the countdown report through callbacks that
 * change counters, which shows both missing and repeated calls.
 */
#include "tests/support/WindowStage.h"

#include "common/utils/Time.h"
#include "dialogs/vorlaith/framework/ListSource.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "utils/TextValues.h"

#include <gtest/gtest.h>

#include <numeric>

using namespace engine;

namespace
{
class SamplerRow : public CCBNode
{
public:
    void SetRecord(int record, int) { m_record = record; }
    void OnTap() { s_tapped = m_record; }

    // Keeps the last record tapped. A tap that hits no row leaves the old number here.
    static inline int s_tapped = -1;

private:
    int m_record = -1;
};
CCB_CLASS(SamplerRow);

// Both ends are included: Numbers(-30, 999) holds 1030 values. The last must not be more than one
// below the first, or the size would wrap around.
std::vector<int> Numbers(int first, int last)
{
    std::vector<int> numbers(size_t(last - first + 1));
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}
} // namespace

TEST(Pieces, ALongListKeepsThePlaceWhenItChanges)
{
    WindowStage stage({1366, 768}, Stage::Undrawn);
    ListSource<SamplerRow, int> list("sampler_row.ccbi"); // rows 90 high
    TableView* table = TableView::create(nullptr, {500, 180});
    table->setDirection(ScrollView::Direction::Vertical);
    table->setFillOrder(TableView::FillOrder::TopDown);
    stage.gui->addChild(table);
    list.Attach(*table, {"Nobody is here."});
    list.SetRecords(Numbers(0, 999));
    // Heights count from the bottom. At the start of the list row 0 covers 90 to 180, so a tap at
    // 100 falls on it.
    const auto middle = [&] {
        stage.step();
        stage.tap({200, 100});
        return SamplerRow::s_tapped;
    };
    EXPECT_EQ(middle(), 0);

    list.ScrollTo(501);
    EXPECT_EQ(middle(), 501);
    std::vector<int> changed = Numbers(-30, 999); // new ones above
    std::erase(changed, 7);
    // With 30 records added above and one taken out, record 501 moves from index 501 to 530. It
    // still has to be under the finger, so the list keeps its place by record and not by index.
    list.SetRecords(changed);
    EXPECT_EQ(middle(), 501);
    std::erase(changed, 500); // the first that shows
    list.SetRecords(changed);
    EXPECT_EQ(middle(), 501);

    // Record 501 is gone, and ten rows are 900 high. The list stops at its end, with 9 in the
    // lower half of the table and 8 in the upper.
    list.SetRecords(Numbers(0, 9));
    EXPECT_EQ(middle(), 8) << "the end of a list that has shrunk";
    // The notice for an empty list is looked for beside the table, among the children of the gui.
    list.SetRecords({});
    EXPECT_TRUE(std::ranges::any_of(
        stage.gui->children(), [](const auto& child) { return dynamic_cast<EmptyList*>(child.get()) != nullptr; }));
}

TEST(Pieces, AQuestionIsAnsweredOnceAndGoesWithItsWindow)
{
    WindowStage stage({1366, 768}, Stage::Undrawn);
    int yes = 0;
    int no = 0;
    const auto ask = [&](CCBLayer* host) {
        return Question{.message = "Leave?", .onYes = [&] { ++yes; }, .onNo = [&] { ++no; }, .host = host}.Ask();
    };
    auto* first = ask(nullptr);
    ASSERT_NE(first, nullptr);
    EXPECT_EQ(ask(nullptr), nullptr) << "a double tap asks once";
    stage.step(2);
    // Closing the window without a choice counts as a no.
    first->Close();
    EXPECT_EQ(no, 1);

    // Held by references, so that both windows can still be asked about after they are closed.
    const RefPtr<ConfirmDialog> host = stage.open(ConfirmDialog::Create());
    const RefPtr<CCBDialog> second = ask(host.get());
    ASSERT_NE(second, nullptr);
    stage.step(2);
    host->Close();
    stage.step(2);
    EXPECT_EQ(second->parent(), nullptr);
    // The one answer is the no from the first question. The second goes with its host and calls
    // neither callback.
    EXPECT_EQ(yes + no, 1) << "nobody is there to hear the answer";
}

TEST(Pieces, ACountdownCallsBackWhenTheTimeIsUp)
{
    WindowStage stage({1366, 768}, Stage::Undrawn);
    Label* label = Label::create();
    stage.gui->addChild(label);
    const int64_t now = utils::time::ServerSeconds();
    int ends = 0;
    // Its end is not reached in this test; a 9 would show that being replaced had counted as an
    // end.
    Countdown{.end = now + 100, .onEnd = [&] { ends = 9; }}.Run(label);
    Countdown{.end = now + 5, .onEnd = [&] { ++ends; }}.Run(label); // takes its place
    EXPECT_EQ(label->string(), "00:00:05");
    // The clock jumps two seconds past the end. The label stops at zero, and the 60 steps bring
    // one call, not one for each step.
    utils::time::SetServerSeconds(now + 7);
    stage.step(60);
    EXPECT_EQ(label->string(), "00:00:00");
    EXPECT_EQ(ends, 1);
}

TEST(Pieces, TextsTakeTheirValues)
{
    WindowStage stage({1366, 768}, Stage::Undrawn);
    constexpr std::string_view c_texts = "A,%param% of %param%\nB,%param2% and %param1%%\nC,%param% soldier$m(|s)\n"
                                         "D,%param3% 100% %param\nE,%param1% has %param2% soldier$m(|s)\n";
    ASSERT_TRUE(stage.texts.FromBuffer(c_texts.data(), c_texts.size()));
    EXPECT_EQ(tr("A", 3), "3 of 3");
    // Values go by position: the first fills %param1% and the second %param2%. The first value
    // looks like a placeholder itself and must come out as it is, not be filled in again.
    EXPECT_EQ(tr("B", "%param2%", "b"), "b and %param2%%");
    EXPECT_EQ(tr("C", 2), "2 soldiers");
    // A placeholder without a value and a loose percent sign stay as they are.
    EXPECT_EQ(tr("D", "a"), "%param3% 100% %param");
    // The $m(|s) of the template picks its second form for 2, while the one that came in with a
    // value is left alone.
    EXPECT_EQ(tr("E", "$m(Ann|Bob)", 2), "$m(Ann|Bob) has 2 soldiers");
}
