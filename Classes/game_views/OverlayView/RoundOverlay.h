#pragma once

#include "engine/base/Geometry.h"
#include "game_views/OverlayView/IOverlayFactory.h"

/// A factory of bubbles that take taps.
class RoundOverlay : public IOverlayFactory
{
public:
    /// "marker" names the picture; "posX" and "posY" place the icon, in percent of its size.
    explicit RoundOverlay(const JsonValue& params);

protected:
    /// Makes a bubble that stands on the origin and is named like its picture. The icon may be null.
    engine::Node* CreateBubble(engine::Node* icon, const std::function<void()>& onTap) const;
    engine::Vec2 GetIconPoint(const engine::Node& bubble) const;

private:
    std::string m_marker = "ipad_resource_bubble_white";
    int m_iconX = 50;
    int m_iconY = 50;
};
