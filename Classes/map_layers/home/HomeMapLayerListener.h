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

    // The player begins to place a new building; null for an unknown type.
    /// At a free place near the castle, which the camera then shows.
    virtual GameBuilding* AddBuildingGizmo(int typeId) = 0;
    /// At the first of these cells that is free, else at any free place.
    virtual GameBuilding* AddBuildingGizmo(int typeId, const std::vector<engine::Vec2>& candidates) = 0;
    /// Drops it, or whatever else is selected.
    virtual void CleanTempObject() = 0;
    virtual bool IsInNewBuildingMode() const = 0;

    // A reward jumps out of the building that was last collected from, and waits for a tap.
    /// The golden key; its tap fires GuiSignals::m_goldenKey.
    virtual void RunNewbieCloverAnimation() = 0;
    virtual void RunEventCloverAnimation(std::function<void()> onTap, const std::string& cloverName) = 0;
};
