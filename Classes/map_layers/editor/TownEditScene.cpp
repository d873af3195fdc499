/*
 * Puts the town editor on the screen: the map layer is made first, then its GUI, and init fails if
 * either is missing. The editing session ends with the scene.
 */
#include "map_layers/editor/TownEditScene.h"

#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/editor/GuiEditLayer.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/village/editor/TownEditManager.h"
#include "map_layers/editor/TownEditMapLayer.h"

TownEditScene* TownEditScene::create()
{
    return engine::make<TownEditScene>();
}

TownEditScene::~TownEditScene()
{
    // The manager may be gone already when the scene is destroyed.
    if (auto* editor = Sl::TryGet<TownEditManager>())
        editor->EndEditVillage();
}

bool TownEditScene::init()
{
    TownEditMapLayer* layer = GameScene::init() ? TownEditMapLayer::create() : nullptr;
    GuiEditLayer* gui = layer ? Dialogs().Create<GuiEditLayer>("gui_menu_edit.ccbi") : nullptr;
    if (!gui)
        return false;
    layer->SetUserBackground();
    SetMap(layer);
    SetGui(gui);
    return true;
}

void TownEditScene::OnShown()
{
    Editor().RequestVillages();
}
