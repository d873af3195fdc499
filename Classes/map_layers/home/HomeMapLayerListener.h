#pragma once

#include "engine/base/Geometry.h"

#include <functional>
#include <string>
#include <vector>

class GameBuilding;

/// What the home GUI asks of its map.
class HomeMapLayerListener
{
public:
    virtual ~HomeMapLayerListener() = default;

    /// Has the player place a new building. It first stands at a free place near the castle, which the camera shows.
    /// Null for an unknown type.
    virtual GameBuilding* AddBuildingGizmo(int typeId) = 0;
    /// Has the player place a new building. It first stands on the first of the cells that is free, else at any free
    /// place. Null for an unknown type.
    virtual GameBuilding* AddBuildingGizmo(int typeId, const std::vector<engine::Vec2>& candidates) = 0;
    /// Drops the new building, or whatever else is selected.
    virtual void CleanTempObject() = 0;
    virtual bool IsInNewBuildingMode() const = 0;

    // A reward jumps out of the building that was last collected from, and waits for a tap.
    /// Shows the golden key. A tap on it fires GuiSignals::m_goldenKey.
    virtual void RunNewbieCloverAnimation() = 0;
    virtual void RunEventCloverAnimation(std::function<void()> onTap, const std::string& cloverName) = 0;
};
