/*
 * Runs the window in which diamonds are raised, unlocked and recycled for one selected type of
 * unit or building. OnLoaded gathers the controls of each effect into m_sections, and OnAdded
 * makes the first selection. ShowTarget redraws the window for the selected type through
 * ShowLocked or ShowEffects; the latter writes levels and prices, after which UpdateResources
 * decides what can be paid. The button handlers ask the diamond manager to act and redraw on
 * success, and the manager's update signal leads to the same redraw.
 */
#include "dialogs/vorlaith/diamonds/DiamondDialog.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/scene/Director.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/village/BuildingManager.h"
#include "schemas/diamonds_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

#include <algorithm>

using namespace engine;
using std::to_string;

CCB_CLASS(DiamondDialog);

namespace
{
constexpr int c_frontZ = 999;
constexpr float c_fingerRoom = 40; // layout units
constexpr float c_infoGap = 34;    // from the name to the middle of its button

std::string InPercent(float share)
{
    // The share is a fraction: 0.05 becomes 5 before it is formatted.
    return "+" + FormatDecimal(share * 100, 2) + "%";
}

void ShowResource(Node& node, int resourceId)
{
    // Cleared first, or pictures would pile up with each selection. An id of 0 or less leaves the
    // node empty.
    node.removeAllChildren();
    if (resourceId > 0)
        utils::image::StretchImageIntoNode(&node, "icon_resource_" + to_string(resourceId) + "_big.png");
}

/// An unavailable button still answers a tap: it says what is missing.
void SetAvailable(ControlButton& button, bool available)
{
    // The zoom setting doubles as the record of availability: Upgrade reads it back to decide
    // whether a tap may go through. Setting it for looks alone would change what the button does.
    button.setZoomOnTouchDown(available);
    if (available)
        renderNormal(&button, true);
    else
        renderGrey(&button, true);
}
} // namespace

DiamondDialog* DiamondDialog::Show(bool units)
{
    auto* dialog = Dialogs().CreateFromModelAtHome<DiamondDialog>("Dialogs/Diamonds/DiamondDialog.rsa");
    // Has to be set before OnAdded runs, which opens the tab it names.
    if (dialog)
        dialog->m_isUnits = units;
    return Dialogs().PushDialog(dialog);
}

DiamondDialog::~DiamondDialog()
{
    // The table was given this dialog as its source in OnLoaded. Taking it back keeps a table that
    // outlives the dialog from calling into it. Without a loaded model there is no table to tell.
    if (m_tableView.IsInit())
        m_tableView->setSource(nullptr);
}

void DiamondDialog::OnLoaded()
{
    // The order must follow the values of Effect, because a section is looked up by
    // size_t(effect). The ability has no stat line of this kind, hence the null.
    m_sections = {Section{m_nodeCardHealth.GetNode(), m_labelHealthLvl.GetNode(), m_statLineHealth.GetNode(),
                          m_button_OnHealth.GetNode(), m_labelCostHealth.GetNode(), m_nodeResHealth.GetNode(),
                          m_spriteCheckHealth.GetNode()},
                  Section{m_nodeCardAttack.GetNode(), m_labelAttackLvl.GetNode(), m_statLineAttack.GetNode(),
                          m_button_OnAttack.GetNode(), m_labelCostAttack.GetNode(), m_nodeResAttack.GetNode(),
                          m_spriteCheckAttack.GetNode()},
                  Section{m_nodeAbilityContent.GetNode(), m_labelAbilityLvl.GetNode(), nullptr,
                          m_button_OnAbility.GetNode(), m_labelCostAbility.GetNode(), m_nodeResAbility.GetNode(),
                          m_spriteCheckAbility.GetNode()}};
    // The layout's own measures are noted here, before ShowPuzzle resizes the bar and ShowTarget
    // and ShowEffects move the cards.
    m_fullPuzzleBar = m_spriteProgressFull->contentSize();
    m_cardsPlace = m_nodeCards->position();
    m_cardPlaces = {m_nodeCardHealth->positionX(), m_nodeCardAttack->positionX()};
    m_button_OnTab1->setZoomOnTouchDown(false);
    m_button_OnTab2->setZoomOnTouchDown(false);
    m_tableView->setDirection(ScrollView::Direction::Vertical);
    m_tableView->setFillOrder(TableView::FillOrder::TopDown);
    m_tableView->setSource(this);
    SetUpTexts();
}

