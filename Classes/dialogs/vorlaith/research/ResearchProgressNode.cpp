/*
 * Draws the research that runs in one building and offers two ways to end it at once. The owner
 * has to call SetBuilding before Update, as the research is looked up by the stored id. Update
 * fills in what stays the same and starts a timer, and Tick then redraws the time, the price and
 * the bar. Both buttons lead to ShowConfirmDialog, and nothing is spent until a yes there calls
 * Finish.
 */
#include "dialogs/vorlaith/research/ResearchProgressNode.h"

#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/upgrade/UpgradePrice.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/economy/ShopController.h"
#include "schemas/consumables_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using Consumable::Effect;

CCB_CLASS(ResearchProgressNode);

namespace
{
constexpr const char* c_timer = "research_progress_timer";

/// Finishes a research with an item or, when `consumableId` is 0, for premium currency. Does nothing once it has ended
/// by itself.
void Finish(int buildingId, int consumableId)
{
    // The question may have stood open for a while, so the building and its research are looked up
    // again by id before anything is paid.
    const GameBuilding* building = FindHomeBuilding(buildingId);
    if (!building || !FindRunningResearch(buildingId))
        return;
    // The item has to be used up first: the research ends on the client only when UseConsumable
    // reports success.
    if (consumableId <= 0)
        Shop().AccelerateResearch(building);
    else if (Consumables().UseConsumable(consumableId, buildingId))
        Sl::Get<ResearchManager>()->ClientFinishResearch(buildingId);
}
} // namespace

void ResearchProgressNode::OnLoaded()
{
    m_progressBar.Init(m_nodeProgressSize.GetNode(), m_clippingNodeProgress.GetNode(), m_spriteProgressEdge.GetNode());
    Reparent(m_nodeFinishCost, m_buttonFinish);
    Reparent(m_nodeForConsumable, m_buttonConsumable);
    // UpdateConsumable moves this node, so its place from the layout is kept here for the way
    // back.
    m_finishNodeX = m_nodeFinish->positionX();
    m_labelFinish->setString(tr("T_INSTANT_COMPLETE"));
    m_consumableConnection = Consumables().GetUpdateConnectable().Connect([this](int) { UpdateConsumable(); });
}

void ResearchProgressNode::SetBuilding(int serverId, CCBLayer* host)
{
    m_buildingId = serverId;
    m_host = host;
}

bool ResearchProgressNode::Update()
{
    const ResearchInfo* research = FindRunningResearch(m_buildingId);
    setVisible(research);
    // Stops the timer of an earlier call, so that none runs on for a hidden node.
    unschedule(c_timer);
    if (!research)
        return false;

    const ResearchSubject subject{research->type, research->id};
    // Must be set before UpdateConsumable, which picks the item by this type.
    m_researchType = subject.type;
    UpdateConsumable();
    const char* title = subject.IsSpell() ? "T_SPELL_RESEARCH_IN_PROGRESS" : "T_UNIT_RESEARCH_IN_PROGRESS";
    m_labelProgressTitle->setString(tr(title, subject.GetName(), subject.GetLevel() + 1));
    ArmyTile::ShowPicture(m_nodeForProgressIcon.GetNode(), ArmyTile::GetAsset(subject.id, subject.IsSpell()));
    schedule([this](float) { Tick(); }, c_timer, 1);
    // Fills in the time and price now rather than at the timer's first call.
    Tick();
    return true;
}

void ResearchProgressNode::Tick()
{
    const ResearchManager& manager = *Sl::Get<ResearchManager>();
    const ResearchInfo* research = manager.GetResearchInfo(m_buildingId);
    const int64_t left = std::max<int64_t>(manager.GetTimeLeft(m_buildingId), 0);
    // Comes before the null check, so that the timer also stops when the research has gone and no
    // time is left.
    if (left == 0)
        unschedule(c_timer);
    if (!research)
        return;

    UpdateLabel(m_labelCost, FormatGrouped(ShopController::TimeToStarmoney(left)));
    CentreRow(m_spriteRuby.GetNode(), m_labelCost.GetNode(), 6);
    UpdateLabel(m_labelProgressTime, utils::timeFormat::formatTime(left), LabelConfig({64, 38, 18, 255}));
    // A research from 1000 to 1600 with 150 left has a duration of 600, of which 450 is shown as
    // done.
    const int64_t duration = std::max<int64_t>(research->endTime - research->startTime, 0);
    m_progressBar.SetInfo(float(duration), float(duration - left));
}

void ResearchProgressNode::UpdateConsumable()
{
    const Effect effect = Consumable::GetConsumableTypeToFinishResearch(m_researchType);
    const bool isHeld = effect != Effect::None;
    if (isHeld)
        ShowConsumableIcon(m_nodeForConsumable.GetNode(), effect, false);
    ShowButton(m_buttonConsumable, isHeld);
    m_nodeFinish->setPositionX(isHeld ? m_finishNodeX : m_labelFinish->positionX());
}

void ResearchProgressNode::OnFinish()
{
    ShowConfirmDialog(0);
}

void ResearchProgressNode::OnConsumable()
{
    const Effect effect = Consumable::GetConsumableTypeToFinishResearch(m_researchType);
    // The item may have gone since the button was shown; the button is then refreshed and no
    // question is asked.
    if (QX_ASSERT(effect != Effect::None, "no consumable to use"))
        ShowConfirmDialog(Consumables().GetConsumable(effect));
    else
        UpdateConsumable();
}

void ResearchProgressNode::ShowConfirmDialog(int consumableId)
{
    // Update also tells whether the research still runs, so none that has ended is asked about.
    if (!m_host || !Update())
        return;
    const int price = ShopController::TimeToStarmoney(Sl::Get<ResearchManager>()->GetTimeLeft(m_buildingId));
    // Both callbacks hold the building's id and not this node, so they don't depend on its
    // lifetime. The question is withdrawn once the research ends by itself.
    CloseWhen(Question{.title = tr("T_TITLE_FINISH_RESEARCH"),
                       .message = tr("T_DESC_FINISH_RESEARCH"),
                       .price = {{c_resourceStarMoney, price}},
                       .consumableId = consumableId,
                       .onYes = [id = m_buildingId, consumableId] { Finish(id, consumableId); },
                       .host = m_host}
                  .Ask(),
              [id = m_buildingId] { return !FindRunningResearch(id); });
}
