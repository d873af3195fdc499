#pragma once

#include "dialogs/vorlaith/menus/GuiMenuItems.h"
#include "engine/scene/Scene.h"
#include "tests/play/overlays/Overlays.h"
#include "tests/support/Holdings.h"

/// The keys of the captions, from left to right.
inline Lines Buttons()
{
    std::map<float, std::string> row;
    for (engine::Node* node : screen::Shown(gc()->GetActiveScene()))
    {
        if (dynamic_cast<GuiMenuButton*>(node))
            row[node->positionX()] = node->name().substr(0, node->name().find(' '));
    }
    Lines keys;
    for (const auto& [x, key] : row)
        keys.push_back(key);
    return keys;
}
