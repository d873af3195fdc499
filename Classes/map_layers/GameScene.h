#pragma once

#include "engine/scene/Scene.h"
#include "game_logic/controller/SceneWatchDog.h"
#include "map_layers/IGameScene.h"

class GuiLayerBase;
class MapLayerBase;

/// The base of the scenes that show a GUI above a map. It logs their lives and makes them known to the tutorial.
class GameScene : public engine::Scene, public IGameScene
{
public:
    ~GameScene() override;

    IGameGui* GetGui() override;
    IGameMap* GetMap() override;

    void onEnterTransitionDidFinish() override;

protected:
    explicit GameScene(const char* name);

    // Make the layer a child of the scene, in place of an earlier one. Null only removes that one.
    void SetGui(GuiLayerBase* gui);
    void SetMap(MapLayerBase* map);
    // SetGui in two steps: the second makes it known to the tutorial.
    void AddGui(GuiLayerBase* gui);
    void AnnounceGui();

    /// Called when the transition into the scene has ended, before the tutorial hears of it.
    virtual void OnShown() {}

private:
    SceneWatchDog m_watchDog;
    GuiLayerBase* m_gui = nullptr;
    MapLayerBase* m_map = nullptr;
};