void DiamondDialog::SetUpTexts()
{
    const std::pair<Label*, const char*> texts[] = {{m_labelTitleTab1.GetNode(), "T_TAB_UNITS"},
                                                    {m_labelTitleTabActive1.GetNode(), "T_TAB_UNITS"},
                                                    {m_labelTitleTab2.GetNode(), "T_TAB_BUILDINGS"},
                                                    {m_labelTitleTabActive2.GetNode(), "T_TAB_BUILDINGS"},
                                                    {m_labelHealthTitle.GetNode(), "T_DIAMOND_HEALTH"},
                                                    {m_labelAttackTitle.GetNode(), "T_DIAMOND_ATTACK"},
                                                    {m_labelRaiseHealth.GetNode(), "T_DIAMOND_RAISE"},
                                                    {m_labelRaiseAttack.GetNode(), "T_DIAMOND_RAISE"},
                                                    {m_labelRaiseAbility.GetNode(), "T_DIAMOND_RAISE"},
                                                    {m_labelReset.GetNode(), "T_DIAMOND_RECYCLE"},
                                                    {m_labelUnlock.GetNode(), "T_DIAMOND_UNLOCK"},
                                                    {m_labelNotReady.GetNode(), "T_DIAMOND_ABILITY_NOT_IMPLEMENTED"}};
    for (const auto& [label, key] : texts)
        label->setString(tr(key));
}

void DiamondDialog::OnStarted()
{
    SetUpTooltip();
    // The resource id is ignored: whichever resource changes, prices and amounts are compared
    // anew.
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect([this](int) {
        UpdateResources();
        if (m_nodeAbilityLocked->isVisibleOnStage())
            ShowAbility(false); // a piece of its puzzle may have come
    }));
    m_connections.AddConnection(Diamonds().GetUpdateConnection().Connect([this] { ShowEffects(true); }));
}

/// The texts of abilities can only be worked out for the window on top.
void DiamondDialog::OnAdded()
{
    // Only the first time, while nothing is selected. Coming back to the top later keeps the
    // player's tab and selection.
    if (m_selected.id < 0)
        SelectTab(m_isUnits);
}

// The selected type

void DiamondDialog::ShowTarget()
{
    const int id = m_selected.id;
    m_labelName->setString(TextFor(m_isUnits ? "T_UNIT_" : "T_BUILDING_", id));
    // Places the button right after the last line of the name. The line's width is in the label's
    // own units and so has to be scaled: a label starting at 100 with a line of 200 at scale 0.5
    // puts the button at 100 + 100 + 34 = 234.
    m_button_OnInfo->setPositionX(m_labelName->boundingBox().x + m_labelName->lastLineWidth() * m_labelName->scaleX() +
                                  c_infoGap);
    m_nodeOpen->setVisible(!m_selected.isLocked);
    m_nodeLocked->setVisible(m_selected.isLocked);
    m_nodeAbility->setVisible(m_isUnits);
    // Buildings have no ability below the cards, so these move to half the height of the open
    // part.
    m_nodeCards->setPosition(m_isUnits ? m_cardsPlace : Vec2(m_cardsPlace.x, m_nodeOpen->contentSize().height / 2));
    ShowButton(m_button_OnReset, !m_selected.isLocked);
    // The info window for buildings is opened on a real building, so at least one of the type must
    // stand; units need no such check.
    ShowButton(m_button_OnInfo, !m_selected.isLocked && (m_isUnits || Buildings().GetBuildingsCountOfType(id) > 0));

    // Reset first, so that a type without diamonds does not keep the resource of the one selected
    // before. Only the first diamond is asked, which takes all diamonds of a type to be paid with
    // the same resource.
    m_resourceId = -1;
    if (const auto* diamonds = Diamonds().GetDiamondsInfoForTarget(m_isUnits, id); diamonds && !diamonds->empty())
        if (const Lib::Diamond::Type* type = DiamondTable().GetDiamondType(diamonds->begin()->second))
            m_resourceId = type->upgradeResId();
    ShowResource(*m_nodeResItem, m_resourceId);
    for (const Section& section : m_sections)
        ShowResource(*section.resource, m_resourceId);

    if (m_selected.isLocked)
        ShowLocked(m_selected);
    else
        ShowEffects(false);
    // ShowEffects has already done this for an open type; for a locked one this is the only call.
    UpdateResources();
}

