#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

#include <vector>

class IGridOccupiedCells;

/// The map's cells as a chequerboard, with those that units keep off in orange. It fades out towards the map's border,
/// and is unseen until it gets an opacity. One draw call.
class GridNode final : public engine::Node
{
public:
    static GridNode* create() { return engine::make<GridNode>(); }
    GridNode() { setOpacity(0); }

    /// Sets whose cells are drawn; that object must outlive the drawing. With `skipRegions` the grid covers wild
    /// regions, else it fades out there.
    void SetMap(const IGridOccupiedCells* cells, bool skipRegions);
    void CellsChanged() { m_weights.clear(); }
    /// How a cell is drawn now.
    engine::Color4F GetCellColor(int x, int y);

    void draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags) override;

private:
    void Refresh();
    void Weigh();
    engine::Color4F ColorOf(int index, bool occupied) const;

    const IGridOccupiedCells* m_cells = nullptr;
    bool m_skipRegions = false;
    std::vector<float> m_weights; // by cell: how strongly it shows; empty when out of date
    std::vector<engine::Quad> m_quads;
    uint8_t m_quadsOpacity = 0;
    engine::QuadCommand m_command;
};
