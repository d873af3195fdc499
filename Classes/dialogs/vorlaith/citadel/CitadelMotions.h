#pragma once

#include "dialogs/vorlaith/widgets/Motions.h"

/// How the citadel's windows build themselves up. Each node starts as it was laid out, and comes back to that; times
/// are in seconds.
namespace citadel
{
constexpr float c_elasticPeriod = 0.6283185f;

/// Fades a node in while it goes from `factor` times its size to its own.
void PopIn(motion::Target node, float factor, float delay, float duration = 0.5f);
/// Lets a node rise to its place from a height in its parent, with a swing beyond the place.
void RiseFrom(motion::Target node, float y, float delay, float duration = 0.5f);
/// Unrolls a panel, hidden until then.
void Unroll(motion::Target panel, float height, float delay, float duration);
/// Hides a node and fades it in after the delay, as for a close button that is of no use earlier.
void ShowAfter(motion::Target node, float delay, float duration = 0.5f);
/// Lets a gift fly out of the gate to its place, while it fades in and grows to the scale that it has now.
void FlyIn(motion::Target node, const engine::Vec2& from, const engine::Vec2& to, float delay, float duration);
} // namespace citadel
