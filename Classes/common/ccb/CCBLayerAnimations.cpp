/*
 * Animates a window's opening and closing, and fits nodes to the screen's size. With a push source
 * the window grows out of the source's corner and travels to the nearest screen corner, and
 * closing goes back the same way; without one it grows and shrinks by itself. Both need the GUI
 * layer above for the screen's size. FillBackgound and AlignRight calculate in world coordinates
 * and convert back into the parent's.
 */
#include "common/ccb/CCBElement.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/scene/Director.h"

using engine::ScaleTo;
using engine::Size;
using engine::Vec2;

namespace
{
constexpr float c_openingTime = 0.5f;
constexpr float c_closingTime = 0.35f;
constexpr float c_smallScale = 0.1f;

/// The scale that gives a length the wanted one; the old scale when it has none.
float ScaleFor(float wanted, float length, float old)
{
    return length != 0 ? wanted / length : old;
}
} // namespace

/// The corner of the push source that faces the nearest corner of the screen.
struct CCBLayer::SourceCorner
{
    Vec2 side;   // 0 or 1 on each axis
    Vec2 place;  // of the source's corner
    Vec2 target; // the screen's corner
    Vec2 scale;  // makes the window as large as the source
};

// On a screen of 1000 by 600, a source with its middle at (900, 100) gives the side (1, 0) and the
// target (1000, 0). A source 100 wide and a window 400 wide give a horizontal scale of 0.25.
CCBLayer::SourceCorner CCBLayer::FindSourceCorner(const Size& screen) const
{
    const Size source = m_pushSource->contentSize();
    const Vec2 middle = m_pushSource->toWorld({source.width / 2, source.height / 2});
    SourceCorner corner;
    corner.side = {middle.x > screen.width / 2 ? 1.0f : 0.0f, middle.y > screen.height / 2 ? 1.0f : 0.0f};
    corner.place = m_pushSource->toWorld({source.width * corner.side.x, source.height * corner.side.y});
    corner.target = {screen.width * corner.side.x, screen.height * corner.side.y};
    corner.scale = {ScaleFor(source.width, contentSize().width, scaleX()),
                    ScaleFor(source.height, contentSize().height, scaleY())};
    return corner;
}

void CCBLayer::AnimateOpening()
{
    const CCBLayer* gui = FindGuiLayer();
    if (!gui)
        return;
    const Size screen = gui->contentSize();
    // The positions below say where the anchor lies, so it must not be ignored.
    setIgnoreAnchorForPosition(false);
    if (!m_pushSource)
    {
        setAnchor({0.5f, 0.5f});
        setPosition(screen.width / 2, screen.height / 2);
        setScale(c_smallScale);
        runAction(engine::easeBackOut(ScaleTo::create(c_openingTime, 1)));
        return;
    }
    const SourceCorner corner = FindSourceCorner(screen);
    // The anchor is the window's corner on the same side, so this corner sits on the source's and
    // ends exactly in the screen's while the window grows to full size.
    setAnchor(corner.side);
    setPosition(corner.place);
    setScale(corner.scale.x, corner.scale.y);
    runAction(engine::easeBackOut(ScaleTo::create(c_openingTime, 1)));
    runAction(engine::easeBackOut(engine::MoveTo::create(c_openingTime, corner.target)));
}

void CCBLayer::AnimateClosing()
{
    const CCBLayer* gui = FindGuiLayer();
    if (!gui)
        return Close();
    // No anchor is set here: the window shrinks about the one it has, normally from
    // AnimateOpening.
    if (m_pushSource)
    {
        const SourceCorner corner = FindSourceCorner(gui->contentSize());
        runAction(engine::easeBackOut(engine::MoveTo::create(c_closingTime, corner.place)));
        runAction(engine::easeExponentialInOut(ScaleTo::create(c_closingTime, corner.scale.x, corner.scale.y)));
    }
    else
    {
        runAction(engine::easeBackIn(ScaleTo::create(c_closingTime, c_smallScale)));
    }
    // Runs beside the animations and waits as long as they take, so the window closes when they
    // are done.
    runAction(
        engine::Sequence::create(engine::Delay::create(c_closingTime), engine::Call::create([this] { Close(); })));
    // The corner is already worked out, so the source needn't be held any longer.
    m_pushSource.reset();
}

void CCBLayer::FillBackgound(Node* node)
{
    if (!node || !node->parent())
        return;
    const Size screen = engine::Director::instance().visibleSize();
    // On a screen 1000 wide this spans from -100 to 1100. Converting both corners makes up for the
    // parent's own place and scale: a node 600 wide in an unscaled parent gets the scale 2.
    const Vec2 from = node->parent()->toNode({-0.1f * screen.width, -0.1f * screen.height});
    const Vec2 to = node->parent()->toNode({1.1f * screen.width, 1.1f * screen.height});
    node->setAnchor({0, 0});
    node->setIgnoreAnchorForPosition(false);
    node->setPosition(from);
    node->setScale(ScaleFor(to.x - from.x, node->contentSize().width, node->scaleX()),
                   ScaleFor(to.y - from.y, node->contentSize().height, node->scaleY()));
}

void CCBLayer::AlignRight(Node* node)
{
    if (!node || !node->parent())
        return;
    // The distance from the window's right edge to the screen's: 200 for an edge at 1000 on a
    // screen 1200 wide. The node moves from where it stands, so each further call adds the gap
    // again.
    const float gap = engine::Director::instance().visibleSize().width - toWorld(Vec2(contentSize())).x;
    Vec2 place = node->parent()->toWorld(node->position());
    place.x += gap;
    node->setPositionX(node->parent()->toNode(place).x);
}