void DiamondDialog::ShowLocked(const EntityData& row)
{
    ShowDiamondTarget(*m_nodeLockedItemIcon, m_isUnits, row.id);
    // What unlocks a type is a building on both tabs, hence the fixed false.
    ShowDiamondTarget(*m_nodeForLocker, false, row.unlockBuildingType);
    // From level 2 on another text is used than for level 1 or for the -1 that stands for no
    // level.
    m_labelLockReason->setString(
        DescribeNeed(row.unlockLevel >= 2 ? "T_NEED_BUILDING_2ROWS" : "T_CONDITION_BUILDING_FIRST",
                     row.unlockBuildingType, row.unlockLevel));

    const int ability = Diamonds().GetDiamondId(m_isUnits, row.id, Effect::Ability);
    const Lib::Diamond::Type* type = ability > 0 ? DiamondTable().GetDiamondType(ability) : nullptr;
    // The node's visibility also carries the result of the null check: past the return below, type
    // is known to exist.
    m_nodeLockerRes->setVisible(type && NeedsUnlock(*type));
    if (!m_nodeLockerRes->isVisible())
        return;
    ShowResource(*m_nodeForLockerRes, type->unlockResId());
    const int64_t held = Resources().GetResource(type->unlockResId());
    // Capped at what is needed: with 70 held and 50 required it shows 50.
    m_labelLokerResAmount->setString(to_string(std::min<int64_t>(held, type->unlockAmount())));
}

void DiamondDialog::ShowEffects(bool animate)
{
    // The update signal can call this while nothing is selected yet or while a locked type is
    // shown, and then there is nothing to redraw.
    if (m_selected.id < 0 || m_selected.isLocked)
        return;
    UpdateEffect(Effect::Health, animate);
    UpdateEffect(Effect::Attack, animate);
    // Read only after both updates, since UpdateEffect is what shows or hides the cards.
    const bool isPair = m_nodeCardHealth->isVisible() && m_nodeCardAttack->isVisible();
    const auto [health, attack] = m_cardPlaces;
    // A card without its partner goes to the middle: with places at 100 and 300 it stands at 200.
    // The places come from m_cardPlaces and not from the nodes, so that repeated calls do not
    // drift.
    m_nodeCardHealth->setPositionX(isPair ? health : (health + attack) / 2);
    m_nodeCardAttack->setPositionX(isPair ? attack : (health + attack) / 2);
    if (m_isUnits)
        ShowAbility(animate);
    // Comes last, because it weighs the amount held against the prices that UpdateEffect has just
    // stored.
    UpdateResources();
}

void DiamondDialog::UpdateEffect(Effect effect, bool animate)
{
    Section& section = m_sections[size_t(effect)];
    const int id = Diamonds().GetDiamondId(m_isUnits, m_selected.id, effect);
    // A type without a diamond for this effect has its card hidden, and the rest of the section is
    // left as it was.
    section.card->setVisible(id > 0);
    const Lib::Diamond::Info* diamond = id > 0 ? DiamondTable().GetDiamondInfo(id) : nullptr;
    if (!diamond || !diamond->type())
        return;

    const int level = Diamonds().GetDiamondLevel(id);
    const auto* current = Lib::AtLevel(diamond->levels(), level);
    const auto* next = Lib::AtLevel(diamond->levels(), level + 1);
    // No entry for the following level means that the diamond cannot be raised further. This one
    // flag then picks the text, the check mark and the button.
    const bool isMax = !next;
    section.level->setString(isMax       ? tr("T_DIAMOND_MAX_LEVEL")
                             : level > 0 ? FormatLevel(level)
                                         : tr("T_DIAMOND_NO_LEVEL"));
    if (section.stats)
    {
        // At level 0 the current value is shown as zero and the first level's as the next one. At
        // the top level the next value is empty.
        section.stats->SetText(InPercent(level > 0 && current ? current->effectValue() : 0),
                               next ? InPercent(next->effectValue()) : "", animate);
        section.stats->CentreValue(isMax);
    }
    section.check->setVisible(isMax);
    section.button->setVisible(!isMax);
    // 0 also stands for the top level, where the button is hidden anyway.
    section.price = next ? next->upgradeCost() : 0;
}

