/*
 * Joins the parts of the pre-battle screen: the deploy pane reports the chosen slot and the army's
 * cost, and this panel turns them into the price, the look of the battle button and the checks
 * before the start. SetIsland loads the stored army into the pane, and ToBattle stores it again
 * before it asks for the battle. The buttons for home and battle lock each other, so only one way
 * out can be under way. The statistics and the tutorial are told of the steps as well.
 */
#include "Crusade/raid/RSXCrusadePreBattleGuiLayer.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/windows/CrusadeShopDialog.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "utils/EventBus.h"
#include "utils/StatManager.h"

using namespace engine;

static const CCBClass<RSXCrusadePreBattleGuiLayer> s_class("CrusadePreBattleGui");

RSXCrusadePreBattleGuiLayer* RSXCrusadePreBattleGuiLayer::Create(int islandId)
{
    auto* panel = Dialogs().CreateFromModel<RSXCrusadePreBattleGuiLayer>("Dialogs/Crusade/CrusadePreBattleGui.rsa",
                                                                         "CrusadePreBattleGui");
    if (!panel)
        return nullptr;
    panel->setPositionX(0);
    panel->SetIsland(islandId);
    return panel;
}

void RSXCrusadePreBattleGuiLayer::OnLoaded()
{
    m_labelToHome->setString(tr("T_CRUSADE_TO_MAP"));
    m_labelToBattle->setString(tr("T_TO_BATTLE"));
    m_packSelector->Attach(*m_deployPane);
    // Either a slot is chosen or a building.
    m_connections.AddConnection(m_deployPane->GetSelectionSignal().Connect([](const CrusadeDeployPane::Item* slot) {
        // Only a chosen slot takes the building's selection away. The null that comes when a
        // choice ends is ignored, or it would also clear a building.
        if (slot)
            EventBus::Instance()->m_selectBuilding.Call(nullptr);
    }));
    m_connections.AddConnection(
        m_deployPane->GetCostSignal().Connect(std::bind_front(&RSXCrusadePreBattleGuiLayer::OnDeployCostChange, this)));
    // Undoes the lock that ToBattle sets after its request, so the player can try again.
    m_connections.AddConnection(gc()->GetCantStartBattle().Connect([this] { m_button_ToBattle->setEnabled(true); }));
    // OnDeployCostChange sends this action itself once the army becomes full. The button blinks
    // until the first battle's step is completed.
    m_connections.AddConnection(Voyage().GetCrusadeTutorConnection().Connect([this](CrusadeTutorAction action) {
        if (action == CrusadeTutorAction::DeployCostChanged && !Crusade::IsTutorStepCompleted(Crusade::FirstBattle))
            Crusade::SetBlinking(m_button_ToBattle.GetNode());
    }));
}

void RSXCrusadePreBattleGuiLayer::OnAdded()
{
    gc()->GetStatManager()->Event("CrusadeBattlePrepare", {{"action", "open"}});
    const float width = Director::instance().visibleSize().width;
    // toNode turns the screen's width into this panel's own coordinates, so the groups keep to the
    // middle and the right edge at different scales.
    m_nodeUpperMid->setPositionX(toNode({width / 2, 0}).x);
    m_nodeLowerRight->setPositionX(toNode({width, 0}).x);
}

void RSXCrusadePreBattleGuiLayer::SetIsland(int islandId)
{
    m_islandId = islandId;
    m_participants->SetIslandId(islandId);
    m_deployPane->SetArmy(islandId, Voyage().GetCrusadePacks(islandId));
}

void RSXCrusadePreBattleGuiLayer::OnDeployCostChange(const ResourceMap& cost, bool isFull)
{
    // Kept without the gold, because CanStart checks this map. With a cost of 100 of one resource
    // and a battle price of 30 gold both are shown, but only the 100 are checked.
    m_battleCost = cost;
    ResourceMap shown = cost;
    if (const int64_t gold = ChangeSceneManager::GetPayableBattlePrice(); gold > 0) // a lack of it is no refusal
        shown[c_resourceGold] += gold;
    CostGuiHelper{.m_node = m_nodeForBattleCost.GetNode(),
                  .m_cost = &shown,
                  .m_textColor = Color3B::White,
                  .m_available = PlayerResources(),
                  .m_fontSize = 21,
                  .m_spacing = 12,
                  .m_parentScale = utils::GetResolutionScale()}
        .FitIntoNode();
    // The look changes only when fullness does. m_isFull starts as true, so a first report of a
    // full army changes nothing and a first incomplete one turns the button grey. Grey is only a
    // look: the button stays enabled, so a press can still reach CanStart and be answered there.
    if (std::exchange(m_isFull, isFull) == isFull)
        return;
    (isFull ? renderNormal : renderGrey)(m_button_ToBattle.GetNode(), true);
    if (!isFull)
        Crusade::SetUnblinking(m_button_ToBattle.GetNode());
    else if (!Crusade::IsTutorStepCompleted(Crusade::FirstBattle))
        Voyage().CallCrusadeTutor(CrusadeTutorAction::DeployCostChanged);
}

