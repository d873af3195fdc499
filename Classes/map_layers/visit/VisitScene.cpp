#include "map_layers/visit/VisitScene.h"

#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/visit/VisitGuiLayer.h"
#include "map_layers/visit/VisitMapLayer.h"

VisitScene* VisitScene::createWithMap(const std::shared_ptr<GameCore::Map>& map, const std::shared_ptr<UserInfo>& user,
                                      const std::shared_ptr<PerksInfo>& perks)
{
    auto* scene = engine::make<VisitScene>();
    VisitMapLayer* layer = scene ? VisitMapLayer::createWithMap(map, *user, false) : nullptr;
    VisitGuiLayer* gui = layer ? Dialogs().Create<VisitGuiLayer>("visit_menu.ccbi") : nullptr;
    if (!gui)
        return nullptr;
    gui->SetUserInfo(user);
    gui->SetPerksInfo(perks);
    gui->SetMap(map);
    layer->SetUserBackground();
    scene->SetMap(layer);
    scene->SetGui(gui);
    SoundHelper::GetDension()->SetMusic("music/home.mp3");
    return scene;
}