void DiamondDialog::UpdateResources()
{
    const int64_t amount = m_resourceId > 0 ? Diamonds().GetDiamondResource(m_resourceId) : 0;
    m_nodeResItem->setVisible(m_resourceId > 0);
    m_labelResAmount->setString(m_resourceId > 0 ? FormatGrouped(amount) : "");
    for (const Section& section : m_sections)
    {
        // A price of 0 is announced as free, and the comparison below then lets the button through
        // even with nothing held.
        section.cost->setString(section.price > 0 ? to_string(section.price) : tr("T_GET_FREE_DIAMOND"));
        section.cost->setTextColor(amount < section.price ? c_labelColorRed : c_labelColorLight);
        section.resource->setVisible(section.price > 0);
        // Done after the new text is set, as that changes the label's width.
        CentreRow(section.resource, section.cost);
        SetAvailable(*section.button, amount >= section.price);
    }
}

// What the player does

void DiamondDialog::OnHealth()
{
    Upgrade(Effect::Health);
}

void DiamondDialog::OnAttack()
{
    Upgrade(Effect::Attack);
}

void DiamondDialog::OnAbility()
{
    Upgrade(Effect::Ability);
}

/// Whoever taps twice means one level. Where an ability was unlocked, its next level is on offer at once.
void DiamondDialog::Rest(Effect effect)
{
    constexpr float c_rest = 0.7f;
    ControlButton& button = *m_sections[size_t(effect)].button;
    button.setEnabled(false);
    // The lambda holds a reference to the button, so the timer is put on the button itself and not
    // on the dialog: it has no business running once the button is gone.
    button.scheduleOnce([&button](float) { button.setEnabled(true); }, c_rest, "rest");
}

void DiamondDialog::Upgrade(Effect effect)
{
    utils::sound::PlayClickSound();
    // Relies on what SetAvailable last recorded, so a tap on a grey button is answered with a
    // message and never reaches the manager.
    if (!m_sections[size_t(effect)].button->zoomsOnTouchDown())
        return gc()->AddNotification(tr("T_DIAMOND_NOT_ENOUGH_DIAMONDS"));
    if (!Diamonds().Upgrade(m_isUnits, m_selected.id, effect, -1))
        return gc()->AddNotification(tr("T_DIAMOND_REFUSED"));
    // Only a successful upgrade makes the button rest; after a refusal the player can tap again at
    // once.
    Rest(effect);
    ShowEffects(true);
    UpdateMarkers();
}

void DiamondDialog::OnUnlock()
{
    utils::sound::PlayClickSound();
    // Here the setting comes from ShowPuzzle, which turns it on when all pieces are there.
    if (!m_button_OnUnlock->zoomsOnTouchDown())
        return gc()->AddNotification(tr("T_DIAMOND_NOT_ENOUGH_PUZZLES"));
    if (!Diamonds().Unlock(m_isUnits, m_selected.id))
        return gc()->AddNotification(tr("T_DIAMOND_REFUSED"));
    SoundHelper::GetDension()->PlaySound("sound/UpgradeSuccess.mp3");
    Rest(Effect::Ability);
    ShowEffects(true);
    UpdateMarkers();
}

void DiamondDialog::OnReset()
{
    SmallDialog* question = SmallDialog::Create();
    if (!question)
        return;
    question->ShowBackground(true);
    question->SetTitleAndMessage(tr("T_DIAMOND_RECYCLE_TITILE"),
                                 tr(std::string("T_DIAMOND_CONFIRM_RECYCLE_") + (m_isUnits ? "UNIT" : "BUILDING")));
    const CostPair& cost = DiamondTable().GetRecycleCost();
    // With a price the question's button shows the resource and amount; without one it gets a
    // plain caption.
    if (cost.HasCost())
        question->SetResource(cost.resourceId, int(cost.amount));
    else
        question->SetButtonCaption(tr("T_DIAMOND_RECYCLE"));

    // The button looks disabled but still answers a tap with the reason. The inner lambda copies
    // the key, since it runs long after this method has returned.
    const auto refuse = [=](const char* key) {
        question->FakeButtonDisable();
        question->SetCallback([=] { gc()->AddNotification(tr(key)); });
    };
    // Checked before the price, so a player who has spent nothing hears that first, even if the
    // price could not be paid either.
    if (Diamonds().GetUsedResource(m_resourceId) < 1)
        refuse("T_DIAMOND_NOTHING_TO_RECYCLE");
    else if (!Resources().CheckResources(cost))
        refuse("T_ERROR_NOT_ENOUGH_RESOURCES");
    else
        question->SetCallback([this] { DoRecycle(); });
    // The recycle callback holds a bare pointer to this dialog, so the question is tied to it
    // before it opens.
    question->BelongTo(*this);
    Dialogs().PushDialog(question);
}

