// What the home screen's buttons do, and what it has to tell.

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Logger.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/battle/OnlineAssaultInfoNode.h"
#include "dialogs/vorlaith/editor/VillageSelectDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "dialogs/vorlaith/home/HomeButtons.h"
#include "dialogs/vorlaith/sales/ChestsDialog.h"
#include "dialogs/vorlaith/sales/SaleDialog.h"
#include "dialogs/vorlaith/sales/ThreeChestsDialog.h"
#include "dialogs/vorlaith/shop/Clovers.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/system/Settings2Dialog.h"
#include "dialogs/vorlaith/upgrade/BuildingUpgradeSelector.h"
#include "dialogs/vorlaith/widgets/ActionIcon.h"
#include "engine/action/Actions.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CloverManager.h"
#include "map_layers/home/HomeMapLayerListener.h"
#include "platform/FBEvents.h"
#include "promo_actions/PromoActionsController.h"
#include "script/ScriptDialog.h"
#include "utils/EventBus.h"
#include "utils/ResourceSprites.h"
#include "utils/StatManager.h"
#include "utils/TimeFormat.h"

using namespace engine;

namespace
{
constexpr const char* c_selectorTimer = "building_selector_remove";
constexpr const char* c_infoWindows = "Dialogs/ResourceInfoDialog.rsa";

const CloverData* ActiveClover(CloverKind kind)
{
    return Clovers().GetActiveClover(kind);
}

void SetCloverNew(CloverKind kind, bool isNew)
{
    Sl::Get<PromoActionsController>()->SetNewCloverState(kind, isNew);
}

void OnAddStarMoney()
{
    IFBEvents::Instance()->SendEvent("billingWindowOpened", {});
    StatManager::Parameters parameters{{"action", "open"}, {"from", "ui"}};
    if (const CloverData* clover = ActiveClover(CloverKind::EventBilling))
        parameters["haveCloverId"] = std::to_string(clover->typeId);
    gc()->GetStatManager()->Event("billingWindow", parameters);
    StarmoneyShop2::ShowDialog(true);
}

void OnAddProtectionTime()
{
    Shop2Dialog::ShowShopDialog("Main Gui", ShopTab::Shields);
}

void OnMenuShop(bool toPearls)
{
    if (toPearls)
        Shop2Dialog::ShowPerlShopDialog("Main Gui");
    else
        Shop2Dialog::ShowShopAny("Main Gui");
}

void OnMenuBattle()
{
    PvpPveDialog::ShowDialog("Main Gui");
}

void OnButtonEditTown()
{
    VillageSelectDialog::ShowDialog();
}

void OnMenuSettings()
{
    if (!Dialogs().IsCurrent<Settings2Dialog>())
        Dialogs().PushDialog(Settings2Dialog::Create(), DialogAction::CloseCurrent);
}

void OnMenuShield()
{
    ScriptDialog::ShowDialog("Dialogs/ShieldInfoDialog.rsa", "ShieldInfoDialog");
}

void OnMenuResource(int resourceId)
{
    ScriptDialog* dialog = tutor::Enabled() ? nullptr : ScriptDialog::ShowDialog(c_infoWindows, "ResourceInfoDialog");
    if (!dialog)
        return;
    dialog->SetInt("resourceId", resourceId);
    dialog->Call("SetResource");
}

void OnMenuExp()
{
    if (!tutor::Enabled())
        ScriptDialog::ShowDialog(c_infoWindows, "ExpInfoDialog");
}

void OnGoldenChest()
{
    const CloverData* clover = ActiveClover(CloverKind::NewbieBilling);
    if (!clover || tutor::Enabled())
        return;
    gc()->GetStatManager()->Event("clover",
                                  {{"info_action", "gui_chest_tap"}, {"clover_id", std::to_string(clover->typeId)}});
    if (Clovers().IsPseudoNewbie(clover->typeId))
        return void(StarmoneyShop2::ShowDialog(true));
    SaleDialog::ShowDialog();
}

void ShowPurchaseFailedMessage()
{
    LoggerDoLog(ILogger::Info, "Dialogs", "GuiLayer::ShowPurchaseFailedMessage");
    Tell(tr("T_PREMIUM_CURRENCY_PURCHASE_ERROR"));
}
} // namespace

HOME_BUTTON("OnAddStarMoney", OnAddStarMoney);
HOME_BUTTON("OnAddProtectionTime", OnAddProtectionTime);
HOME_BUTTON("OnMenuBattle", OnMenuBattle);
HOME_BUTTON("OnMenuSettings", OnMenuSettings);
HOME_BUTTON("OnButtonEditTown", OnButtonEditTown);
HOME_BUTTON("OnShield", OnMenuShield);
HOME_BUTTON("OnShieldBar", OnMenuShield);
HOME_BUTTON("OnGold", [] { OnMenuResource(c_resourceGold); });
HOME_BUTTON("OnFood", [] { OnMenuResource(c_resourceFood); });
HOME_BUTTON("OnSand", [] { OnMenuResource(c_resourceSand); });
HOME_BUTTON("OnExp", OnMenuExp);

std::function<void()> GuiLayer::FindHandler(const std::string& selector)
{
    if (selector == "OnMenuShop")
        return [] { OnMenuShop(HasUnseenPearlShop()); };
    if (selector == "OnHammer" || selector == "OnHammerBar")
        return [this] { OnHammer(); };
    return home_buttons::Find(selector);
}

