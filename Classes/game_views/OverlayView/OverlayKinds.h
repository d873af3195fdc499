#pragma once

#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_views/OverlayView/IOverlayFactory.h"

#include <span>

// What the sources of the factories share.

/// A name of the design data, and the factory that it stands for.
struct OverlayKind
{
    template <class Factory>
    static constexpr OverlayKind Of(std::string_view name)
    {
        return {name, [](const JsonValue& params) -> std::shared_ptr<IOverlayFactory> {
                    if constexpr (std::is_constructible_v<Factory, const JsonValue&>)
                        return std::make_shared<Factory>(params);
                    else
                        return std::make_shared<Factory>();
                }};
    }

    std::string_view name;
    std::shared_ptr<IOverlayFactory> (*make)(const JsonValue& params);
};

using OverlayKinds = std::span<const OverlayKind>;

OverlayKinds SceneOverlayKinds();
OverlayKinds ProgressOverlayKinds();
OverlayKinds TextOverlayKinds();
OverlayKinds BubbleOverlayKinds();
OverlayKinds HintOverlayKinds();

namespace BuildingOverlayHelper
{
/// The building that the controller belongs to. Not for the controller of a unit.
inline const GameBuilding& GetBuilding(const OverlayController& controller)
{
    return static_cast<const GameBuilding&>(controller.GetObject());
}

/// False for units.
bool HasClass(const OverlayController& controller, GameBuildingHelpers::Classes classes);
bool HasType(const OverlayController& controller, int typeId);

/// Finds a building on the home map; null when it is gone.
GameBuilding* FindBuilding(int serverId);
/// Selects a building as a tap on it would. Does nothing when it is gone.
void SelectBuilding(int serverId);
/// Flies the home map's camera close to a cell.
void FlyTo(const engine::Vec2& cell);
} // namespace BuildingOverlayHelper
