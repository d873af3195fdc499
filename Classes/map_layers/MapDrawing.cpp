/*
 * Draws helpers on the map's isometric cells: bordered diamonds, the four arrows around a movable
 * building and a coloured grid. Shapes are reckoned in cells and turned into points by `Isometry`
 * just before they are used.
 */
#include "map_layers/MapDrawing.h"

#include "common/utils/scene/ImageUtils.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/render/DrawNode.h"
#include "engine/render/Sprite.h"
#include "game_logic/village/map/Isometry.h"

using namespace engine;

namespace
{
constexpr Vec2 c_arrowDirections[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}}; // in cells

/// A way in cells as one in points.
Vec2 RealPosForIso(const Vec2& cells)
{
    // The origin's own position is taken off, which leaves a pure offset that can be added
    // anywhere.
    return Isometry::PositionForIsoAt(cells) - Isometry::PositionForIsoAt({});
}

/// The picture points to the lower left.
Node* CreateArrow(const Vec2& direction)
{
    Node* holder = Node::create();
    Sprite* arrow = utils::image::CreateSpriteWithId("building_arrow_2.png");
    if (!arrow)
        return holder;
    holder->addChild(arrow);
    // Mirrors the one picture for all four ways: {0, 1} gives (1, 1), {0, -1} gives (-1, -1), {-1,
    // 0} gives (1, -1) and {1, 0} gives (-1, 1).
    arrow->setScale(direction.y - direction.x, direction.y + direction.x);
    arrow->setPosition(RealPosForIso(direction));

    const auto slide = [&](float cells, uint8_t opacity) {
        Action* move = MoveTo::create(ArrowNode::c_animTime, RealPosForIso(direction * cells));
        return Spawn::create(FadeTo::create(ArrowNode::c_animTime, opacity), easeIn(move, 0.62831855f));
    };
    // Only the arrow moves within its holder, so `SetupArrows` can place the holder without
    // disturbing the loop.
    arrow->runAction(RepeatForever::create(Sequence::create(slide(0.5f, 0), slide(1, 255))));
    return holder;
}
} // namespace

void DrawSquare(DrawNode* node, const Vec2& origin, const Size& size, const Color4F& fill, const Color4F& border)
{
    // The origin is cut to whole cells: from 2.7 with a width of 2, columns 2 and 3 are drawn.
    const Rect cells({std::trunc(origin.x), std::trunc(origin.y)}, size);
    for (float x = cells.x; x < std::trunc(cells.maxX()); ++x)
        for (float y = cells.y; y < std::trunc(cells.maxY()); ++y)
        {
            std::array<Vec2, 4> corners = {Vec2{x, y}, {x, y + 1}, {x + 1, y + 1}, {x + 1, y}};
            std::ranges::transform(corners, corners.begin(), Isometry::PositionForIsoAt);
            node->drawPolygon(corners.data(), corners.size(), fill, 1, border);
        }
}

bool ArrowNode::init()
{
    for (size_t i = 0; i < m_arrows.size(); ++i)
        addChild(m_arrows[i] = CreateArrow(c_arrowDirections[i]));
    setVisible(false);
    return Node::init();
}

void ArrowNode::SetupArrows(const Size& footprint, const Vec2& middle)
{
    // Maps -1 to the near edge, 1 to the far edge and 0 to the middle. On a 3 by 3 footprint the
    // arrow {0, 1} stands at (1.5, 3), and {-1, 0} at (0, 1.5).
    const auto along = [](float direction, float across) { return direction == 0 ? across : (direction + 1) / 2; };
    for (size_t i = 0; i < m_arrows.size(); ++i)
        m_arrows[i]->setPosition(RealPosForIso({along(c_arrowDirections[i].x, middle.x) * footprint.width,
                                                along(c_arrowDirections[i].y, middle.y) * footprint.height}));
}

bool IsoGrid::init()
{
    DrawNode* canvas = DrawNode::create();
    addChild(canvas);
    for (float x = 0; x < Isometry::c_cells; ++x)
        for (float y = 0; y < Isometry::c_cells; ++y)
        {
            const Vec2 part = Vec2(x, y) / Isometry::c_cells;
            DrawSquare(canvas, {x, y}, {1, 1}, {part.x, part.y, 0, 0.1f}, {1 - part.x, 1 - part.y, 1, 1});
        }
    return Layer::init();
}
