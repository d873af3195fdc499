#pragma once

class CCBLayer;

/// Once, the crusade's ship comes into the port while the player looks on; see InfoWindowKind.
namespace CrusadeTutorStart
{
bool CanBeShown();
/// A window that goes by itself: what follows waits for nobody.
CCBLayer* Show();
} // namespace CrusadeTutorStart
