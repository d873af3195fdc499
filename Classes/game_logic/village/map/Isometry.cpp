#include "game_logic/village/map/Isometry.h"

#include "game_logic/controller/GameController.h"

engine::Vec2 Isometry::IsoPositionFor(const engine::Vec2& point)
{
    const float across = point.x / c_tileWidth;
    const float up = point.y / c_tileHeight;
    return {std::trunc(across - up + c_cells / 2), std::trunc(c_cells + c_cells / 2 - across - up)};
}

void Isometry::ClampIsoPos(engine::Vec2& cell, int width, int height)
{
    const int border = gc()->GetGameLib()->GetMapBorderSize();
    const auto clamp = [border](float value, int size) {
        return std::min(std::max(std::trunc(value), float(border)), float(c_cells - border - size));
    };
    cell = {clamp(cell.x, width), clamp(cell.y, height)};
}

std::string Isometry::GetDirectionString(const engine::Vec2& direction)
{
    const bool left = direction.y >= direction.x;
    const bool bottom = direction.y >= -direction.x;
    return {left ? 'L' : 'R', bottom ? 'B' : 'T'};
}
