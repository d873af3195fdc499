/*
 * Switches the home map's traps overlay.
 */
#include "game_logic/controller/GameController.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/HomeMapController.h"

float HomeMapController::OpenPortal(const engine::Vec2&)
{
    // TODO(HomeMapLayer): OpenPortal, GetPortalOpeningTime
    return 0;
}

void HomeMapController::SetTrapsOverlayActive(bool active)
{
    // Stores the new flag and compares the old one, so a repeated call with the same value costs
    // no update.
    if (std::exchange(m_trapsOverlayActive, active) != active)
        Sl::Get<TrapManager>()->UpdateOverlay();
    // TODO(HomeMapLayer): look at the traps
}