void DiamondDialog::DoRecycle()
{
    // The update signal may redraw as well, but markers and effects are refreshed here only if the
    // manager agreed.
    if (!Diamonds().Recycle(m_isUnits, m_selected.id))
        return;
    UpdateMarkers();
    // Once the question is gone: abilities are described for the window on top.
    scheduleOnce([this](float) { ShowEffects(true); }, 0, "DiamondDialog::DoRecycle");
}

void DiamondDialog::OnInfo()
{
    if (m_isUnits)
    {
        InfoGameObjectDialog::ShowUnitInfo(m_selected.id, Units().GetLevel(m_selected.id), false, true, false);
        return;
    }
    const auto buildings = Buildings().GetBuildingsOfType(m_selected.id);
    // Picks the highest level, and the first of equals: with levels 3, 7 and 7 it is the first 7.
    // An empty list gives end, and then no window opens.
    const auto best = std::ranges::max_element(buildings, {}, &BuildingInfo::GetLevel);
    if (const GameBuilding* building = best != buildings.end() ? FindHomeBuilding(best->GetId()) : nullptr)
        InfoGameObjectDialog::ShowBuildingInfo(building, true);
}

// Hints, as long as the finger stays

void DiamondDialog::SetUpTooltip()
{
    m_tooltip->setVisible(false);
    // The listener hangs on an empty node in front of the dialog's other children, so that hints
    // do not depend on which control lies under the finger.
    Node* front = Node::create();
    addChild(front, c_frontZ);
    OneByOneListener& listener = m_touches.Add(*front, true);
    listener.began = [this](Touch* touch, Event*) {
        std::string text;
        // Visibility is checked as well as the place, because a hidden node still has an area that
        // could be hit. Both the locker's resource and the puzzle icon explain the ability.
        if ((m_nodeLockerRes->isVisibleOnStage() && IsTouched(m_nodeLockerRes.GetNode(), touch)) ||
            (m_nodePuzzleIcon->isVisibleOnStage() && IsTouched(m_nodePuzzleIcon.GetNode(), touch)))
            text = tr("T_DIAMOND_ABILITY_INFO");
        else if (m_nodeResItem->isVisibleOnStage() && IsTouched(m_nodeResItem.GetNode(), touch))
            text = tr(std::string("T_DIAMOND_RESOURCE_INFO_") + (m_isUnits ? "UNIT" : "BUILDING"),
                      TextFor(m_isUnits ? "T_UNIT_" : "T_BUILDING_", m_selected.id));
        // While one hint is shown, a second finger is turned away and cannot replace it.
        if (text.empty() || m_tooltip->isVisible())
            return false;
        // The text goes in before the bubble is measured below, since its size depends on it.
        m_tooltip->SetString(text);
        m_tooltip->setVisible(true);
        m_nodeTooltipPos->setPosition(m_nodeTooltipPos->parent()->toNode(touch->location()));
        const Size bubble = m_tooltip->contentSize();
        // Tests the bubble's upper right corner in world coordinates. If it sticks out at the top,
        // the bubble moves down by its height and the finger's room: from 700 with a height of 120
        // to 700 - 120 - 40 = 540.
        if (m_tooltip->toWorld(Vec2(bubble)).y > Director::instance().visibleSize().height) // then below the finger
            m_nodeTooltipPos->setPositionY(m_nodeTooltipPos->positionY() - bubble.height - c_fingerRoom);
        // Claims the touch, so that its end or cancellation is reported here and hides the bubble.
        return true;
    };
    listener.ended = listener.cancelled = [this](Touch*, Event*) { m_tooltip->setVisible(false); };
}
