/*
 * Puts the home scene together as a map below and a GUI above it, then starts the music on entry
 * and reports that the scene is ready once the transition has ended.
 */
#include "map_layers/HomeScene.h"

#include "common/engine_extras/CCLayerPanZoom.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "engine/scene/Director.h"
#include "map_layers/CompositeBackground.h"
#include "utils/EventBus.h"

#include <algorithm>

bool HomeScene::init()
{
    if (!Scene::init())
        return false;
    AddMap();
    m_gui = GuiLayer::create();
    addChild(m_gui, 1);
    return true;
}

/// The land, to be dragged and zoomed. At first all of it shows.
void HomeScene::AddMap()
{
    CompositeBackground* background = CompositeBackground::CreateBG();
    const engine::Rect& land = background->GetRect();
    if (land.width <= 0 || land.height <= 0)
        return;

    const engine::Size screen = engine::Director::instance().winSize();
    auto* map = CCLayerPanZoom::layer();
    map->addChild(background);
    map->setBoundsRect(land);
    // The larger ratio makes the land cover the screen both ways: a 1000 by 600 screen on 4000 by
    // 2000 land gives 0.25 and 0.3, so 0.3.
    map->setMinScale(std::max(screen.width / land.width, screen.height / land.height));
    map->setScale(map->minScale());
    // Needs the scale set just before.
    map->setPosition((engine::Vec2(screen) / 2 - land.center()) * map->scale());
    addChild(map);
}

void HomeScene::onEnter()
{
    Scene::onEnter();
    SoundHelper::GetDension()->SetMusic("music/home.mp3");
}

void HomeScene::onEnterTransitionDidFinish()
{
    Scene::onEnterTransitionDidFinish();
    EventBus::Instance()->m_homeSceneReady.Call();
    m_watchDog.OnTransitionDidFinish();
}
