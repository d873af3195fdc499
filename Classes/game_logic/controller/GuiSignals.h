#pragma once

#include "common/utils/Signals.h"

#include <string>

class GameBuilding;

namespace engine
{
class Node;
}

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
    Signal<> m_hideGui;
    /// Calls the function with every GUI node of that name.
    Signal<const std::string&, const std::function<bool(engine::Node*)>&> m_findGuiNodes;
};