void GuiLayer::OnBuild(int typeId)
{
    if (!m_listener)
        return;
    HidePopupMenu();
    m_listener->AddBuildingGizmo(typeId);
}

void GuiLayer::OnHammer()
{
    const bool exists = m_nodeBuildingSelector->childCount() > 0;
    if (exists && m_nodeBuildingSelector->isVisible())
        return HideBuildingSelector();
    unschedule(c_selectorTimer);
    m_nodeBuildingSelector->setVisible(true);
    EventBus::Instance()->m_selectBuilding.Call(nullptr);
    if (exists)
        return;
    if (auto* list = BuildingUpgradeSelector::Create([this] { HideBuildingSelector(); }))
    {
        list->AddExceptNode(m_buttonHammer.GetNode());
        list->AddExceptNode(m_nodeBuildingSelector->parent()); // the bar beside it, which opens it too
        m_nodeBuildingSelector->addChild(list);
    }
}

void GuiLayer::HideBuildingSelector()
{
    m_nodeBuildingSelector->setVisible(false);
    scheduleOnce([this](float) { m_nodeBuildingSelector->removeAllChildren(); }, 10, c_selectorTimer);
}

void GuiLayer::SchedulePurchaseFailedMessage()
{
    scheduleOnce([](float) { ShowPurchaseFailedMessage(); }, 0, "gui_purchase_failed");
}

void GuiLayer::OnOnlineAssaultStart(const OnlineAssaultInfo& info)
{
    m_nodeOnlineAssaultInfoHolder->removeAllChildren();
    OnlineAssaultInfoNode* panel = OnlineAssaultInfoNode::Create();
    if (!panel)
        return;
    panel->SetInfo(&info);
    m_nodeOnlineAssaultInfoHolder->addChild(panel);
}

void GuiLayer::OnOnlineAssaultEnd()
{
    if (auto* panel =
            dynamic_cast<OnlineAssaultInfoNode*>(m_nodeOnlineAssaultInfoHolder->childByName("OnlineAssaultInfoNode")))
        panel->RemoveAnimated();
}

void GuiLayer::OnNewClover(CloverKind kind)
{
    SetCloverNew(kind, true);
    m_dueClovers.insert(kind);
}

/// Takes the clovers that lay on the map when the player left it for plain offers from now on.
void GuiLayer::AnnounceCloversLeftBehind()
{
    for (const CloverKind kind : {CloverKind::Billing, CloverKind::NewbieBilling, CloverKind::EventBilling})
    {
        if (Sl::Get<PromoActionsController>()->IsCloverNew(kind))
            SetCloverNew(kind, false);
    }
}

/// Announces one clover, when no window is in the way.
void GuiLayer::CheckShowDialogs()
{
    if (m_dueClovers.empty() || !isRunning() || Dialogs().GetCurrentDialog() || IsPlacing())
        return;
    switch (m_dueClovers.extract(m_dueClovers.begin()).value())
    {
    case CloverKind::Billing:
        SetCloverNew(CloverKind::Billing, false);
        if (ActiveClover(CloverKind::Billing))
            ChestsDialog::ShowDialog(CloverKind::Billing, ChestsDialog::Mode::Dropping);
        break;
    case CloverKind::NewbieBilling:
        if (m_listener && ActiveClover(CloverKind::NewbieBilling))
            m_listener->RunNewbieCloverAnimation();
        break;
    case CloverKind::EventBilling:
        OnEventClover();
        break;
    }
}

void GuiLayer::OnEventClover()
{
    const CloverData* clover = ActiveClover(CloverKind::EventBilling);
    if (!clover || !m_listener)
        return;
    const auto offer = [hasAsset = !clover->asset.empty()] {
        if (hasAsset)
            StarmoneyShop2::ShowDialog(true);
        else
            BonusDialog::ShowDialog();
        SetCloverNew(CloverKind::EventBilling, false);
    };
    m_listener->RunEventCloverAnimation(offer, clover->asset);
}

void GuiLayer::OnGoldenKey()
{
    ThreeChestsDialog::ShowDialog();
    ShowGoldenChest();
    gc()->GetStatManager()->Event("clover", {{"info_action", "key_tap"}});
    SetCloverNew(CloverKind::NewbieBilling, false);
}

/// Shows the golden chest, which stands for the newbie's clover, for as long as that lasts.
void GuiLayer::ShowGoldenChest()
{
    m_nodeGoldenChest->removeAllChildren();
    m_goldenChestEnd.Unschedule();
    const CloverData* clover = ActiveClover(CloverKind::NewbieBilling);
    auto* icon = clover ? Dialogs().Create<ActionIcon>("action_icon.ccbi") : nullptr;
    if (!icon)
        return;

    SFLI::FrameLoader::Instance().LoadFile("Clover.sfli");
    Action* wobble = RepeatForever::create(CreateAnimationWithRange("golden_chest_%.4d.png", 0, 59, 0.033f));
    icon->runAction(wobble)->step(0);
    icon->StartUpdate(1, [end = clover->endTime] {
        const int64_t left = gc()->GetTimeLeft(end);
        return left > 0 ? utils::timeFormat::formatTimeHMS(left) : std::string();
    });
    icon->SetTouchCallback(OnGoldenChest);
    icon->setPosition(Vec2(m_nodeGoldenChest->contentSize()) / 2);
    m_nodeGoldenChest->addChild(icon);
    m_goldenChestEnd.Schedule([this] { ShowGoldenChest(); }, clover->endTime + 1);
}
