#pragma once

/// Small scenarios outside the tutorial. Each takes the place of the one before.
namespace ScenarioPlayerHelper
{
/// Points at the shop's button, and then at its decorations, where a building that the player was given waits.
void PingShopDecorButton();
} // namespace ScenarioPlayerHelper
