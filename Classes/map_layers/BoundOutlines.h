#pragma once

#include "engine/base/Geometry.h"

#include <set>
#include <vector>

/// The corners of a closed line, in the map layer's points.
using Outline = std::vector<engine::Vec2>;

/// The lines around the areas that these cells of the map make, and around the holes in them.
std::vector<Outline> TraceOutlines(const std::set<int>& cells);
