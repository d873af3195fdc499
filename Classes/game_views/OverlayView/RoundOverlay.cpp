/*
 * Builds tappable bubbles from a marker picture and an optional icon, which is placed by
 * percentages read from the parameters.
 */
#include "game_views/OverlayView/RoundOverlay.h"

#include "common/utils/JsonHelper.h"
#include "engine/scene/Node.h"
#include "game_views/OverlayView/OverlayParts.h"

using namespace engine;

RoundOverlay::RoundOverlay(const JsonValue& params)
{
    JsonHelper::ReadString(params, "marker", m_marker);
    JsonHelper::ReadInt(params, "posX", m_iconX);
    JsonHelper::ReadInt(params, "posY", m_iconY);
}

Node* RoundOverlay::CreateBubble(Node* icon, const std::function<void()>& onTap) const
{
    Node* bubble = OverlayParts::CreateButton(m_marker + ".png", onTap);
    if (icon)
    {
        // A missing marker picture gives a bubble without size, so the icon then lands on its
        // origin.
        icon->setPosition(GetIconPoint(*bubble));
        bubble->addChild(icon);
    }
    return bubble;
}

Vec2 RoundOverlay::GetIconPoint(const Node& bubble) const
{
    // A bubble 80 wide with posX 25 puts the icon at 20; the conversion to float keeps fractions.
    return {bubble.contentSize().width * float(m_iconX) / 100, bubble.contentSize().height * float(m_iconY) / 100};
}
