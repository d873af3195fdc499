#include "dialogs/vorlaith/home/GuiLayer.h"

#include "common/network/Http.h"
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/GuiConnectionDialog.h"
#include "engine/input/Listener.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/InfoWindowsManager.h"

namespace
{
constexpr const char* c_module = "GuiLayer";
int s_liveLayers = 0; // two while one home takes another's place

/// Info windows wait until there is a GUI to show them on.
void HoldInfoWindows()
{
    if (auto* windows = Sl::TryGet<InfoWindowsManager>())
        windows->WaitForModule(c_module);
}
} // namespace

GuiLayer::GuiLayer()
{
    ++s_liveLayers;
    HoldInfoWindows();
}

GuiLayer::~GuiLayer()
{
    if (--s_liveLayers == 0)
        HoldInfoWindows();
}

bool GuiLayer::init()
{
    if (!GuiLayerBase::init())
        return false;
    AddConnectionSign();
    return true;
}

void GuiLayer::onEnter()
{
    GuiLayerBase::onEnter();
    if (auto* windows = Sl::TryGet<InfoWindowsManager>())
        windows->ModuleReady(c_module);
}

void GuiLayer::AddConnectionSign()
{
    auto* sign = Dialogs().Create<GuiConnectionDialog>("gui_connection.ccbi");
    if (!sign)
        return;
    const engine::Size screen = engine::Director::instance().winSize();
    sign->setPosition(screen.width / 2, screen.height - sign->boundingBox().height);
    addChild(sign);
    m_httpStatus = Http::sharedInstance()->OnResponseStatus().Connect([sign](bool ok) { sign->SetShown(!ok); });
}
