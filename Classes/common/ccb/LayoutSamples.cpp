/*
 * Draws a grid of three by three sample nodes over the running scene, so that the alignments of
 * DoLayout can be compared by eye. The two public functions wrap their resize mode in a function,
 * which Show calls on a fresh set of rectangles for each pair of alignments. Show then frames the
 * node and puts it into its cell. The canvas holding it all removes itself at a touch.
 */
#include "common/ccb/LayoutSamples.h"

#include "common/ccb/Layout.h"
#include "common/utils/Random.h"
#include "common/utils/scene/NodeUtils.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/DrawNode.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"

#include <functional>

using engine::Color4F;
using engine::DrawNode;
using engine::Node;
using engine::Size;
using engine::Vec2;

namespace Layout
{
namespace
{
constexpr int c_onTop = 100000;
constexpr float c_spacing = 10;

struct Rectangles
{
    int count;
    int minimum;
    int maximum;

    // Without a real range the minimum is used as it is, and RandRange isn't asked.
    float RandomSide() const { return float(maximum > minimum ? RandRange(minimum, maximum) : minimum); }

    Node* Create() const
    {
        Node* node = Node::create();
        for (int i = 0; i < count; ++i)
        {
            DrawNode* rectangle = DrawNode::create();
            rectangle->setContentSize({RandomSide(), RandomSide()});
            // Rising positions on both axes give DoLayout, which sorts by position, a definite
            // order for rows and columns alike.
            rectangle->setPosition(float(i), float(i));
            rectangle->drawSolidRect({}, Vec2(rectangle->contentSize()), Color4F::Red);
            node->addChild(rectangle);
        }
        return node;
    }
};

Node* CreateCanvas()
{
    Node* canvas = engine::ColorLayer::create(engine::Color4B::White);
    auto* listener = engine::OneByOneListener::create();
    // Returning true claims the touch, and with swallow set it goes no further, so closing the
    // picture doesn't also press something beneath.
    listener->began = [canvas](engine::Touch*, engine::Event*) {
        canvas->removeFromParent();
        return true;
    };
    listener->swallow = true;
    engine::TouchDispatcher::instance().addWithNode(listener, canvas);
    return canvas;
}

/// Shows a node for each alignment, after `layOut` has laid it out.
void Show(const Rectangles& rectangles,
          const std::function<void(Node*, HorizontalAlignment, VerticalAlignment)>& layOut, bool markPositions)
{
    engine::Scene* scene = engine::Director::instance().runningScene();
    if (!scene)
        return;
    Node* canvas = CreateCanvas();
    scene->addChild(canvas, c_onTop);
    const Size screen = engine::Director::instance().visibleSize();
    for (int row = 0; row < 3; ++row)
    {
        for (int column = 0; column < 3; ++column)
        {
            Node* node = rectangles.Create();
            // Rows go from Left at the top to Right at the bottom. Columns count the enum down:
            // column 0 gives 2, Top, and column 2 gives 0, Bottom.
            layOut(node, HorizontalAlignment(row), VerticalAlignment(2 - column));
            // The marks are made and added only after the layout: they need the final size, and as
            // a child they would otherwise be lined up too.
            DrawNode* marks = DrawNode::create();
            DrawRect(marks, {{}, node->contentSize()}, Color4F::Blue);
            if (markPositions)
                marks->drawSolidCircle(node->anchorInPoints(), 2, 12, Color4F::Green);
            node->addChild(marks);
            // On a screen of 800 by 600, row 0 and column 0 lie at (200, 450), row 2 and column 2
            // at (600, 150).
            node->setPosition(screen.width * 0.25f * float(column + 1), screen.height * 0.25f * float(3 - row));
            canvas->addChild(node);
        }
    }
}
} // namespace

void CreateTestResize(int count, int minimum, int maximum, bool vertical)
{
    const auto layOut = [vertical](Node* node, HorizontalAlignment h, VerticalAlignment v) {
        // The anchor follows the alignment, for example (1, 1) for Right and Top, and the green
        // dot shows where it ends up.
        node->setAnchor({float(h) * 0.5f, float(v) * 0.5f});
        // False converts to Horizontal and true to Vertical.
        DoLayout(node, Direction(vertical), h, v, ResizeBehavior::ResizeParent, c_spacing);
    };
    Show({count, minimum, maximum}, layOut, true);
}

void CreateTestLeave(int count, int minimum, int maximum, bool fill, bool vertical)
{
    const auto layOut = [=](Node* node, HorizontalAlignment h, VerticalAlignment v) {
        // Leaves room to see the alignment. With maximum 40 and three rectangles the node is 180
        // long and 60 thick, while the row takes at most 3 * 40 + 2 * 10 = 140. The size must be
        // set before DoLayout, which reads it in both modes.
        const float side = 1.5f * float(maximum);
        node->setAnchor({0.5f, 0.5f});
        node->setContentSize(vertical ? Size(side, side * float(count)) : Size(side * float(count), side));
        DoLayout(node, Direction(vertical), h, v, fill ? ResizeBehavior::FillParent : ResizeBehavior::KeepParent,
                 c_spacing);
    };
    Show({count, minimum, maximum}, layOut, false);
}
} // namespace Layout
