#pragma once

#include "common/utils/Signals.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "game_views/ViewNode.h"

// Pictures on a map without an object behind them.

/// A tree, a rock, a piece of ground.
class MapDecorView final : public ViewNode
{
public:
    /// Empty when its clip is missing.
    static MapDecorView* create(const MapEnviromentManager::EnviromentInfo& decor);

    bool IsFoundation() const { return GetOrder() == MapLayerOrder::Foundation; }
};

/// The flag at which the alliance's units join a battle.
class ClanFlagView final : public ViewNode
{
public:
    /// Without an icon the flag is bare. Null without its model.
    static ClanFlagView* create(const std::string& icon);

private:
    ScopedConnection m_markerConnection;
};
