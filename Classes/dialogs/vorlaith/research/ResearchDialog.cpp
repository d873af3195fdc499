/*
 * Shows the next level of one unit or spell and starts its research, either for resources or with
 * a consumable. SetData binds building and subject, fills the window once and then subscribes to
 * the signals that refresh it. Update chooses between three views: top level reached, research
 * running, or the buttons with price and time. The boost percentage read for the shown price is
 * kept and sent along with the order; when a mismatch is signalled, the window is closed and
 * opened anew.
 */
#include "dialogs/vorlaith/research/ResearchDialog.h"

#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/InfoDialogObject.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/upgrade/UpgradePrice.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/GameBuilding.h"
#include "schemas/consumables_generated.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

#include <utility>

using Consumable::Effect;

CCB_CLASS(ResearchDialog);

ResearchDialog* ResearchDialog::ShowDialog(const GameBuilding* building, int id, ResearchType type)
{
    auto* dialog = building ? Dialogs().CreateAtHome<ResearchDialog>("research_dialog.ccbi") : nullptr;
    if (!dialog)
        return nullptr;
    dialog->SetData(*building, {type, id});
    gc()->GetStatManager()->Event("ForgeDialog", {{"action", "select"},
                                                  {"type", type == ResearchType::Unit ? "unit" : "spell"},
                                                  {"typeId", std::to_string(id)}});
    return Dialogs().PushDialog(dialog);
}

void ResearchDialog::OnLoaded()
{
    Reparent(m_nodeResearchCost, m_buttonResearch);
    Reparent(m_nodeConsumableCost, m_buttonConsumable);
}

void ResearchDialog::AddTouchDelegate()
{
    AddDelegateWithClose(m_nodeCloseBlock.GetNode(), true, 15 * utils::GetResolutionScale());
}

void ResearchDialog::SetData(const GameBuilding& building, const ResearchSubject& subject)
{
    // The subject, the body and the progress node's building must all be set before Update, which
    // reads them.
    m_subject = subject;
    m_buildingId = building.GetServerId();
    m_buildingType = building.GetTypeId();
    m_buildingConnection = CloseWhenOutdated(*this, building);
    m_body = InfoDialogObject::CreateInside(m_nodeForDialogObject.GetNode());
    m_nodeInProgress->SetBuilding(m_buildingId, this);
    Update();

    ResearchManager& research = *Sl::Get<ResearchManager>();
    m_connections.AddConnection(research.GetUpdateSignal().Connect([this] { Update(); }));
    m_connections.AddConnection(gc()->GetGotGameInfoSignal().Connect([this] { Update(); }));
    // Disabled once a request is out, so that a second press does not order again. UpdatePrice
    // sets the button anew at a later refresh.
    m_connections.AddConnection(
        research.GetResearchRequestSentConnection().Connect([this] { m_buttonResearch->setEnabled(false); }));
    m_connections.AddConnection(Consumables().GetUpdateConnectable().Connect([this](int) { UpdateConsumable(); }));
    m_connections.AddConnection(Shop().GetBpBoostMismatchConnection().Connect([this] { OnBoostMismatch(); }));
}

void ResearchDialog::Update()
{
    const int level = m_subject.GetLevel();
    // Signals can arrive without a change of level; the body is then left as it is. The level
    // shown is remembered only when there is a body to fill.
    if (m_body && std::exchange(m_shownLevel, level) != level)
    {
        if (m_subject.IsSpell())
            m_body->SetSpellUpgrade(m_subject.id);
        else
            m_body->SetUnitUpgrade(m_subject.id, this);
    }

    const bool isAtTop = m_subject.IsAtMaxLevel();
    // At level 4 the title offers level 5; at the top there is no next level to name.
    const std::string step = isAtTop
                                 ? tr(m_subject.IsSpell() ? "T_SPELL_MAX_LEVEL_ACHIEVED" : "T_UNIT_MAX_LEVEL_ACHIEVED")
                                 : tr("T_UPGRADE_TO_LEVEL", level + 1);
    UpdateLabel(m_labelTitle, m_subject.GetName() + ": " + step, c_objectTitleConfig);

    // At the top the progress node is not even asked. Thus just one of the three views is visible:
    // progress, the top level label or the buttons.
    const bool isBusy = !isAtTop && m_nodeInProgress->Update();
    m_nodeInProgress->setVisible(isBusy);
    m_labelMaxLevel->setVisible(isAtTop);
    m_nodeButtonsParent->setVisible(!isAtTop && !isBusy);
    // At the top there is no next level to price.
    if (!isAtTop)
        UpdatePrice();
}

