/*
 * Adds a connection sign to the base layer; each response status that Http reports hides it or
 * shows it.
 */
#include "dialogs/vorlaith/GuiLayer.h"

#include "common/network/Http.h"
#include "dialogs/vorlaith/DialogManager.h"
#include "dialogs/vorlaith/GuiConnectionDialog.h"
#include "engine/input/Listener.h"
#include "engine/scene/Director.h"
#include "game_logic/GameController.h"

bool GuiLayer::init()
{
    if (!GuiLayerBase::init())
        return false;
    AddConnectionSign();
    return true;
}

void GuiLayer::AddConnectionSign()
{
    auto* sign = Dialogs().Create<GuiConnectionDialog>("gui_connection.ccbi");
    if (!sign)
        return;
    const engine::Size screen = engine::Director::instance().winSize();
    sign->setPosition(screen.width / 2, screen.height - sign->boundingBox().height);
    addChild(sign);
    // The lambda keeps a bare pointer to the sign, so the connection must not outlive this layer's
    // child.
    m_httpStatus = Http::sharedInstance()->OnResponseStatus().Connect([sign](bool ok) { sign->SetShown(!ok); });
}
