/*
 * Builds the screen over an island before its battle and ties it to the signals it reacts to.
 * Create makes the layer, its panel and, where possible, the chat. OnAdded then subscribes to
 * popup menus, promo events and the tutor before the adviser gets his turn. Touched buildings
 * share one menu, kept in m_menu and shown under m_nodeHolderMenu.
 */
#include "Crusade/raid/CrusadePreBattleGuiLayer.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/raid/RSXCrusadePreBattleGuiLayer.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "dialogs/vorlaith/chat/ChatDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/visit/VisitGuiLayer.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/player/PromoEvents.h"
#include "promo_actions/PromoActionsManager.h"

CCB_CLASS(CrusadePreBattleGuiLayer);

CrusadePreBattleGuiLayer* CrusadePreBattleGuiLayer::Create(const std::shared_ptr<GameCore::Map>& map, int islandId)
{
    auto* layer = Dialogs().Create<CrusadePreBattleGuiLayer>("crusade_pre_battle.ccbi");
    auto* panel = layer ? RSXCrusadePreBattleGuiLayer::Create(islandId) : nullptr;
    if (!panel)
        return nullptr;
    layer->m_map = map;
    layer->m_panel = panel;
    layer->addChild(panel);
    layer->m_chat = ChatDialog::Create();
    // The chat is optional: m_chat may stay null, so each later use has to check it. The panel is
    // not, and m_panel is used without a check.
    if (layer->m_chat)
    {
        layer->m_chat->MoveButtonY(-24 * utils::GetResolutionScale());
        layer->addChild(layer->m_chat);
        layer->m_chat->HideFirst();
    }
    return layer;
}

CrusadePreBattleGuiLayer::CrusadePreBattleGuiLayer() = default;
CrusadePreBattleGuiLayer::~CrusadePreBattleGuiLayer() = default;

void CrusadePreBattleGuiLayer::OnAdded()
{
    m_popupConnection = Sl::Get<GuiSignals>()->m_showPopupMenu.Connect(
        [this](const GameBuilding* building) { ShowPopupMenu(building); });
    m_promoConnection = PromoCalendar().GetNotifySignal().Connect(
        [this](int, const std::string& promoType) { OnPromoEventNotify(promoType); });
    // Has to be set before the direct call below, which hands it to the check. That call covers a
    // crusade that is already over, without waiting for a signal.
    m_runStart = Crusade::GetRunStart();
    OnPromoEventNotify(PromoTypes::Crusade);
    m_tutorConnection =
        Voyage().GetCrusadeTutorConnection().Connect(std::bind_front(&CrusadePreBattleGuiLayer::OnTutor, this));
    ShowAdviserOnStart();
    PrepareOrientationAdapter();
}

/// The end is told once.
void CrusadePreBattleGuiLayer::OnPromoEventNotify(const std::string& promoType)
{
    if (Crusade::CheckAndShowCrusadeEndedDialog(promoType, m_runStart))
        m_promoConnection.Disconnect();
}

void CrusadePreBattleGuiLayer::ShowPopupMenu(const GameBuilding* building)
{
    // The holder is emptied first, while the old menu object still exists; the assignment below
    // then destroys that object. With a null building nothing follows.
    m_nodeHolderMenu->removeAllChildren();
    m_menu = building ? VisitGuiLayerMenus::CreatePtr(*building, m_map) : nullptr;
    if (m_menu)
        m_menu->Show(*this);
}

bool CrusadePreBattleGuiLayer::GoBack()
{
    // The first of the three that returns true ends the chain, so one press is used up by one of
    // them. The way home is taken when none did.
    if (!(m_chat && m_chat->GoBack()) && !m_panel->GoBack() && !VisitGuiLayerMenus::Leave(m_menu.get()))
        m_panel->ToHome();
    return true;
}

void CrusadePreBattleGuiLayer::PrepareOrientationAdapter()
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    // The position below is added to, so a second run would lift the menu by the bottom inset
    // again. The existing adapter prevents that.
    if (insets.state < 1 || m_orientationAdapter)
        return;
    m_orientationAdapter = GuiOrientationAdapter::Create();
    m_nodeHolderMenu->setPositionY(m_nodeHolderMenu->positionY() + insets.bottomInset);
    m_panel->PrepareOrientationAdapter(*m_orientationAdapter);
    if (m_chat)
        m_chat->MoveButtonY(-insets.minSideInset / 2);
    m_orientationAdapter->Update();
}