void ResearchDialog::UpdatePrice()
{
    const bool isAvailable = m_subject.IsAvailable();
    // Stored together with the price drawn from it, so that OnResearch sends the percentage the
    // player saw and not one that has changed since.
    m_researchPercent = Boosts().GetBoostedResearchPercent();
    m_buttonResearch->setEnabled(isAvailable);
    m_buttonConsumable->setEnabled(isAvailable);
    CreateCostLines(m_nodeResearchCost.GetNode(), m_subject.GetCost(), !isAvailable);
    SetButtonSizeByContent(m_buttonResearch.GetNode(), m_nodeResearchCost.GetNode());

    m_labelResearchTime->setTextColor(isAvailable ? c_termsColor : c_obstacleColor);
    // An unavailable subject shows the building level it needs in place of the time, in the colour
    // of an obstacle.
    m_labelResearchTime->setString(
        isAvailable ? DescribeUpgradeTime(m_subject.GetTime())
                    : DescribeNeed("T_NEED_BUILDING", m_buildingType, m_subject.GetRequiredLevelOf(m_buildingType)));
    UpdateConsumable();
}

void ResearchDialog::UpdateConsumable()
{
    const Effect effect = Consumable::GetConsumableTypeForResearch(m_subject.type);
    const bool isHeld = effect != Effect::None;
    const float width = m_nodeButtonsParent->contentSize().width;
    m_nodeConsumable->setVisible(isHeld);
    // With a consumable the two offers share the row: at a width of 400, research stands at 100
    // and the consumable at 300. Without one, research moves to the middle at 200.
    m_nodeConsumable->setPositionX(0.75f * width);
    m_nodeResearch->setPositionX((isHeld ? 0.25f : 0.5f) * width);
    if (isHeld)
        ShowConsumableIcon(m_nodeConsumableCost.GetNode(), effect, !m_subject.IsAvailable());
}

void ResearchDialog::OnResearch()
{
    Shop().StartResearch(FindHomeBuilding(m_buildingId), m_subject, m_researchPercent);
}

void ResearchDialog::OnConsumable()
{
    // Asked again on the press, as the consumable may be gone since the button was drawn.
    const Effect effect = Consumable::GetConsumableTypeForResearch(m_subject.type);
    if (effect == Effect::None)
        return;
    const int item = Consumables().GetConsumable(effect);
    const bool isSpell = m_subject.IsSpell();
    // Level and item are copied when the question is asked, so a yes orders exactly what was
    // offered: from level 3 that is 4, even if the level changes meanwhile. The subject and
    // building are read from the window when the answer comes.
    const auto start = [=, this, level = m_subject.GetLevel() + 1] {
        Sl::Get<ResearchManager>()->StartResearch(m_subject.type, m_buildingId, m_subject.id, level, item);
    };
    Question{.title = tr(isSpell ? "T_TITLE_UPGRADE_SPELL" : "T_TITLE_UPGRADE_UNIT"),
             .message = tr(isSpell ? "T_CONFIRM_UPGRADE_SPELL" : "T_CONFIRM_UPGRADE_UNIT"),
             .consumableId = item,
             .onYes = start,
             .host = this}
        .Ask();
}

void ResearchDialog::OnBoostMismatch()
{
    // Without a parent the window is not on display, and a new one must not pop up in its place.
    if (!parent())
        return;
    Close();
    // A new window reads price and percentage afresh. If the building is gone, ShowDialog returns
    // null and the old window just stays closed.
    ShowDialog(FindHomeBuilding(m_buildingId), m_subject.id, m_subject.type);
}
