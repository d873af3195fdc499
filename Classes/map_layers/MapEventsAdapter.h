#pragma once

#include "common/utils/Signals.h"
#include "game_logic/village/map/Map.h"

namespace Battle
{
class IEvents;
}

/// Lets a map's listener hear a battle, so that one kind of layer shows both.
class MapEventsAdapter : public ConnectionContainer
{
public:
    /// Adds to what was adopted before. The listener must outlive the connections.
    void Adopt(Battle::IEvents& events, GameCore::Map::Listener* mapEvents);
    void Unadopt() { ClearConnections(); }
};
