#pragma once

#include <string>

/// Puts the frames of one of the sample game's sheets into the cache, for tests of the engine alone.
void loadFrames(const std::string& sheet);
