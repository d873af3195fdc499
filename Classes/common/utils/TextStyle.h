#pragma once

#include "engine/base/Geometry.h"

#include <string>

// The two faces of the game, and colours of its texts.

inline const std::string c_titleFont = "fonts/ozhandicraft win95bt.ttf";
inline const std::string c_labelFont = "fonts/officinaserifblackitc.ttf";

inline constexpr engine::Color4B c_labelOutlineColorBrown{114, 71, 44, 255};

/// 0xRRGGBB.
int toInt(const engine::Color3B& color);
/// From a hexadecimal number, with or without "#" or "0x"; black for other texts.
engine::Color3B GetColorValue(std::string text);
