/*
 * Covers the content size with copies of the picture, row by row from the trim origin, and cuts
 * the last column and row to what is left.
 */
#include "common/engine_extras/TileSprite.h"

#include "common/utils/Assert.h"

#include <algorithm>

void TileSprite::AddPieces()
{
    constexpr float mostTiles = 100'000; // ten screens full of single points
    const engine::Size tile = textureRect().size();
    const engine::Size size = contentSize();
    if (!QX_ASSERT(size.width / tile.width * (size.height / tile.height) < mostTiles, "%g x %g is too much to be tiled",
                   double(size.width), double(size.height)))
        return;

    const engine::Vec2 start = trimOrigin();
    for (float y = start.y; y < size.height; y += tile.height)
    {
        const float height = std::min(tile.height, size.height - y);
        for (float x = start.x; x < size.width; x += tile.width)
        {
            const float width = std::min(tile.width, size.width - x);
            // With tiles 64 wide, a last column of 36 shows the picture from 0 to 0.5625; a last
            // row 16 high shows 0.75 to 1.
            AddPiece({0, 1 - height / tile.height}, {width / tile.width, 1}, {x, y, width, height});
        }
    }
}
