#include "dialogs/vorlaith/home/GuiLayer.h"

#include "ads/AdController.h"
#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassGUI.h"
#include "common/network/Http.h"
#include "common/utils/Logger.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiButtonTwoArmies.h"
#include "dialogs/vorlaith/home/OnCompleteSplashDialog.h"
#include "dialogs/vorlaith/home/ProgressBarWithMax.h"
#include "dialogs/vorlaith/system/GuiConnectionDialog.h"
#include "engine/files/Files.h"
#include "engine/input/Listener.h"
#include "engine/render/TextureCache.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/OnlineAssaultManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/controller/InfoWindowsManager.h"
#include "game_logic/daily_quest/DailyQuestManager.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "promo_actions/PromoActionsManager.h"
#include "shop/PurchaseManager.h"
#include "top_event/TopEventManager.h"
#include "utils/EventBus.h"

using namespace engine;

namespace
{
constexpr const char* c_module = "GuiLayer";
constexpr const char* c_dialogsTimer = "gui_check_show_dialogs";
int s_liveLayers = 0; // two while one home takes another's place

/// Info windows wait until there is a GUI to show them on.
void HoldInfoWindows()
{
    if (auto* windows = Sl::TryGet<InfoWindowsManager>())
        windows->WaitForModule(c_module);
}

/// The picture file that a running event of heroes has for the attack button; empty without one.
std::string GetAttackSkin()
{
    const EventScheduleInfo* run = Heroes().GetPvpEventInfo();
    const auto* promos = Sl::TryGet<PromoActionsManager>();
    const PromoEventBase* event = promos && run && run->eventId > 0 ? promos->GetEvent(run->eventId) : nullptr;
    const std::string file = event ? "iPad_menu_button_attack_" + event->GetIdent() + ".png" : "";
    return event && files::exists(file) && TextureCache::instance().load(file) ? file : "";
}
} // namespace

CCB_CLASS(GuiLayer);

GuiLayer* GuiLayer::Create()
{
    return Dialogs().Create<GuiLayer>("gui_menu.ccbi");
}

GuiLayer* GuiLayer::GetActive()
{
    return dynamic_cast<GuiLayer*>(Dialogs().GetActiveGui());
}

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

void GuiLayer::OnLoaded()
{
    m_newBuildingsCount->SetText("!");
    m_popupPerks->SetNumber(0);
    m_armyButton = GuiButtonTwoArmies::CreateButton();
    if (m_armyButton)
        m_nodeReplenish->addChild(m_armyButton);
    DressAttackButton();
    AddConnectionSign();
    m_chat->HideFirst();
    TopEvent().UpdateFrames();

    MakeBars();
    Subscribe();
    UpdateShopMarker();
    UpdateInfo();
    UpdateResources();
    UpdateRatingsMarker();
    UpdateLeagueIcon();
    UpdateDailyQuest();
    OrientationBasics();
}

void GuiLayer::Subscribe()
{
    const auto on = [this](auto& signal, auto slot) { m_connections.AddConnection(signal.Connect(std::move(slot))); };
    const auto run = [&](auto& signal, void (GuiLayer::*method)()) {
        on(signal, [this, method](const auto&...) { (this->*method)(); });
    };
    EventBus& bus = *EventBus::Instance();
    GuiSignals& gui = *Sl::Get<GuiSignals>();

    run(bus.m_buildingsMoved, &GuiLayer::UpdateResources);
    run(Resources().GetResourceChangedConnection(), &GuiLayer::UpdateResources);
    run(Sl::Get<BuildMarkersManager>()->GetUpdateMarkerConnection(), &GuiLayer::UpdateShopMarker);
    run(Purchases().GetShopPurchaseInfoConnection(), &GuiLayer::UpdateShopMarker);
    run(Mail().GetMailSignal(), &GuiLayer::UpdateMessageCount);
    run(Alliance().GetClanInvitesChangedSignal(), &GuiLayer::UpdateMessageCount);
    run(Alliance().GetClanChangedConnection(), &GuiLayer::UpdateInfo);
    run(gc()->GetGuiUpdateSignal(), &GuiLayer::UpdateInfo);
    run(Sl::Get<ProtectionManager>()->GetUpdateSignal(), &GuiLayer::UpdateProtectionInfo);
    run(Leagues().GetGuiSignal(), &GuiLayer::UpdateRatingsMarker);
    run(Leagues().GetLeagueInfoSignal(), &GuiLayer::UpdateLeagueIcon);
    run(DailyQuest().GetUpdateConnection(), &GuiLayer::UpdateDailyQuest);
    run(BattlePass().GetDateUpdateConnection(), &GuiLayer::UpdateBattlePass);

    on(gui.m_showPopupMenu, [this](const GameBuilding* building) { ShowPopupMenu(building); });
    run(gui.m_hidePopupMenu, &GuiLayer::HidePopupMenu);
    run(gui.m_refreshPopupMenu, &GuiLayer::RefreshPopupMenu);
    run(bus.m_accelerationChanged, &GuiLayer::RefreshPopupMenu);
    run(BuildingManager::GetUpdateSignal(), &GuiLayer::RefreshPopupMenu);
    on(Ad::Controller()->GetStateSignal(), [this](Ad::Event, Ad::State) { RefreshPopupMenu(); });
    run(TopEvent().GetUpdateSignal(), &GuiLayer::RefreshPopupMenu);

    on(Clovers().GetNewCloverSignal(), [this](CloverKind kind) { OnNewClover(kind); });
    run(Clovers().GetGotCloversSignal(), &GuiLayer::ShowGoldenChest);
    run(gui.m_goldenKey, &GuiLayer::OnGoldenKey);

    auto& assaults = *Sl::Get<OnlineAssaultManager>();
    on(assaults.GetSignalOnlineAssaultStart(), [this](const OnlineAssaultInfo& info) { OnOnlineAssaultStart(info); });
    run(assaults.GetSignalOnlineAssaultEnd(), &GuiLayer::OnOnlineAssaultEnd);
    on(bus.m_buildingCompleted, [this](const GameBuilding* building) {
        if (Home().GetHomeSceneState() != HomeMapController::HomeSceneState::Shown || Scenes().IsTransitionInProgress())
            return;
        if (IsPlacing())
            OnCompleteSplashDialog::ShowUnseen();
        else
            OnCompleteSplashDialog::Show(building);
    });
    on(Store().GetLotBoughtSignal(), [this](const std::string&, bool bought, const GiftReward&) {
        if (!bought && Store().IsFailureNews())
            SchedulePurchaseFailedMessage();
    });

    on(gui.m_findGuiNodes, [this](const std::string& name, const std::function<bool(Node*)>& visitor) {
        if (visitor)
            enumerate("//" + name, visitor);
    });
    on(gui.m_hideGui, [this] { AnimateGui(true); });
    on(bus.m_screenChanged, [this](const char* screen) { OnScreen(screen); });
    m_sceneShown = bus.m_homeSceneReady.Connect([this] { OnShown(); });
}

