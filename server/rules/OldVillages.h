#pragma once

#include "server/state/World.h"

namespace server
{

/// Drops the villages that nobody plays and nobody has met for longer than reports last, unless a clan or something
/// that can still be looked at needs them.
void ForgetOldVillages(World& world, int64_t now);

} // namespace server
