#pragma once

#include <functional>

class GameBuilding;

/// The layer as its selectors see it. Null stands for no building.
class IHomeMapLayerSelectorListener
{
public:
    virtual ~IHomeMapLayerSelectorListener() = default;
    virtual void SelectBuilding(const GameBuilding* building) = 0;
    virtual void SetMoveArrowsVisible(const GameBuilding* building, bool visible) = 0;
};

/// What a tap on a building does; empty when nothing. Building and listener must outlive it.
using MapLayerObjectSelector = std::function<void()>;

/// Makes the selector of a building in the editor or on a visit. Only what the player may arrange has one.
MapLayerObjectSelector CreateCommonSelector(const GameBuilding& building, IHomeMapLayerSelectorListener& listener);
/// Makes the selector of a building at home, also of regions, the chest, the cart, the port and what opens a window.
MapLayerObjectSelector CreateHomeSelector(const GameBuilding& building, IHomeMapLayerSelectorListener& listener);
