/*
 * Moves a long table by a fixed distance before each step of the director and takes the thread's
 * CPU time for it. Rows is the table's source: it fills a spare row if the table has one and makes
 * a row otherwise. Fling sets up the stopped clock, the view without a surface and the pictures
 * first, then the table and the scene, and puts the clock and the director back before it reports.
 */
#include "Bench.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/engine_extras/TableViewExtended.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/base/Clock.h"
#include "engine/render/NineSlice.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"

#include <stdexcept>

using namespace engine;

namespace
{
constexpr Size c_row{800, 90};
constexpr int c_frames = 500;
constexpr int c_rounds = 10;

/// A row as lists have it: a card, an icon, a name and a number.
struct Row : TableCell
{
    Row()
    {
        auto* card = NineSlice::createWithFrameName("card.png");
        card->setPreferredSize(c_row);
        card->setPosition(c_row.width / 2, c_row.height / 2);
        addChild(card);
        float x = 60;
        // A braced list needs one type for all its elements, hence the casts to Node*. The parts
        // land at x = 60, 360 and 660 within the 800 points of the row. They exist already, as
        // member initializers run before this body.
        for (Node* node : {static_cast<Node*>(icon), static_cast<Node*>(name), static_cast<Node*>(count)})
        {
            node->setPosition(x, c_row.height / 2);
            addChild(node);
            x += 300;
        }
    }

    Sprite* icon = Sprite::create();
    Label* name = Label::createWithTTF("", c_labelFont, 24);
    Label* count = Label::createWithTTF("", c_labelFont, 24);
};

struct Rows : TableSource
{
    Size cellSizeForTable(TableView*) override { return c_row; }
    int numberOfCellsInTableView(TableView*) override { return 10'000; }
    TableCell* tableCellAtIndex(TableView* table, int index) override
    {
        // The cast holds because this source gives the table no cells but Row. Null means that
        // there is no row to use again.
        auto* row = static_cast<Row*>(table->dequeueCell());
        if (!row)
            (row = new Row)->autorelease();
        // A row that is used again still shows its former index, so picture, name and number are
        // all set each time.
        row->icon->setFrame(index % 2 ? "icon_person.png" : "icon_crown.png");
        UpdateLabel(row->name, "Player " + utils::string::toString(index));
        UpdateLabel(row->count, utils::string::toStringGrouped(index * 37));
        return row;
    }
};

/// Microseconds for a frame while the list flies 80 points in each, up to the point where the graphics driver draws.
double Fling()
{
    clock::stopAt(1'600'000'000'000'000);
    Director& director = Director::instance();
    director.view().open({.name = "bench", .width = 1366, .height = 768, .surface = false});
    SFLI::FrameLoader::Instance().LoadFile("InterfaceBig0_pkm.sfli");
    const auto step = [&director] { director.step(1.0 / 60); };

    // The table gets a pointer to the source. Declared first, the source is destroyed after the
    // table's reference.
    Rows rows;
    const RefPtr<TableViewExtended> table = TableViewExtended::create(&rows, {800, 700});
    table->setFillOrder(TableView::FillOrder::TopDown);
    table->reload();
    Scene* scene = Scene::create();
    scene->addChild(table.get());
    director.replaceScene(scene);
    step();

    const auto fly = [&] {
        // All rounds together move the list by 10 * 500 * 80 = 400,000 points, less than half of
        // the 10,000 * 90 = 900,000 points that the rows take up.
        table->setContentOffset(table->contentOffset() + Vec2(0, 80));
        step();
    };
    double best = 1e30;
    for (int round = 0; round < c_rounds; ++round)
    {
        const double start = CpuSeconds(CLOCK_THREAD_CPUTIME_ID);
        for (int frame = 0; frame < c_frames; ++frame)
            fly();
        best = std::min(best, CpuSeconds(CLOCK_THREAD_CPUTIME_ID) - start);
    }
    // Read before the director closes, but acted on only after the clock is back, so that a
    // failure doesn't leave the clock stopped.
    const bool stillFlies = table->contentOffset().y < 0;
    director.close();
    clock::use({});
    if (!stillFlies)
        throw std::runtime_error("The list came to its end before the measurement did");
    // The best round holds 500 frames: 0.05 s would give 100 microseconds a frame.
    return best / c_frames * 1e6;
}
} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"table_fling", "us", Fling}});
}
