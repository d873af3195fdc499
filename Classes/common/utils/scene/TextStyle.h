#pragma once

#include "engine/base/Geometry.h"

#include <string>

// The two faces of the game, and colours of its texts.

inline const std::string c_titleFont = "fonts/ozhandicraft win95bt.ttf";
inline const std::string c_labelFont = "fonts/officinaserifblackitc.ttf";
// The names by which the device's own text fields know the fonts.
inline const std::string c_titleFontFamily = "OzHandicraft Win95BT";
inline const std::string c_labelFontFamily = "OfficinaSerifBlackITC";

inline constexpr engine::Color4B c_labelColorLight{255, 253, 212, 255}; // an amount that the player has
inline constexpr engine::Color4B c_labelColorRed{255, 98, 66, 255};     // an amount that the player lacks
inline constexpr engine::Color4B c_labelOutlineColorBrown{114, 71, 44, 255};
inline constexpr engine::Color3B c_inkColor{75, 48, 32}; // of what is written on paper

/// 0xRRGGBB.
int toInt(const engine::Color3B& color);
/// Reads "RRGGBB", with or without "#" or "0x".
engine::Color3B GetColorValue(std::string text);
