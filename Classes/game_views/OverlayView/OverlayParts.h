#pragma once

#include "engine/base/Geometry.h"

#include <functional>
#include <string>

namespace engine
{
class Label;
class Node;
} // namespace engine

/// Small things that several overlays are made of.
namespace OverlayParts
{
inline constexpr engine::Color4B c_nameColor{254, 237, 189, 255};

/// Adds a text that stands on the parent's origin.
engine::Label* AddLabel(engine::Node& parent, const std::string& text, int fontSize,
                        const engine::Color4B& color = c_nameColor);
/// A picture that stands on the origin and takes taps, named like it; without size when the picture is missing.
engine::Node* CreateButton(const std::string& picture, const std::function<void()>& onTap);
engine::Node* AddButton(engine::Node& parent, const std::string& picture, const engine::Vec2& anchor,
                        const std::function<void()>& onTap);
/// What a GUI covers of the screen, in layout units.
struct GuiEdges
{
    float top = 0;
    float right = 0;
    engine::Size leftColumn = {}; // down from the upper corner
    engine::Size lowerLeft = {};
    engine::Size lowerRight = {};
};
/// Adds the node for the buttons over a building. While the building is in sight, they stay on the screen and clear
/// of the GUI.
engine::Node* AddBubble(engine::Node& parent, const GuiEdges& gui);
/// Null, and nothing added, when the picture is missing.
engine::Node* AddPicture(engine::Node& parent, const std::string& picture, const engine::Vec2& position);
/// Rings that spread behind a bubble to catch the eye.
void AddRipples(engine::Node& parent, const engine::Vec2& position);
/// Lets the tutorial find a node as that element of the home map.
engine::Node* AddTutorAnchor(engine::Node& parent, const std::string& element);
} // namespace OverlayParts
