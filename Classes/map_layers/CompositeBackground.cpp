/*
 * Builds the scenery behind a map and works out the rectangle in which the camera may move. Each
 * factory function makes an empty layer and runs one builder on it. The land and the island load
 * their atlases, add pictures and derive m_rect from the sizes of these, while the fitted
 * background adds no pictures and projects a range of cells instead. Positions are in the layer's
 * points, except for the island's parts, which are relative to a shifted node.
 */
#include "map_layers/CompositeBackground.h"

#include "Crusade/CrusadeConstants.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/engine_extras/WaterShaderSprite.h"
#include "common/utils/scene/ImageUtils.h"
#include "engine/render/Sprite.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_logic/village/map/Isometry.h"

#include "schemas/buildings_generated.h"

#include <optional>

using engine::Rect;
using engine::Size;
using engine::Sprite;
using engine::Vec2;

namespace
{
constexpr Vec2 c_homeOrigin{-32, -176}; // of the lower left corner, in the map layer

// A missing tile counts as empty, so callers can ask without a check.
Size SizeOf(const Sprite* tile)
{
    return tile ? tile->contentSize() : Size();
}

/// Null without the clip.
engine::Node* AddLoop(engine::Node& parent, const char* model, const char* clip, int z)
{
    RSX::FlatPlayer* player = RSX::FlatPlayer::Create(model, clip);
    if (!player)
        return nullptr;
    parent.addChild(player, z);
    player->PlayCurrentAnimation(RSX::Player::Looped, 0);
    return player;
}

// The origin moves by the left and bottom margins, while the size grows by both sides. A 10 by 10
// rectangle at 0, 0 grown by 3 all round is 16 by 16 at -3, -3.
Rect Grown(const Rect& rect, float left, float bottom, float right, float top)
{
    return {rect.x - left, rect.y - bottom, rect.width + left + right, rect.height + bottom + top};
}
} // namespace

CompositeBackground* CompositeBackground::CreateBG()
{
    auto* background = engine::make<CompositeBackground>();
    background->AddLand();
    return background;
}

CompositeBackground* CompositeBackground::CreateFitBG(IGameObjectIterator* objects)
{
    if (!objects)
        return nullptr;
    auto* background = engine::make<CompositeBackground>();
    background->FitAround(*objects);
    return background;
}

CompositeBackground* CompositeBackground::CreateCrusadeBG()
{
    auto* background = engine::make<CompositeBackground>();
    background->AddIsland();
    return background;
}

/// Four tiles: 1 and 2 above, 3 and 4 below.
void CompositeBackground::AddLand()
{
    for (const char* list : {"bg0_pkm.sfli", "bg1_pkm.sfli", "bg2_pkm.sfli", "MapMarks_pkm.sfli"})
        SFLI::FrameLoader::Instance().LoadFile(list);

    Sprite* const upperLeft = utils::image::CreateSpriteWithId("bg_1.png");
    Sprite* const upperRight = utils::image::CreateSpriteWithId("bg_2.png");
    Sprite* const lowerLeft = utils::image::CreateSpriteWithId("bg_3.png");
    Sprite* const lowerRight = utils::image::CreateSpriteWithId("bg_4.png");
    // With the anchor in the lower left corner, x and y are the tile's offset from the corner of
    // the land.
    const auto place = [this](Sprite* tile, float x, float y) {
        tile->setAnchor({0, 0});
        tile->setPosition(c_homeOrigin + Vec2(x, y));
        addChild(tile);
    };
    // The upper tile rests on the lower one and needs its height, so a column appears with both or
    // not at all.
    if (upperLeft && lowerLeft)
    {
        place(upperLeft, 0, SizeOf(lowerLeft).height);
        place(lowerLeft, 0, 0);
    }
    if (upperRight && lowerRight)
    {
        // Without the upper left tile the right one's own width stands in, which keeps the column
        // in place if both are equally wide.
        const float x = SizeOf(upperLeft ? upperLeft : upperRight).width;
        place(upperRight, x, SizeOf(lowerRight).height);
        place(lowerRight, x, 0);
    }
    // The height comes from the right column, so the lower left tile isn't needed.
    if (upperLeft && upperRight && lowerRight)
        m_rect = {c_homeOrigin.x, c_homeOrigin.y, SizeOf(upperLeft).width + SizeOf(upperRight).width,
                  SizeOf(upperRight).height + SizeOf(lowerRight).height};

    // Needs m_rect, since the animation is placed at its upper left corner.
    if (Node* life = AddLoop(*this, "rsx/anims/BgMobile.rsaf", "animation", 0))
        life->setPosition(c_homeOrigin + Vec2(0, m_rect.height));
}

