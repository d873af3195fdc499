/*
 * Checks how the village map is drawn: outlines around sets of cells, the opacity of the grid, the
 * background fitted to the buildings, and the map layer's handling of units. The first three work
 * on hand-made cells or records, while the layer tests start a whole game and go through its home
 * map. Cells are numbered x + y * 62 on a map of 62 by 62.
 */
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "map_layers/CompositeBackground.h"
#include "map_layers/GridNode.h"
#include "tests/play/village/HomeScreen.h"

using engine::Rect;
using namespace home_screen;

TEST(Outlines, GoAroundAreasAndHoles)
{
    // Builds a square of cells with a square hole in its middle. With side 5 and hole 1, a cell
    // stays if twice its distance from the rim is below 4, so just the centre, at distance 2, is
    // left out.
    const auto block = [](int x, int y, int side, int hole = 0) {
        std::set<int> cells;
        for (int i = 0; i < side; ++i)
            for (int j = 0; j < side; ++j)
                if (std::min({i, j, side - 1 - i, side - 1 - j}) * 2 < side - hole)
                    cells.insert(x + i + (y + j) * 62);
        return cells;
    };
    // Expected are the corners of each outline. Cells that touch at a tip share one outline when
    // one is above the other, but not when side by side. The opposite edges have the neighbouring
    // numbers 309 and 310, yet lie in different rows and must not be joined.
    const std::tuple<const char*, std::set<int>, std::vector<size_t>> cases[] = {
        {"nothing", {}, {}},
        {"one above the other", {5 + 5 * 62, 6 + 6 * 62}, {8}},
        {"side by side", {6 + 5 * 62, 5 + 6 * 62}, {4, 4}},
        {"a hole", block(10, 10, 5, 1), {4, 4}},
        {"the map's edge", block(0, 0, 62, 60), {4, 4}},
        {"opposite edges", {61 + 4 * 62, 5 * 62}, {4, 4}},
        {"off the map", {-1, 62 * 62}, {}},
    };
    for (const auto& [name, cells, expected] : cases)
    {
        std::vector<size_t> corners;
        for (const Outline& outline : TraceOutlines(cells))
            corners.push_back(outline.size());
        EXPECT_EQ(corners, expected) << name;
    }
    // Compares the points themselves, so the starting corner and the direction count too.
    EXPECT_EQ(TraceOutlines({5 + 7 * 62}).at(0), (Outline{{1920, 1792}, {1888, 1776}, {1920, 1760}, {1952, 1776}}));
}

TEST(Grid, FadesTowardsTheBorderAndInRegions)
{
    Driver game;
    AllowComplaints();
    const auto map = MakeMap({Record(1, c_grove, {20, 20}), Record(2, c_grove, {58, 58}), Record(3, c_hut, {40, 40})});
    const engine::RefPtr<GridNode> grid(GridNode::create());
    grid->SetMap(map.get(), false);
    grid->setOpacity(255);
    // Away from buildings, cells with an odd x + y stay clear: 3, 31 gets 0.2, but 3, 30 gets 0.
    // The even ones fade to 0 at the border. On the hut both kinds show, with 0.45 and 0.4.
    const std::tuple<int, int, float> alphas[] = {{0, 30, 0},      {1, 31, 0.1f},  {2, 30, 0.198f}, {3, 31, 0.2f},
                                                  {3, 30, 0},      {21, 21, 0.1f}, {23, 23, 0},     {61, 61, 0},
                                                  {40, 40, 0.45f}, {40, 41, 0.4f}};
    for (const auto& [x, y, alpha] : alphas)
        EXPECT_FLOAT_EQ(grid->GetCellColor(x, y).a, alpha) << x << ", " << y;
}

TEST(Background, FitsAroundWhatWasBuilt)
{
    Driver game;
    // The mine at 20, 25 gives a rectangle that begins three cells earlier, at 17, 22; the oak
    // does not widen it. Huts in the corners show that the margin stops at the map's edge.
    const std::tuple<std::vector<BuildingInfo>, Rect, Rect> cases[] = {
        {{Record(1, c_mine, {20, 25}), Record(2, c_oak, {50, 50})}, {17, 22, 9, 9}, {1280, 784, 1088, 800}},
        {{}, {0, 0, 3, 3}, {1632, 1600, 704, 608}},
        {{Record(1, c_hut, {0, 0}), Record(2, c_hut, {60, 60})}, {0, 0, 62, 62}, {-256, -288, 4480, 2496}},
    };
    for (const auto& [records, cells, points] : cases)
    {
        const auto* background = CompositeBackground::CreateFitBG(MakeMap(records)->GetObjectIterator(true).get());
        EXPECT_EQ(background->GetIsoRect(), cells);
        EXPECT_EQ(background->GetRect(), points);
    }
}

TEST(Background, WithoutPicturesTheCameraStillFindsTheCastle)
{
    Driver game("beginner", LayOut);
    AllowComplaints("bg_2");
    auto& frames = engine::SpriteFrameCache::instance();
    // Keeps the frame alive while it is out of the cache, so that it can be put back for whoever
    // needs it next.
    const engine::RefPtr<engine::SpriteFrame> tile(frames.get("bg_2.png"));
    frames.remove("bg_2.png");
    HomeMapLayer* layer = HomeMapLayer::createWithMap(gc()->GetHomeMap());
    layer->SetUserBackground();
    frames.add("bg_2.png", tile.get());
    EXPECT_EQ(layer->scale(), 1);
    EXPECT_EQ(layer->position(), layer->PositionOfIso({29, 29}));
}

TEST(MapLayer, CarriesWhatSticksAndMarksTargetsOnceASecond)
{
    Driver game("beginner", LayOut);
    Map& map = *gc()->GetHomeMap();
    std::vector<std::shared_ptr<GameUnit>> units;
    for (int id = 9000; id < 9003; ++id)
    {
        units.push_back(std::make_shared<GameUnit>(500, 0));
        units.back()->SetServerId(id);
        map.AddObject(units.back());
    }
    const GameUnit &rider = *units[0], &first = *units[1], &second = *units[2];
    // Moves the carrier and compares depths: the rider's view shares the carrier's z only while it
    // is stuck to it.
    const auto ridesWith = [&](const GameUnit& carrier, Vec2 cell) {
        map.ModifyUnit(&carrier).SetIsoPos(cell);
        return Layer().GetObjectView(&rider)->z() == Layer().GetObjectView(&carrier)->z();
    };
    Layer().Stick(rider, first);
    Layer().Stick(rider, second);
    EXPECT_TRUE(ridesWith(first, {10, 10}));
    EXPECT_FALSE(ridesWith(second, {20, 20})) << "the first holds";
    Layer().Unstick(rider);
    EXPECT_FALSE(ridesWith(first, {15, 15}));

    const auto isMarked = [&](const GameUnit& target) {
        const engine::Node& effects = *Layer().GetLayer(MapZOrder::Effects);
        const size_t before = effects.childCount();
        Layer().NewUnitTarget(rider, target);
        return effects.childCount() > before;
    };
    EXPECT_TRUE(isMarked(first));
    game.Wait(0.9s);
    // The refused mark must not start the second anew: 0.9 + 0.2 seconds after the first mark the
    // target can be marked again. The other target has a time of its own.
    EXPECT_FALSE(isMarked(first));
    EXPECT_TRUE(isMarked(second));
    game.Wait(0.2s);
    EXPECT_TRUE(isMarked(first));
}
