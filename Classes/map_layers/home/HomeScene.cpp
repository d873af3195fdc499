/*
 * Puts the village screen together from a GUI and a map layer and joins them, so that the GUI's
 * requests reach the map through HomeMapLayerListener. init gives up at the first part that can't
 * be made. Entering the scene starts its music, and OnShown tells the rest of the game that the
 * village is ready.
 */
#include "map_layers/home/HomeScene.h"

#include "common/utils/Config.h"
#include "common/utils/Logger.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/framework/WindowWarmUp.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "engine/text/Label.h"
#include "map_layers/home/HomeMapLayer.h"
#include "utils/EventBus.h"

HomeScene* HomeScene::create(const std::shared_ptr<GameCore::Map>& map, bool animateGui)
{
    return engine::make<HomeScene>(map, animateGui);
}

HomeScene::~HomeScene()
{
    LoggerDoLog(ILogger::Info, "General", "~HomeScene::~HomeScene");
}

bool HomeScene::init(const std::shared_ptr<GameCore::Map>& map, bool animateGui)
{
    if (!GameScene::init())
        return false;

    GuiLayer* gui = GuiLayer::Create();
    if (!gui)
        return false;
    // Set before the GUI is handed to the scene.
    if (animateGui)
        gui->EnableGuiInAnimation();
    SetGui(gui);

    HomeMapLayer* layer = HomeMapLayer::createWithMap(map);
    if (!layer)
        return false;
    layer->SetUserBackground();
    SetMap(layer);
    // Possible only now, as the listener is the map layer itself.
    gui->SetListener(layer);

    addChild(engine::make<WindowWarmUp>());
    AddBuildDescription();
    return true;
}

/// Writes on the screen which build this is, in builds for testers.
void HomeScene::AddBuildDescription()
{
    constexpr int c_tag = 66613;
    // The text is empty by default, and then no label is made.
    const std::string description = config::Text("build.description", "");
    if (description.empty())
        return;
    auto* label = engine::Label::createWithSystemFont(description, "arial", 100);
    label->setAnchor({0.5f, 0});
    label->setColor(engine::Color3B::Red);
    label->setPosition(contentSize().width / 2, 0);
    addChild(label, 0, c_tag);
}

void HomeScene::onEnter()
{
    GameScene::onEnter();
    SoundHelper::GetDension()->SetMusic("music/home.mp3");
}

void HomeScene::OnShown()
{
    EventBus::Instance()->m_homeSceneReady.Call();
}
