/*
 * Shows what one building's next level costs and passes the purchase to the shop.
 * ShowUpgradeDialog fills the dialog through SetBuilding before pushing it. SetBuilding sends a
 * top event's building to a block of its own, and takes the others through ShowTerms to one of the
 * price methods. ShowTerms has to run first, since it sets the m_nextLevelLocked that the prices
 * read and the time text that the choice of costs copies. The button leads through OnUpgrade to
 * StartUpgrade, which works from the stored ids and not from a building pointer.
 */
#include "dialogs/vorlaith/upgrade/UpgradeDialog.h"

#include "common/utils/Assert.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "consumables/ConsumablesLib.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/upgrade/UpgradePrice.h"
#include "dialogs/vorlaith/upgrade/UpgradeSelectableBlock.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "schemas/buildings_generated.h"
#include "schemas/consumables_generated.h"
#include "top_event/UpgradeEventBuildingBlock.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

#include <algorithm>
#include <utility>

using namespace engine;
using GameBuildingHelpers::BuildingTypeHasClass;
using Class = Lib::Buildings::Class;

CCB_CLASS(UpgradeDialog);

UpgradeDialog* UpgradeDialog::ShowUpgradeDialog(const GameBuilding* building, DialogAction action, int consumableId,
                                                bool withStatistics)
{
    auto* dialog = Dialogs().CreateAtHome<UpgradeDialog>("upgrade_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetBuilding(building, consumableId);
    if (!Dialogs().PushDialog(dialog, action))
        return nullptr;
    // The state is filled where a price is drawn on the dialog's own button. It stays empty for a
    // top event's building, for a choice of costs and after an early return from SetBuilding, so
    // none of these reports an opening.
    if (withStatistics && !dialog->m_trapState.empty())
        dialog->ReportTrap("open", true);
    return dialog;
}

void UpgradeDialog::OnLoaded()
{
    Reparent(m_nodeUpgradeCost, m_buttonUpgrade);
    // Stays off until ShowTerms finds the level open. If SetBuilding returns early, nothing can be
    // bought from a half-filled window.
    m_buttonUpgrade->setEnabled(false);
    m_upgradeUnlockBlock->setVisible(false);
}

void UpgradeDialog::AddTouchDelegate()
{
    AddDelegateWithClose(m_nodeContent.GetNode(), true, 15 * utils::GetResolutionScale());
}

void UpgradeDialog::OnCloseInternal()
{
    ReportTrap("close", false);
}

void UpgradeDialog::onKeyBackPressed()
{
    // While the tutor is on, the key works only if this window's close button is enabled, so it
    // gives no way out that the button would deny.
    if (!tutor::Enabled() || SimpleGuiElement::IsEnabled(GetWindowName(), "m_closeButton"))
        Close();
}

bool UpgradeDialog::IsTouchInCloseButtonRect(const Touch* touch) const
{
    return IsTouched(m_closeButton.GetNode(), touch);
}

void UpgradeDialog::SetBuilding(const GameBuilding* building, int consumableId)
{
    if (!QX_ASSERT(building, "UpgradeDialog::SetBuilding: building = NULL"))
        return;
    // The building is remembered by id and level. OnBoostMismatch looks it up again by the server
    // id, as it may be gone by then.
    m_buildingServerId = building->GetServerId();
    m_buildingTypeId = building->GetTypeId();
    m_buildingLevel = building->GetLevel();
    m_consumableId = consumableId;
    // Has to come before the check of the next level: an event building is shown without a table
    // row for level + 1 and without ShowTerms.
    if (BuildingTypeHasClass(m_buildingTypeId, Class::TopEvent))
        return SetTopEventBuilding(*building);

    // A building at level 3 needs row 4. No such row means that it is at its highest level, and
    // level 0 or below is refused as well.
    const auto* next = BuildingTable().GetBuildingLevel(m_buildingTypeId, m_buildingLevel + 1);
    if (!QX_ASSERT(next && m_buildingLevel > 0,
                   "building level is out of range or max. BuildingId(%d) BuildingLevel(%d)", m_buildingTypeId,
                   m_buildingLevel))
        return;
    m_buildingConnection = CloseWhenOutdated(*this, *building);
    UpdateLabel(m_labelTitle, tr("T_UPGRADE_TO_LEVEL", m_buildingLevel + 1), c_objectTitleConfig);
    m_upgradeDialogObject->SetBuilding(m_buildingTypeId, m_buildingLevel);
    if (!ShowTerms(next->buildTime()))
        return;

    // The list of unlocked things and the description exclude each other. Both are set before the
    // price, because CheckSelectableCost may hide the two of them again.
    const bool unlocks = m_upgradeUnlockBlock->SetLibBuildingLevel(next);
    m_upgradeUnlockBlock->setVisible(unlocks);
    m_nodeDescription->setVisible(!unlocks);
    if (!unlocks)
        m_labelDescription->setString(TextFor("T_BUILDING_DESCRIPTION_", m_buildingTypeId));

    if (consumableId < 1 || building->IsWall())
        ShowResourcePrice();
    else
        ShowConsumablePrice();
}

void UpgradeDialog::SetTopEventBuilding(const GameBuilding& building)
{
    UpdateLabel(m_labelTitle, tr("T_UPGRADE_TOPEVENT_BUILDING"), c_objectTitleConfig);
    m_nodeUpgrade->setVisible(false);
    m_upgradeDialogObject->SetEventBuilding(m_buildingTypeId, m_buildingLevel);

    UpgradeEventBuildingBlock* block = UpgradeEventBuildingBlock::create();
    if (!block || !block->InitWithBuilding(building))
        return;
    const Size screen = Director::instance().visibleSize();
    block->SetParent(this);
    // The middle of the screen's upper edge, turned into the dialog's own coordinates. On a screen
    // of 1000 by 600 that is the point (500, 600) before the conversion.
    block->setPosition(toNode({screen.width / 2, screen.height}));
    addChild(block);
}

void UpgradeDialog::UpdateEventBuilding(int level)
{
    // The id is still -1 if SetBuilding never accepted a building. There is then nothing to
    // update, and the window closes.
    if (!QX_ASSERT(m_buildingServerId > 0, "UpgradeDialog::Refresh building not found"))
        return Close();
    m_buildingLevel = level;
    m_upgradeDialogObject->UpdateEventBuilding(level);
}

/// Shows how long the upgrade takes, or what has to come first. False when nothing could ever allow it.
bool UpgradeDialog::ShowTerms(int64_t buildTime)
{
    // An item makes the upgrade instant whatever the build time is. Otherwise the time shown is
    // the one after the boosts.
    std::string terms = m_consumableId > 0 || buildTime == 0
                            ? tr("T_INSTANT_UPGRADE")
                            : DescribeUpgradeTime(Boosts().GetBoostedConstructionTime(buildTime));
    // A reason handed to the callback overwrites the time, so the label must be set after this
    // call.
    const ShopController::NextLevel next = Shop().CheckNextLevelAvailable(
        m_buildingTypeId, m_buildingLevel, [&](const std::string& reason) { terms = reason; });
    if (!QX_ASSERT(next != ShopController::UNAVAILABLE,
                   "UpgradeDialog::SetBuilding: Upgrade dialog showed for building that cant be upgraded. "
                   "BuildingId(%d) BuildingLevel(%d)",
                   m_buildingTypeId, m_buildingLevel))
        return false;

    // A locked level still gets its window and its price, with the button off and the reason in
    // the obstacle colour.
    m_nextLevelLocked = next == ShopController::LOCKED;
    m_buttonUpgrade->setEnabled(!m_nextLevelLocked);
    m_labelUpgradeTime->setTextColor(m_nextLevelLocked ? c_obstacleColor : c_termsColor);
    m_labelUpgradeTime->setString(terms);
    return true;
}

void UpgradeDialog::ShowResourcePrice()
{
    ShopController& shop = Shop();
    const ResourceMap cost = shop.GetUpgradeBuildingCost(m_buildingTypeId, m_buildingLevel, -1);
    const auto isBoostable = [](const auto& entry) { return BoostTable().IsResourceBoostable(entry.first); };
    // One boostable resource in the cost is enough. Without any, m_boostPercent keeps its -1 and a
    // change of boosts doesn't reopen the window.
    if (std::ranges::any_of(cost, isBoostable))
    {
        m_boostMismatchConnection = shop.GetBpBoostMismatchConnection().Connect([this] { OnBoostMismatch(); });
        m_boostPercent = Boosts().GetBoostedConstructionPercent();
    }
    // Comes after the boost percent, which is handed on to the block with the choices. A locked
    // level shows the plain cost even if the building has several ways to pay.
    if (!m_nextLevelLocked && CheckSelectableCost())
        return;
    // The lines must be in the node before the button is fitted, because the fitting measures
    // them. Their result, whether the player can pay, goes into the state for the statistics.
    m_trapState = DescribeState(CreateCostLines(m_nodeUpgradeCost.GetNode(), cost, m_nextLevelLocked));
    SetButtonSizeByContent(m_buttonUpgrade.GetNode(), m_nodeUpgradeCost.GetNode());
}

/// True when the choice of costs has taken the place of the window's lower part.
bool UpgradeDialog::CheckSelectableCost()
{
    if (!BuildingTable().HaveSelectableCost(m_buildingTypeId))
        return false;
    auto* block = Dialogs().Create<UpgradeSelectableBlock>("upgrade_selectable_block.ccbi");
    // When the block can't be filled, for example because there are no costs to choose from,
    // ShowResourcePrice goes on with the ordinary price. The time text is the one ShowTerms has
    // just written.
    if (!block || !block->InitWithBuilding(m_buildingTypeId, m_buildingLevel, m_buildingServerId,
                                           m_labelUpgradeTime->string(), m_boostPercent))
        return false;
    block->setPositionX(m_nodeContent->contentSize().width / 2);
    m_nodeContent->addChild(block);
    m_upgradeUnlockBlock->setVisible(false);
    m_nodeDescription->setVisible(false);
    m_nodeUpgrade->setVisible(false);
    return true;
}

void UpgradeDialog::ShowConsumablePrice()
{
    ConsumablesManager& items = Consumables();
    const auto* type = Lib::Loc::Get<Lib::Consumables>()->GetType(items.GetConsumableInfo(m_consumableId).typeId);
    if (!QX_ASSERT(type, "Upgrade dialog is opened for broken consumable"))
        return Close();
    // Needed before UpdateConsumableButton, which looks for a substitute by this effect.
    m_consumableEffect = type->effect();
    // An item pays here, so "no_resources" can't appear in the state.
    m_trapState = DescribeState(true);
    ShowConsumableIcon(m_nodeUpgradeCost.GetNode(), m_consumableEffect, m_nextLevelLocked);
    // The id given by the caller may already be gone, so it is checked once now and again at each
    // update.
    UpdateConsumableButton(m_consumableId);
    m_consumablesConnection = items.GetUpdateConnectable().Connect([this](int id) { UpdateConsumableButton(id); });
}

/// Another item of the same effect takes the place of one that has gone.
void UpgradeDialog::UpdateConsumableButton(int changedId)
{
    const ConsumablesManager& items = Consumables();
    // With item 7 in use, news of item 9 is ignored, while news of 7, or an id of 0 or below,
    // leads to the check. An item that still passes it is kept.
    if (m_consumableId <= 0 || (changedId > 0 && changedId != m_consumableId) || items.CheckConsumable(m_consumableId))
        return;
    m_consumableId = items.GetConsumable(m_consumableEffect);
    if (m_consumableId <= 0)
        Close();
}

void UpgradeDialog::OnUpgrade()
{
    if (m_consumableId < 1)
        return StartUpgrade(-1);
    // Resources are spent without a question, an item only after a yes. The lambda reads
    // m_consumableId when the answer comes, so a substitute found in the meantime is the one used.
    Question{.title = tr("T_TITLE_UPGRADE_BUILDING"),
             .message = tr("T_CONFIRM_UPGRADE_BUILDING"),
             .consumableId = m_consumableId,
             .onYes = [this] { StartUpgrade(m_consumableId); },
             .host = this}
        .Ask();
}

void UpgradeDialog::StartUpgrade(int consumableId)
{
    // The exchange lets the first call through and stops later ones, so a double press can't buy
    // twice. The flag is never reset: each dialog starts one upgrade at most.
    if (!QX_ASSERT(m_buildingServerId != 0, "UpgradeDialog::StartUpgrade(): wtf? m_buildingServerId == 0") ||
        std::exchange(m_upgradeStarted, true))
        return;
    ReportTrap("upgrade", true);
    // The percent behind the displayed price goes along with the purchase, or -1 where no boost
    // acted on it.
    Shop().UpgradeItem(m_buildingServerId, true, -1, consumableId, m_boostPercent);
    Close();
}

void UpgradeDialog::OnBoostMismatch()
{
    const GameBuilding* building = FindHomeBuilding(m_buildingServerId);
    if (!building)
        return;
    // This dialog has to go first, as ShowUpgradeDialog refuses to open on top of another. The new
    // one works out cost and percent afresh.
    Close();
    ShowUpgradeDialog(building, DialogAction::CloseAll, m_consumableId);
}

std::string UpgradeDialog::DescribeState(bool affordable) const
{
    const BuildingManager& buildings = Buildings();
    // The order here is the order of the words. A locked level with all builders busy and enough
    // resources gives "locked | no_builders"; with no obstacle the result is "can_upgrade", so it
    // is never empty.
    const std::pair<bool, const char*> obstacles[] = {
        {m_nextLevelLocked, "locked"},
        {!affordable, "no_resources"},
        {buildings.GetBuildersInUse() == buildings.GetBuilders(), "no_builders"}};
    std::string state;
    for (const auto& [stands, word] : obstacles)
        if (stands)
            state.append(state.empty() ? "" : " | ").append(word);
    return state.empty() ? "can_upgrade" : state;
}

void UpgradeDialog::ReportTrap(const char* action, bool withState) const
{
    // The type is still -1 in a dialog that was never filled, and must not reach the class lookup.
    // Buildings other than traps are not reported.
    if (m_buildingTypeId < 0 || !BuildingTypeHasClass(m_buildingTypeId, Class::Trap))
        return;
    StatManager::Parameters parameters{{"info_action", action}};
    if (withState)
        parameters["info_state"] = m_trapState;
    gc()->GetStatManager()->Event("TrapUpgradeDialog", parameters);
}
