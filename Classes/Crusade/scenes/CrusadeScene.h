#pragma once

#include "engine/scene/Scene.h"
#include "game_logic/controller/SceneWatchDog.h"
#include "map_layers/IGameScene.h"

class CrusadeGuiLayer;
class CrusadeMapLayer;

/// The crusade's sea with its islands, below its HUD.
class CrusadeScene final : public engine::Scene, public IGameScene
{
public:
    /// Without a running crusade it lacks the sea, and the HUD leads home. Null when there is no HUD.
    static CrusadeScene* Create() { return engine::make<CrusadeScene>(); }
    CrusadeScene();
    ~CrusadeScene() override;
    bool init() override;

    IGameGui* GetGui() override;
    /// Always null, and a failed assertion: the sea isn't a map of cells.
    IGameMap* GetMap() override;

    /// Flies down to where the player left, in that many seconds.
    void StartTransitionAnim(float duration);
    void onEnterTransitionDidFinish() override;

private:
    // Children.
    CrusadeGuiLayer* m_guiLayer = nullptr;
    CrusadeMapLayer* m_mapLayer = nullptr;
    SceneWatchDog m_watchDog{"CrusadeScene"};
};