void GuiLayer::OnAdded()
{
    AddTargetedDelegate(this);
    AnnounceCloversLeftBehind();
    ShowGoldenChest();
    if (m_animateIn)
        AnimateGui(false);
    Sl::Get<InfoWindowsManager>()->ModuleReady(c_module);
    UpdatePerks();
}

void GuiLayer::OnShown()
{
    Scenes().OnReturnHome();
    LoggerDoLog(ILogger::Info, "GuiLayer", "GuiLayer is shown");
    m_sceneShown.Disconnect();
    OnCompleteSplashDialog::ShowUnseen();
    CheckShowDialogs();
    schedule([this](float) { CheckShowDialogs(); }, c_dialogsTimer, 1);
}

/// Keeps windows from popping up on a screen that the player is leaving. "Home" also comes when this screen syncs.
void GuiLayer::OnScreen(std::string_view screen)
{
    if (screen == "Home" && GetActive() == this)
        return;
    unschedule(c_dialogsTimer);
    m_perkPopups.Disconnect();
}

void GuiLayer::AddConnectionSign()
{
    auto* sign = Dialogs().Create<GuiConnectionDialog>("gui_connection.ccbi");
    if (!sign)
        return;
    const Size screen = Director::instance().winSize();
    sign->setAnchor({0.5f, 1});
    sign->setPosition(screen.width / 2, m_nodeTop->boundingBox().y);
    addChild(sign);
    m_connections.AddConnection(
        Http::sharedInstance()->OnResponseStatus().Connect([sign](bool ok) { sign->SetShown(!ok); }));
}

void GuiLayer::DressAttackButton()
{
    if (const std::string skin = GetAttackSkin(); !skin.empty())
    {
        const Vec2 caption = m_labelAttack->position() - m_menuBattleControl->anchorInPoints();
        for (const uint32_t state : {ControlState::Normal, ControlState::Highlighted, ControlState::Disabled})
            m_menuBattleControl->setBackgroundSpriteForState(NineSlice::create(skin), state);
        m_menuBattleControl->setPreferredSize(
            m_menuBattleControl->backgroundForState(ControlState::Normal)->originalSize());
        m_labelAttack->setPosition(m_menuBattleControl->anchorInPoints() + caption);
    }
    renderGrey(m_menuBattleControl->backgroundForState(ControlState::Disabled), true);
}

bool GuiLayer::GoBack()
{
    if (m_chat->GoBack())
        return true;
    if (tutor::Enabled())
        return false;
    if (m_nodeBuildingSelector->isVisible() && m_nodeBuildingSelector->childCount() > 0)
        HideBuildingSelector();
    else if (IsPlacing())
        Home().CleanTempObjects();
    else if (m_popupMenu)
        EventBus::Instance()->m_selectBuilding.Call(nullptr);
    else
        return false;
    return true;
}

void GuiLayer::ShowPopupMenu(const GameBuilding* building)
{
    HidePopupMenu();
    if (!building)
        return;
    m_popupMenu = GuiLayerMenus::CreatePtr(*building, gc()->GetHomeMap());
    if (m_popupMenu)
        m_popupMenu->Show(*this);
}

void GuiLayer::HidePopupMenu()
{
    m_nodeHolderMenu->removeAllChildren();
    m_popupMenu.reset();
    ShowWidgetsBesideMenu(true);
}

bool GuiLayer::IsPlacing() const
{
    return HomeMapController::GetTempObject().has_value();
}

void GuiLayer::RefreshPopupMenu()
{
    if (!m_popupMenu)
        return;
    m_popupMenu->Refresh();
    m_popupMenu->Show(*this);
}

void GuiLayer::ShowMenu(IGuiMenu& menu)
{
    menu.AttachTo(*m_nodeHolderMenu);
    ShowWidgetsBesideMenu(!menu.IsFullScreenWidthTaken());
}

void GuiLayer::ShowWidgetsBesideMenu(bool show)
{
    m_nodeDailyQuest->setVisible(show);
    m_nodeBattlePass->setVisible(show);
    if (m_battlePass)
        show ? m_battlePass->Update() : m_battlePass->Hide();
}
