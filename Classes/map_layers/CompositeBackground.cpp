#include "map_layers/CompositeBackground.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/ImageUtils.h"
#include "engine/render/Sprite.h"

using engine::Size;
using engine::Sprite;
using engine::Vec2;

namespace
{
constexpr Vec2 c_homeOrigin{-32, -176}; // of the lower left corner, in the map layer

Size SizeOf(const Sprite* tile)
{
    return tile ? tile->contentSize() : Size();
}
} // namespace

/// Four tiles: 1 and 2 above, 3 and 4 below.
bool CompositeBackground::init()
{
    if (!Layer::init())
        return false;
    for (const char* list : {"bg0_pkm.sfli", "bg1_pkm.sfli", "bg2_pkm.sfli"})
        SFLI::FrameLoader::Instance().LoadFile(list);

    Sprite* const upperLeft = utils::image::CreateSpriteWithId("bg_1.png");
    Sprite* const upperRight = utils::image::CreateSpriteWithId("bg_2.png");
    Sprite* const lowerLeft = utils::image::CreateSpriteWithId("bg_3.png");
    Sprite* const lowerRight = utils::image::CreateSpriteWithId("bg_4.png");
    const auto place = [this](Sprite* tile, float x, float y) {
        tile->setAnchor({0, 0});
        tile->setPosition(c_homeOrigin + Vec2(x, y));
        addChild(tile);
    };
    if (upperLeft && lowerLeft)
    {
        place(upperLeft, 0, SizeOf(lowerLeft).height);
        place(lowerLeft, 0, 0);
    }
    if (upperRight && lowerRight)
    {
        const float x = SizeOf(upperLeft ? upperLeft : upperRight).width;
        place(upperRight, x, SizeOf(lowerRight).height);
        place(lowerRight, x, 0);
    }
    if (upperLeft && upperRight && lowerRight)
        m_rect = {c_homeOrigin.x, c_homeOrigin.y, SizeOf(upperLeft).width + SizeOf(upperRight).width,
                  SizeOf(upperRight).height + SizeOf(lowerRight).height};
    return true;
}
