#pragma once

#include "map_layers/GameScene.h"

#include <memory>

namespace GameCore
{
class Map;
}

/// An island of the crusade before its battle: its fort, and the army that is put together for it.
class CrusadeVisitScene final : public GameScene
{
public:
    /// Null when there is no such island.
    static CrusadeVisitScene* Create(int islandId);
    CrusadeVisitScene() : GameScene("CrusadeVisitScene") {}

    /// From the whole island to its castle, in that many seconds.
    void StartTransitionAnim(float duration);

    void onEnterTransitionDidFinish() override;

private:
    void OnShown() override;

    std::shared_ptr<GameCore::Map> m_map;
    MapLayerBase* m_layer = nullptr; // a child, or null
};
