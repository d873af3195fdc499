#include "common/utils/Random.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/map/MapListener.h"

#include <algorithm>
#include <optional>

using engine::Vec2;

namespace GameCore
{
namespace
{
constexpr int c_giftAmount = 3;
constexpr int c_maxDraws = 32;
constexpr float c_touchReach = 0.7f; // cells, at scale 1

/// A random cell inside the border on which no building stands; nothing when there is none.
std::optional<Vec2> DrawEmptyCell(const Map& map)
{
    const int first = gc()->GetGameLib()->GetMapBorderSize();
    const int end = Isometry::c_cells - first;
    if (first >= end)
        return {};

    for (int draw = 0; draw < c_maxDraws; ++draw)
    {
        const int x = RandRange(first, end);
        const int y = RandRange(first, end);
        if (map.IsCellEmpty(x, y))
            return Vec2(float(x), float(y));
    }

    std::vector<Vec2> empty;
    for (int y = first; y < end; ++y)
        for (int x = first; x < end; ++x)
            if (map.IsCellEmpty(x, y))
                empty.emplace_back(float(x), float(y));
    if (empty.empty())
        return {};
    return empty[size_t(RandRange(0, int(empty.size())))];
}
} // namespace

const Map::Remains* Map::GetRemainsAtPos(int x, int y, float scale) const
{
    const float reach = c_touchReach / scale;
    const auto found = std::ranges::find_if(m_remains, [&](const Remains& remains) {
        return std::abs(remains.x - float(x)) <= reach && std::abs(remains.y - float(y)) <= reach;
    });
    return found != m_remains.end() ? &*found : nullptr;
}

void Map::AddRemains(const std::vector<Vec2>& cells)
{
    m_remains.clear();
    for (const Vec2& cell : cells)
        m_remains.push_back({cell.x, cell.y, Remains::Type::Cemetery, 0});
    RecalculateCells();
}

void Map::AddObjectsRandom(size_t count, Remains::Type type)
{
    size_t present = 0;
    std::erase_if(m_remains, [&](const Remains& remains) { return remains.type == type && ++present > count; });

    for (Remains& remains : m_remains)
    {
        if (remains.type != type || IsCellEmpty(int(remains.x), int(remains.y)))
            continue;
        const Vec2 cell = DrawEmptyCell(*this).value_or(Vec2(remains.x, remains.y));
        remains.x = cell.x;
        remains.y = cell.y;
    }

    for (; present < count; ++present)
    {
        const std::optional<Vec2> cell = DrawEmptyCell(*this);
        if (!cell)
            break;
        m_remains.push_back({cell->x, cell->y, type, type == Remains::Type::DailyGift ? c_giftAmount : 0});
    }

    RecalculateCells();
    Notify([this](Listener& listener) { listener.LocalObjectsChanged(m_remains); });
}

void Map::ClearRemains(Remains::Type type)
{
    std::erase_if(m_remains, [type](const Remains& remains) { return remains.type == type; });
}
} // namespace GameCore
