/*
 * Runs the layout helpers over plain nodes and compares the bounding boxes with rectangles worked
 * out by hand. Parent builds a node with children of given sizes, a test lays them out, and
 * BoxesIn reads the boxes back in the order of the children. Y grows upwards. The last test takes
 * pictures of the samples, which is why it needs a Stage.
 */
#include "common/ccb/LayoutSamples.h"
#include "common/ccb/StackLayout.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;
using Layout::Direction;
using Layout::HorizontalAlignment;
using Layout::ResizeBehavior;
using Layout::VerticalAlignment;

namespace
{
struct Box
{
    float width;
    float height;
};

/// Children side by side, in their order.
Node* Parent(const Size& size, std::initializer_list<Box> boxes)
{
    Node* parent = Node::create();
    parent->setContentSize(size);
    for (const Box& box : boxes)
    {
        Node* child = Node::create();
        child->setContentSize({box.width, box.height});
        // The index as x, 0 for the first child and 1 for the second, marks an untouched position:
        // a box still at x 1 shows that a layout left that child or that axis alone.
        child->setPositionX(float(parent->childCount()));
        parent->addChild(child);
    }
    return parent;
}

std::vector<Rect> BoxesIn(const Node* parent)
{
    std::vector<Rect> result;
    for (const auto& child : parent->children())
        result.push_back(child->boundingBox());
    return result;
}

using Boxes = std::vector<Rect>;

template <class T>
void Fill(T& layout, const Node* parent)
{
    for (const auto& child : parent->children())
        layout.AddItem(child.get());
}
} // namespace

TEST(Placing, PutsANodeIntoItsParent)
{
    Node* parent = Parent({100, 50}, {{20, 10}});
    Node* child = parent->children()[0].get();
    Layout::AlignInParent(child, {Layout::HAlign::Right, Layout::VAlign::Top});
    EXPECT_EQ(child->boundingBox(), Rect(80, 40, 20, 10));
    Layout::AlignInParent(child, Layout::VAlign::Bottom);
    EXPECT_EQ(child->boundingBox(), Rect(40, 0, 20, 10));
    // The point at 0, 0.5 of the rectangle is (100, 220), and the node's own corner at 0, 0 goes
    // there.
    Layout::PositionInRect(child, {100, 200, 40, 40}, {0, 0.5f}, {0, 0});
    EXPECT_EQ(child->boundingBox(), Rect(100, 220, 20, 10));

    Layer* layer = Layer::create(); // placed by its corner, until now
    Layout::AddAndCenterInParent(parent, layer);
    EXPECT_EQ(layer->boundingBox().center(), Vec2(50, 25));
}

TEST(Placing, ReportsWhatItCannotDo)
{
    Node* alone = Parent({10, 10}, {});
    alone->setPosition(7, 7);
    EXPECT_NE(logOf([&] { Layout::CenterInParent(alone); }).find("Must have parent for this operation!"),
              std::string::npos);
    EXPECT_EQ(alone->position(), Vec2(7, 7));
    EXPECT_NE(logOf([&] {
                  Layout::AlignInArea(alone, {0, 10}, Layout::HAlign::Left);
              }).find("valid width"),
              std::string::npos);
    EXPECT_EQ(logOf([&] { Layout::CenterInArea(alone, {}); }), "");
    EXPECT_EQ(logOf([&] { Layout::AddAndCenterInParent(alone, nullptr); }), "");
    Layout::AddColorLayer(nullptr, {}, 0);
    alone->setContentSize({0, 10});
    Layout::AddColorLayer(alone, {}, 0);
    EXPECT_EQ(alone->childCount(), 0u);
}

