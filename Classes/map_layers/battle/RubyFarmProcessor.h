#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <map>

class GameObject;
class MapLayerBase;

/// Lets rubies jump out of a building that is robbed of them.
class RubyFarmProcessor
{
public:
    explicit RubyFarmProcessor(MapLayerBase& layer) : m_layer(layer) {}

    /// Lets a building show the rubies that it loses, also those that it has lost before. Others show none.
    void AddBuilding(const GameObject& building);
    void OnFarm(int serverId, uint64_t amount);

private:
    void EmitRuby(const engine::Rect& footprint);

    MapLayerBase& m_layer;                   // which outlives this
    std::map<int, engine::Rect> m_buildings; // their cells by server id
    std::map<int, uint64_t> m_delayedFarms;
    bool m_isSecond = false; // every other ruby takes the other side and another clip
};
