#include "engine/layout/Reader.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "map_layers/home/HomeMapLayer.h"

#include "schemas/buildings_generated.h"

#include <algorithm>

using engine::Vec2;

namespace
{
/// As near as shows them all between the buttons of the GUI.
void LookAtAll(HomeMapLayer& layer, const std::vector<BuildingInfo>& traps)
{
    Vec2 low = Isometry::PositionForIsoAt(traps.front().GetPos());
    Vec2 high = low;
    for (const BuildingInfo& trap : traps)
    {
        const Vec2 point = Isometry::PositionForIsoAt(trap.GetPos());
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    low -= Vec2(40, 40);
    high += Vec2(40, 120); // room for the bubbles

    const engine::Size screen = engine::Director::instance().visibleSize();
    const Vec2 view = Vec2(screen.width, screen.height) - Vec2(320, 300) * engine::Reader::resolutionScale;
    const float zoom =
        std::clamp(std::min(view.x / (high.x - low.x), view.y / (high.y - low.y)), layer.minScale(), layer.maxScale());
    layer.LookAtPosAndZoomAction((low + high) / 2 - Vec2(60, 20) / zoom, zoom, 0);
}
} // namespace

HomeMapController::TempObject HomeMapController::GetTempObject()
{
    const HomeMapLayer* layer = gc()->GetHomeMapLayer();
    const GameBuilding* building = layer ? layer->GetNewBuilding() : nullptr;
    return building ? std::optional(std::pair(building->GetTypeId(), building->GetIsoPos())) : std::nullopt;
}

void HomeMapController::BuildTempObject(bool instant)
{
    m_wantedObject.reset();
    m_buildTempSignal.Call(instant);
}

void HomeMapController::CleanTempObjects()
{
    m_wantedObject.reset();
    m_cleanTempObjectsSignal.Call();
}

std::function<void()> HomeMapController::ForTempObject(std::function<void()> action)
{
    m_wantedObject = GetTempObject();
    return [this, action = std::move(action), wanted = m_wantedObject] {
        if (wanted && wanted == m_wantedObject && RestoreTempObject(wanted))
            action();
    };
}

/// False when the player places something else by now, or has to choose another cell.
bool HomeMapController::RestoreTempObject(const TempObject& wanted)
{
    HomeMapLayer* layer = gc()->GetHomeMapLayer();
    if (layer && !layer->IsInNewBuildingMode())
        layer->AddBuildingGizmo(wanted->first, {wanted->second});
    return GetTempObject() == wanted;
}

float HomeMapController::OpenPortal(const Vec2& cell)
{
    HomeMapLayer* layer = gc()->GetHomeMapLayer();
    if (!layer)
        return 0;
    layer->OpenPortal(cell);
    return HomeMapLayer::GetPortalOpeningTime();
}

void HomeMapController::SetTrapsOverlayActive(bool active)
{
    if (std::exchange(m_trapsOverlayActive, active) != active)
        Traps().UpdateOverlay();
    HomeMapLayer* layer = active ? gc()->GetHomeMapLayer() : nullptr;
    if (!layer)
        return;
    if (const auto traps = Buildings().GetBuildingsOfClass(Lib::Buildings::Class::Trap); !traps.empty())
        LookAtAll(*layer, traps);
}