bool RSXCrusadePreBattleGuiLayer::GoBack()
{
    // The second call is made only when the first closed nothing, so one step back closes the
    // rewards or the slot choice, not both.
    return m_participants->HideRewards() || m_deployPane->EndChoice();
}

void RSXCrusadePreBattleGuiLayer::ToHome()
{
    // A disabled button means that its way is already being taken, so neither a battle request nor
    // an opening map is crossed by the other.
    if (!m_button_ToBattle->isEnabled() || !m_button_ToHome->isEnabled())
        return;
    gc()->GetStatManager()->Event("CrusadeUI", {{"action", "open"}, {"from", "CrusadeBattlePrepare"}});
    // Stays enabled when the map didn't open, so the player can press it again.
    m_button_ToHome->setEnabled(!Scenes().OpenCrusadeMap(true, false));
}

void RSXCrusadePreBattleGuiLayer::ToBattle()
{
    if (!m_button_ToHome->isEnabled() || !CanStart())
        return;
    const CrusadePack::Slots packs = m_deployPane->GetCrusadePacks();
    // Stored before the start is tried: the chosen army is kept even when StartBattle refuses. The
    // tutorial's step is completed at this point too.
    Voyage().StoreCrusadePacks(m_islandId, packs);
    Crusade::SetTutorStepCompleted(Crusade::FirstBattle, true);
    if (!Voyage().StartBattle(m_islandId, packs))
        return;
    gc()->GetStatManager()->Event("CrusadeBattle", {{"action", "open"}});
    m_button_ToBattle->setEnabled(false);
    Scenes().WaitDialog(true);
}

// The checks stop at the first obstacle, so the player gets one answer per press: resources first,
// then the clan for the next portal island, and the empty slots last.
bool RSXCrusadePreBattleGuiLayer::CanStart()
{
    if (!Resources().CheckResources(m_battleCost))
    {
        OfferShop();
        return false;
    }
    if (m_islandId == Voyage().GetNextPortalMap() && !gc()->GetGameInfo().IsInClan())
    {
        gc()->AddNotification(tr("CRUSADE_PORTAL_NO_CLAN"));
        return false;
    }
    if (m_isFull)
        return true;
    // The statistics get this once per panel, while the notice and the flashing come with each
    // press.
    if (!std::exchange(m_isFullCapReported, true))
        gc()->GetStatManager()->Event("IsFullCap");
    gc()->AddNotification(tr("T_CRUSADE_ALL_SLOTS"));
    m_deployPane->CallEmptySlotsFlashing();
    return false;
}

void RSXCrusadePreBattleGuiLayer::OfferShop()
{
    if (Voyage().IsShopLocked())
        return gc()->AddNotification(tr("T_BUY_RESOURCES_HEADER"));
    Question{.title = tr("T_BUY_RESOURCES_HEADER"),
             .message = tr("T_CRUSADE_BATTLE_RESOURCES"),
             .yes = tr("T_CRUSADE_SHOP"),
             .onYes = [] { CrusadeShopDialog::Show(); }}
        .Ask();
}

void RSXCrusadePreBattleGuiLayer::PrepareOrientationAdapter(GuiOrientationAdapter& adapter)
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    const float scale = 1 / scaleX();
    // Insets are turned into the panel's units. At scaleX 0.5 the factor is 2, so a side inset of
    // 40 gives 40 here, and a bottom inset of 10 gives 20. The groups then rise by the larger
    // value, 40.
    const float side = insets.minSideInset * scale / 2;
    const float up = std::max(insets.bottomInset * scale, side);
    const auto keepClear = [&](Node* group, Orientation edge) {
        // Both groups move up and away from their own edge: the left one to the right, the right
        // one to the left.
        group->setPosition(group->position() + Vec2(edge == Orientation::Left ? side : -side, up));
        adapter.CheckAndAddElement(group, edge, scale, side);
    };
    keepClear(m_nodeLowerRight.GetNode(), Orientation::Right);
    keepClear(m_nodeLeftBot.GetNode(), Orientation::Left);
    m_participants->PrepareOrientationAdapter(&adapter);
}
