#pragma once

#include "common/utils/Signals.h"

#include <string>

class GameBuilding;

namespace engine
{
class Node;
struct Vec2;
} // namespace engine

/// By these the map layers and the GUI layers of a screen talk to each other. Found with Sl::Get.
class GuiSignals
{
public:
    /// Null takes the menu away.
    Signal<const GameBuilding*> m_showPopupMenu;
    Signal<> m_hidePopupMenu;
    /// What the open menu offers has changed.
    Signal<> m_refreshPopupMenu;
    /// The golden key on the map was tapped.
    Signal<> m_goldenKey;
    // For the home map's camera.
    Signal<const engine::Vec2&> m_lookAtCell;
    /// Shows the portal where new units come, after so many seconds.
    Signal<float> m_lookAtPortal;

    Signal<> m_hideGui;
    /// Fired when the game goes on after trouble: windows that tell of it close.
    Signal<> m_troubleOver;
    /// Calls the function with every GUI node of that name.
    Signal<const std::string&, const std::function<bool(engine::Node*)>&> m_findGuiNodes;
};
