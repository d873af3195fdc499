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

/// Selects what the player may arrange. For the editor and for visits.
MapLayerObjectSelector CreateCommonSelector(const GameBuilding& building, IHomeMapLayerSelectorListener& listener);
/// For the player's own village: also serves regions, the chest, the cart, the port and buildings that open a window.
MapLayerObjectSelector CreateHomeSelector(const GameBuilding& building, IHomeMapLayerSelectorListener& listener);
