/*
 * Keeps one GUI layer and one map layer as children of a scene, the GUI in front. It also tells
 * the accessibility manager about the scene: as the next one on construction, as the active one
 * after the transition, and as dead on destruction.
 */
#include "map_layers/GameScene.h"

#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "map_layers/MapLayerBase.h"

namespace
{
template <class Layer>
void Replace(engine::Scene& scene, Layer*& present, Layer* layer, int z)
{
    // The member changes before the old layer leaves, so code that runs during the removal no
    // longer finds that layer through the scene.
    if (Layer* old = std::exchange(present, layer))
        old->removeFromParent();
    if (layer)
        scene.addChild(layer, z);
}
} // namespace

GameScene::GameScene(const char* name) : m_watchDog(name)
{
    Sl::Get<GuiAccessibilityManager>()->SetNextScene(this);
}

GameScene::~GameScene()
{
    if (auto* registry = Sl::TryGet<GuiAccessibilityManager>()) // gone already when the game ends
        registry->SetSceneDead(this);
}

IGameGui* GameScene::GetGui()
{
    return m_gui;
}

IGameMap* GameScene::GetMap()
{
    return m_map;
}

void GameScene::SetGui(GuiLayerBase* gui)
{
    AddGui(gui);
    AnnounceGui();
}

void GameScene::AddGui(GuiLayerBase* gui)
{
    Replace(*this, m_gui, gui, 1);
}

void GameScene::AnnounceGui()
{
    Sl::Get<GuiAccessibilityManager>()->WindowShown(m_gui);
}

void GameScene::SetMap(MapLayerBase* map)
{
    Replace(*this, m_map, map, 0);
}

void GameScene::onEnterTransitionDidFinish()
{
    Scene::onEnterTransitionDidFinish();
    OnShown();
    m_watchDog.OnTransitionDidFinish();
    Sl::Get<GuiAccessibilityManager>()->SetActiveScene(this);
}