void CompositeBackground::FitAround(IGameObjectIterator& objects)
{
    using enum Lib::Buildings::Class;
    // Unset until the first building, because starting with an empty rectangle would pull the area
    // towards 0, 0.
    std::optional<Rect> built;
    ForEachBuilding(objects, [&](const GameBuilding& building) {
        if (!GameBuildingHelpers::BuildingHasOneOfClasses(building, {Background, Region, Nature}))
            built = building.GetFootprint().unite(built.value_or(building.GetFootprint()));
    });
    // Three cells of room on each side, cut off at the edge of the field. Without buildings the 3
    // by 3 cells at 0, 0 remain.
    const Rect cells =
        Grown(built.value_or(Rect()), 3, 3, 3, 3).intersection({0, 0, Isometry::c_cells, Isometry::c_cells});
    m_isoRect = cells;

    // On screen the cells form a diamond, and each side of its box comes from another corner: the
    // left from the least x and greatest y, the bottom from the greatest of both, the right from
    // the greatest x and least y, the top from the origin.
    const Vec2 lowerLeft(Isometry::PositionForIsoAt({cells.x, cells.maxY()}).x,
                         Isometry::PositionForIsoAt({cells.maxX(), cells.maxY()}).y);
    const Vec2 upperRight(Isometry::PositionForIsoAt({cells.maxX(), cells.y}).x,
                          Isometry::PositionForIsoAt(cells.origin()).y);
    // A box of 1000 by 500 points becomes 1512 by 1012.
    m_rect = Grown({lowerLeft, Size(upperRight - lowerLeft)}, 256, 288, 256, 224);
}

void CompositeBackground::AddIsland()
{
    for (const std::string list : Crusade::c_backgroundAtlases)
        SFLI::FrameLoader::Instance().LoadFile(list.ends_with(".sfli") ? list : list + "_pkm.sfli");

    Node* island = Node::create();
    island->setPosition(-800, -1100);
    addChild(island);
    std::optional<Rect> drawn;
    for (const auto& [model, clip] : {std::pair{"rsx/Crusade/bg1.rsaf", "bg_static"},
                                      {"rsx/Crusade/bg2.rsaf", "bg_static"},
                                      {"rsx/Crusade/bgAnim.rsaf", "bg_anim"}})
        if (const Node* part = AddLoop(*island, model, clip, 1))
            drawn = part->boundingBox().unite(drawn.value_or(part->boundingBox()));

    const Rect sea = Grown(drawn.value_or(Rect()), 900, 300, 800, 300);
    // The sea is measured in the island's points, so the island's position is added: a left edge
    // at -900 becomes -1700.
    m_rect = {sea.origin() + island->position(), sea.size()};
    // The camera's rectangle is set by now, so a missing picture costs only the backdrop and the
    // water.
    Sprite* backdrop = utils::image::CreateSpriteWithId("CPreBG.png");
    if (!backdrop)
        return;
    backdrop->setAnchor({0, 0});
    // Each direction has its own factor, so the picture fills the sea whatever its proportions.
    backdrop->setScale(sea.width / SizeOf(backdrop).width, sea.height / SizeOf(backdrop).height);
    backdrop->setPosition(sea.origin());
    island->addChild(backdrop);
    if (WaterShaderSprite* water = WaterShaderSprite::Create(backdrop, sea))
    {
        water->SetBattleParams();
        water->SetCulling({2700, 3300}, {2900, 200}, {200, 1800}, {5300, 1900});
        island->addChild(water);
    }
}
