#pragma once

#include "game_logic/village/GameBuilding.h"
#include "utils/StatManager.h"

class GuiAction;

/// What the actions that lead to windows share. Each action's DoAction stands beside its window.
namespace gui_action
{
/// Tells analytics which action runs.
void Report(const char* what, StatManager::Parameters parameters = {});
/// The player's first building of a type; or null.
GameBuilding* FindFirst(int typeId);
/// True for a finished building. Otherwise the player is shown what he is waiting for, or what he has to buy.
bool Require(const GuiAction& action, GameBuilding* building, int typeId);
} // namespace gui_action