TEST(Stacks, TakeTheRoomTheyNeed)
{
    Node* parent = Parent({}, {{10, 20}, {30, 40}});
    // Each run takes a new stack but the same nodes, so the result must not depend on where the
    // run before left them.
    const auto run = [parent](const std::function<void(Layout::StackLayoutFree&)>& setUp) {
        Layout::StackLayoutFree stack;
        Fill(stack, parent);
        stack.SetRegularOffset(5, 2);
        setUp(stack);
        stack.DoLayout();
        return stack.GetSize();
    };
    // Along the row 5 + 10 + 5 + 30 + 5 = 55, across it 40 + 2 + 2 = 44. The smaller child is
    // centred at (44 - 20) / 2 = 12.
    EXPECT_EQ(run([](auto&) {}), Size(55, 44));
    EXPECT_EQ(BoxesIn(parent), Boxes({{5, 12, 10, 20}, {20, 2, 30, 40}}));
    // The gap before child 1 becomes 8 in place of 5, so it starts at 5 + 10 + 8 = 23. Reversed,
    // that gap stays between the two: 5 + 30 + 8 = 43.
    EXPECT_EQ(run([](auto& stack) { stack.SetSpecialOffset(1, 8, 2); }), Size(58, 44));
    EXPECT_EQ(BoxesIn(parent)[1].x, 23);
    EXPECT_EQ(run([](auto& stack) {
                  stack.SetSpecialOffset(1, 8, 2);
                  stack.SetDirection(Direction::Horizontal, true);
              }),
              Size(58, 44));
    EXPECT_EQ(BoxesIn(parent), Boxes({{43, 12, 10, 20}, {5, 2, 30, 40}}));
    // A column is filled from the top: 66 - 2 - 20 = 44 for the first child. The fixed 100 is the
    // whole width, without a side offset of 5.
    EXPECT_EQ(run([](auto& stack) {
                  stack.SetDirection(Direction::Vertical);
                  stack.SetAlign(Layout::HAlign::Right);
                  stack.SetFixedDimension(100);
              }),
              Size(100, 66));
    EXPECT_EQ(BoxesIn(parent), Boxes({{90, 44, 10, 20}, {70, 2, 30, 40}}));

    Layout::StackLayoutFree empty;
    empty.SetRegularOffset(5, 2);
    empty.SetFixedDimension(100);
    empty.DoLayout();
    EXPECT_EQ(empty.GetSize(), Size(5, 0));
}

TEST(Stacks, SpreadOverAnArea)
{
    struct Case
    {
        Size area;
        Direction direction;
        bool reversed;
        bool fromEdges;
        Boxes boxes;
    };
    // The first area has 60 points to spare: three gaps of 20, or one of 60 when the outer ones
    // are ignored. In the last area 20 - 40 makes a gap of -20, so the children overlap. A column
    // leaves x at Parent's 0 and 1.
    const Case cases[] = {
        {{100, 50}, Direction::Horizontal, false, false, {{20, 20, 10, 10}, {50, 10, 30, 30}}},
        {{100, 50}, Direction::Horizontal, false, true, {{0, 20, 10, 10}, {70, 10, 30, 30}}},
        {{100, 50}, Direction::Horizontal, true, false, {{70, 20, 10, 10}, {20, 10, 30, 30}}},
        {{50, 100}, Direction::Vertical, false, false, {{0, 70, 10, 10}, {1, 20, 30, 30}}},
        {{50, 100}, Direction::Vertical, true, false, {{0, 20, 10, 10}, {1, 50, 30, 30}}},
        {{20, 50}, Direction::Horizontal, false, true, {{0, 20, 10, 10}, {-10, 10, 30, 30}}},
    };
    for (const Case& test : cases)
    {
        Node* parent = Parent({}, {{10, 10}, {30, 30}});
        Layout::StackLayoutAdaptive stack(test.area);
        Fill(stack, parent);
        stack.SetDirection(test.direction, test.reversed);
        stack.SetIgnoreOutOffset(test.fromEdges);
        stack.DoLayout();
        EXPECT_EQ(BoxesIn(parent), test.boxes);
    }
    Node* one = Parent({}, {{10, 10}});
    Layout::StackLayoutAdaptive stack({100, 10});
    Fill(stack, one);
    stack.SetIgnoreOutOffset(true);
    stack.DoLayout();
    EXPECT_EQ(BoxesIn(one), Boxes({{0, 0, 10, 10}}));
}

