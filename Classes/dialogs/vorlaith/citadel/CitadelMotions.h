#pragma once

#include "dialogs/vorlaith/widgets/Motions.h"

/// How the citadel's windows build themselves up. Each node starts as it was laid out, and comes back to that; times
/// are in seconds.
namespace citadel
{
constexpr float c_elasticPeriod = 0.6283185f;

/// Out of nothing, from so many times its size.
void PopIn(motion::Target node, float factor, float delay, float duration = 0.5f);
/// From below, and a little too far; from that height in the parent.
void RiseFrom(motion::Target node, float y, float delay, float duration = 0.5f);
/// Unrolls a panel, hidden until then.
void Unroll(motion::Target panel, float height, float delay, float duration);
/// Hidden until then, as a close button that is of no use earlier.
void ShowAfter(motion::Target node, float delay, float duration = 0.5f);
/// To a place and to its own size, clear at first: a gift out of the gate. The scale is what it starts from.
void FlyIn(motion::Target node, const engine::Vec2& from, const engine::Vec2& to, float delay, float duration);
} // namespace citadel
