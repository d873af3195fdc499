#include "map_layers/HomeScene.h"

#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/GuiLayer.h"
#include "engine/scene/Director.h"
#include "map_layers/CompositeBackground.h"
#include "utils/EventBus.h"

#include <algorithm>

bool HomeScene::init()
{
    if (!Scene::init())
        return false;
    AddBackground();
    m_gui = GuiLayer::create();
    addChild(m_gui, 1);
    return true;
}

/// Its middle, as large as fills the screen.
void HomeScene::AddBackground()
{
    CompositeBackground* background = CompositeBackground::CreateBG();
    const engine::Rect& land = background->GetRect();
    if (land.width <= 0 || land.height <= 0)
        return;

    const engine::Size screen = engine::Director::instance().winSize();
    const float scale = std::max(screen.width / land.width, screen.height / land.height);
    background->setIgnoreAnchorForPosition(false);
    background->setAnchor({0, 0});
    background->setScale(scale);
    background->setPosition(screen.width / 2 - land.midX() * scale, screen.height / 2 - land.midY() * scale);
    addChild(background);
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