TEST(Children, StandInRowsAndColumns)
{
    Node* row = Parent({200, 100}, {{10, 8}, {50, 50}, {20, 12}});
    // A hidden child takes neither room nor a gap, 10 + 5 + 20 = 35, and keeps its place.
    row->children()[1]->setVisible(false);
    Layout::LayoutChildren(HorizontalAlignment::Left, row, 5);
    EXPECT_EQ(row->contentSize(), Size(35, 12));
    EXPECT_EQ(BoxesIn(row), Boxes({{0, 2, 10, 8}, {1, 0, 50, 50}, {15, 0, 20, 12}}));

    const auto layOut = [](Node* node, ResizeBehavior resize, Direction direction = Direction::Horizontal) {
        Layout::DoLayout(node, direction, HorizontalAlignment::Right, VerticalAlignment::Top, resize, 5);
        return BoxesIn(node);
    };
    EXPECT_EQ(layOut(Parent({100, 40}, {{10, 10}, {30, 30}}), ResizeBehavior::KeepParent),
              Boxes({{55, 30, 10, 10}, {70, 10, 30, 30}}));
    // Each child gets 60 / 2 = 30 spare points, half of them on either side: 15, then 30 between
    // the two, then 15.
    EXPECT_EQ(layOut(Parent({100, 40}, {{10, 10}, {30, 30}}), ResizeBehavior::FillParent),
              Boxes({{15, 30, 10, 10}, {55, 10, 30, 30}}));
    // This column grows upwards, unlike the stacks: the last child ends at the top, the first lies
    // below it at 70 - 5 - 10 = 55.
    EXPECT_EQ(layOut(Parent({40, 100}, {{10, 10}, {30, 30}}), ResizeBehavior::KeepParent, Direction::Vertical),
              Boxes({{30, 55, 10, 10}, {10, 70, 30, 30}}));

    Node* even = Parent({100, 50}, {{10, 10}, {30, 30}});
    Layout::LayoutChildrenEvenly(even);
    EXPECT_EQ(BoxesIn(even), Boxes({{20, 20, 10, 10}, {50, 10, 30, 30}}));
}

TEST(Children, AreEnclosedWithoutMovingOnTheScreen)
{
    Node* node = Parent({10, 10}, {{10, 4}});
    Node* child = node->children()[0].get();
    child->setPosition(-5, 0);
    node->setAnchor({0.5f, 0.5f});
    node->setPosition(100, 100);
    node->setScale(2);
    const Vec2 before = child->toWorld({});
    // The child spans -5 to 5 and the node 0 to 10, together 15. The child's corner is at 100 + 2
    // * (-5 - 5) = 80 on the screen; as it moves to 0 inside, the node must go 10 to the left.
    Layout::UpdateContentSizeByChildren(node);
    EXPECT_EQ(node->contentSize(), Size(15, 10));
    EXPECT_EQ(node->anchorInPoints(), Vec2(5, 5));
    EXPECT_EQ(child->position(), Vec2(0, 0));
    EXPECT_EQ(child->toWorld({}), before);

    Node* flat = Parent({}, {{10, 0}}); // no height to take parts of
    flat->setAnchor({0.5f, 0.5f});
    // The anchor becomes points divided by size, 0 / 10 across. A height of 0 cannot divide, so
    // 0.5 stays.
    Layout::UpdateContentSizeByChildren(flat);
    EXPECT_EQ(flat->contentSize(), Size(10, 0));
    EXPECT_EQ(flat->anchor(), Vec2(0, 0.5f));
}

TEST(Samples, ShowAndGoAtATouch)
{
    Stage stage;
    Layout::CreateTestResize(4, 10, 40, false);
    stage.step();
    stage.shot("resize");
    stage.tap({5, 5});
    EXPECT_EQ(stage.scene().childCount(), 0u);
    Layout::CreateTestLeave(3, 20, 20, true, true);
    stage.step();
    stage.shot("fill");
}
