/*
 * Runs the window in which the player trains his two armies, one tab for each. OnLoaded collects
 * the slots of the queue, and OnStarted lays out the window, subscribes to the managers and opens
 * the first tab. ShowTab writes the army's number through m_currentArmy, which the table's source
 * and the queue's slots are given too, and then redraws everything that depends on it. Later
 * changes arrive by signal: a reset redraws the whole army, a changed item only the numbers and
 * the queue's button. The queue and the boost each have a timer that stops itself once there is
 * nothing left to count.
 */
#include "dialogs/vorlaith/army/ArmyControlDialog.h"

#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/army/ArmyBoostConfirm.h"
#include "dialogs/vorlaith/army/ArmyCard.h"
#include "dialogs/vorlaith/army/ArmyTrainItem.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/tutorial/AdviserDialog.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/ScenarioWords.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "game_logic/perks/GuiAction.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

using namespace army_gui;
using engine::Node;
using engine::Size;
using utils::timeFormat::formatTimeHMS;

CCB_CLASS(ArmyControlDialog);
CCB_CLASS(NewMark);

namespace
{
constexpr int c_anchorZ = 999;
constexpr const char* c_queueTimer = "queue_tag";
constexpr const char* c_boostTimer = "boost_tag";
constexpr const char* c_hintSetting = "armyDialogMiniTutor";

/// A countdown runs evenly by itself, and jumps only when it has drifted from the whole seconds that are known.
float CountDown(float shown, float passed, int64_t known)
{
    // With 10.5 shown, a step of 0.25 gives 10.25, and a known 10 is near enough to let it run on.
    // If the known time drops to 5, the gap of 5.25 exceeds the drift and the countdown jumps to
    // 5.5. The half second puts a fresh value in the middle of its whole second, so small
    // deviations don't change the text. A step of 0 means a fresh start from the known time.
    constexpr float drift = 2;
    shown -= passed;
    return passed == 0 || std::abs(shown - float(known)) > drift ? float(known) + 0.5f : std::max(shown, 0.0f);
}

/// Makes a button and its face as wide as its caption needs.
void FitButton(engine::ControlButton& button, engine::NineSlice& face, const Node& caption, float marginRight)
{
    // The caption's x counts as its left edge: at 30, with a width of 100 scaled by 0.8 and a
    // margin of 20, the face becomes 130 wide. The height stays.
    const Size size(caption.position().x + caption.contentSize().width * caption.scaleX() + marginRight,
                    face.contentSize().height);
    face.setPreferredSize(size);
    if (Node* title = button.currentTitle())
        title->setContentSize(size);
    button.needsLayout();
}

void ShowSecondArmyHint()
{
    UserSettingsManager& settings = UserSettings();
    if (settings.GetBoolSetting(c_hintSetting, false))
        return;
    // Saved before the hint is shown, so it is tried once only, even if no adviser comes up.
    settings.SetSetting(c_hintSetting, true);
    const AdviserDialogContainer* hint = AdviserDialogContainer::Show();
    if (tutor::AdviserDialog* adviser = hint ? hint->GetAdviser() : nullptr)
    {
        adviser->SetButtonLabel("");
        adviser->SetText(tr("T_2ND_ARMY_TUTORIAL"));
        adviser->SetLockScreen(true);
    }
}
} // namespace

ArmyControlDialog* ArmyControlDialog::Show(const std::string& from)
{
    auto* dialog =
        Dialogs().CreateFromModelAtHome<ArmyControlDialog>("Dialogs/TwoArmies/ArmyControlDialog.rsa", c_sheet);
    // The opening is reported only after the window was really pushed.
    if (!Dialogs().PushDialog(dialog, DialogAction::CloseAll))
        return nullptr;
    Report({{"action", "open"}, {"from", from}});
    return dialog;
}

ArmyControlDialog::ArmyControlDialog() = default;
ArmyControlDialog::~ArmyControlDialog() = default;

void ArmyControlDialog::OnLoaded()
{
    m_newMark1->SetText("!");
    m_newMark2->SetText("!");
    for (const auto* button :
         {&m_button_OnTab1, &m_button_OnTab2, &m_button_OnEmptySpells, &m_button_OnAutoreplenishCheck})
        (*button)->setZoomOnTouchDown(false);

    m_unitItems = {m_armyUnit1.GetNode(), m_armyUnit2.GetNode(), m_armyUnit3.GetNode(), m_armyUnit4.GetNode(),
                   m_armyUnit5.GetNode()};
    m_spellItems = {m_armySpell1.GetNode(), m_armySpell2.GetNode(), m_armySpell3.GetNode()};
    const auto check = [](QueueItems& items, const char* kind, int limit) {
        // A slot that the layout lacks is null here and must go, as FillItems uses each one
        // without a check. FillItems also goes by the number of slots, so with fewer slots than
        // the rules allow, the types beyond them would not be shown; the assertion points that
        // out.
        std::erase(items, nullptr);
        QX_ASSERT(std::ssize(items) == limit,
                  "Army dialog is disigned for %d %s type slots. But multipleArmies rule setting is %d.",
                  int(items.size()), kind, limit);
    };
    check(m_unitItems, "unit", ArmyTable().GetUnitsCountLimit());
    check(m_spellItems, "spell", ArmyTable().GetSpellsCountLimit());
    m_dataSource.SetCurrentArmy(m_currentArmy);
}

void ArmyControlDialog::OnStarted()
{
    if (tutor::Enabled())
    {
        GuiCustomElementAnchor* anchor = GuiCustomElementAnchor::create(c_window, "AnchorZero");
        anchor->SetRef(this);
        addChild(anchor, c_anchorZ);
    }
    // Comes before SetUpTable, because the width of the columns is worked out from the table's
    // view, which grows here.
    FitToScreen();
    ListenToTouches();
    ShowTexts();
    UpdateTabsMarker();
    SetUpBoost();
    SetUpTable();
    FollowTheVillage();
    CreateResourceBar();
    // Comes last, as it fills the parts prepared above. It isn't the player's choice, so it is not
    // reported as a click on a tab.
    ShowTab(1, false);
}

void ArmyControlDialog::FollowTheVillage()
{
    m_connections.AddConnection(Armies().GetResetConnection().Connect([this](int army) { OnArmyReset(army); }));
    m_connections.AddConnection(
        Armies().GetItemChangedConnection().Connect([this](int army, bool spell, int) { OnItemChanged(army, spell); }));

    // What ends meanwhile changes the room, the locks and the prices.
    const auto update = [this] {
        // Update compares the new list with the old one, prices and locks included, so the cards
        // are rebuilt only if one of them differs.
        if (m_dataSource.Update())
            ReloadTable();
        // This call brings the capacity of the units up to date, and the next one that of the
        // spells.
        OnItemChanged(*m_currentArmy, false);
        UpdateCapacityLabels(true);
    };
    m_connections.AddConnection(BuildingManager::GetUpdateSignal().Connect(update));
    m_connections.AddConnection(Sl::Get<ResearchManager>()->GetUpdateSignal().Connect(update));
    m_connections.AddConnection(Spells().GetUpdateSignal().Connect(update));
}

void ArmyControlDialog::FitToScreen()
{
    const army_gui::Widening widening = army_gui::WidenToScreen(*this);
    m_isWide = widening.isWide;
    // Only the width grows, by the same amount for each panel, so their margins to the window's
    // edges stay.
    for (const auto* panel : {&m_spriteBgBrown, &m_spriteBgOhra, &m_spriteScrollBg, &m_spriteUnitQueueBgShape})
        (*panel)->setPreferredSize(widening.Grown((*panel)->contentSize()));
    m_tableView->setViewSize(widening.Grown(m_tableView->viewSize()));
    // Takes the table's new size, so the table must have been widened first.
    m_nodeTouchBlocker->setContentSize(m_tableView->viewSize());

    // Parts at the right edge move by the whole growth and centred ones by half of it: with a
    // growth of 200 these are 200 and 100. What is not moved keeps its distance from the left
    // edge.
    widening.Move(1, m_button_OnClose, m_labelUnitSlots, m_spriteScrollShadeRight, m_spriteArrowRight, m_nodeRight);
    widening.Move(0.5f, m_nodeForResources, m_nodeNeedHQ, m_nodeReplenish, m_button_OnReplenishInfo,
                  m_nodeReplenishPopup, m_labelUnitsEmpty);
}

void ArmyControlDialog::ShowTexts()
{
    m_labelTitleTab1->SetText(tr("T_ARMY_TAB_1"));
    m_labelTitleTabActive1->SetText(tr("T_ARMY_TAB_1"));
    m_labelTitleTab2->SetText(tr("T_ARMY_TAB_2"));
    m_labelTitleTabActive2->SetText(tr("T_ARMY_TAB_2"));
    m_labelAccelerate->SetText(tr("T_INSTANT_COMPLETE_ARMY"));
    m_labelUnitsEmpty->SetText(tr("T_ARMY_UNIT_SLOTS_EMPTY"));
    m_labelSpeedUp->SetText(tr("T_BOOST_ARMY_BTN"));
    LayoutReplenishPopup();

    // The anchor's distance from the left edge changes with the button's width, so the edge is
    // noted before the fitting and restored after it. A button at x 100 with its anchor at 50 has
    // its edge at 50; if the anchor then lies at 80, the button moves to 130.
    const float left = m_button_OnSpeedUp->position().x - m_button_OnSpeedUp->anchorInPoints().x;
    FitButton(*m_button_OnSpeedUp, *m_spriteSpeedUpButton, *m_labelSpeedUp, 20);
    m_button_OnSpeedUp->setPositionX(left + m_button_OnSpeedUp->anchorInPoints().x);
}

void ArmyControlDialog::onKeyBackPressed()
{
    // During the tutorial the back key works only while the close button is enabled, so it can't
    // be used to leave a step early.
    if (!tutor::Enabled() ||
        Sl::Get<GuiAccessibilityManager>()->GetElementState(c_window, "m_button_OnClose") == GuiElementState::Enabled)
        Close();
}

void ArmyControlDialog::OnCloseInternal()
{
    DropTouch();
    Report({{"action", "close"}});
}

// Tabs and views

void ArmyControlDialog::OnTab1()
{
    utils::sound::PlayClickSound();
    ShowTab(1, true);
}

void ArmyControlDialog::OnTab2()
{
    utils::sound::PlayClickSound();
    ShowTab(2, true);
}

void ArmyControlDialog::OnOtherArmy()
{
    utils::sound::PlayClickSound();
    // Turns 1 into 2 and 2 into 1. The jump comes from the queue's panel and is not reported as a
    // click on a tab.
    ShowTab(3 - *m_currentArmy, false);
}

void ArmyControlDialog::ShowTab(int army, bool byUser)
{
    // Must come before the switch, while m_currentArmy still names the army on which the touch
    // began.
    DropTouch();
    *m_currentArmy = army;
    const auto show = [](bool visible, const auto&... members) { (members->setVisible(visible), ...); };
    // The open tab shows its active title and picture, and the other one its plain title and
    // button. So the open tab has no button to tap again.
    show(army == 1, m_labelTitleTabActive1, m_spriteActiveTab1, m_labelTitleTab2, m_button_OnTab2);
    show(army != 1, m_labelTitleTabActive2, m_spriteActiveTab2, m_labelTitleTab1, m_button_OnTab1);
    UpdateCurrentArmyState(byUser);
}

void ArmyControlDialog::UpdateTabsMarker()
{
    m_newMark1->setVisible(Armies().ArmyIncomplete(1));
    m_newMark2->setVisible(Armies().ArmyIncomplete(2));
}

void ArmyControlDialog::UpdateCurrentArmyState(bool byUser)
{
    const int army = *m_currentArmy;
    // The first army has no requirement. The second stays behind the locked view until its own is
    // met, whatever is stored for it.
    const bool isAvailable = army == 1 || ArmyTable().GetSecondArmyRequirement().MeetsRequirements();
    if (!isAvailable)
        ShowEmpty();
    else if (Armies().HaveReplenish(army))
        ShowReplenish();
    else
        SetView(ArmyView);
    UpdateCapacityLabels(true);
    UpdateCapacityLabels(false);
    UpdateQueueItems();
    // Comes after the view is set, and only for an unlocked second army, so the one showing of the
    // hint isn't spent on the locked view.
    if (isAvailable && army == 2)
        ShowSecondArmyHint();
    if (byUser)
        Report(
            {{"action", "tabClick"}, {"tab", "army_" + std::to_string(army)}, {"state", isAvailable ? "" : "buildHQ"}});
}

void ArmyControlDialog::SetView(View view)
{
    m_view = view;
    m_stateNode->SetState(view);
    // Each change of view stops this timer, so a view that needs it has to start it after this
    // call.
    unschedule(c_replenishTimer);
}

void ArmyControlDialog::ShowEmpty()
{
    SetView(LockedView);
    m_label2ndArmyDescription->SetText(tr("T_NEED_HQ_FOR_ARMY_TEXT"));
    m_labelBuildHQ->SetText(tr("T_NEED_HQ_FOR_ARMY_BTN"));
    // The caption's x serves as the right margin too, which centres the caption: at 25 with a
    // width of 150 the button becomes 200 wide.
    FitButton(*m_button_OnBuildHQ, *m_spriteToHQ, *m_labelBuildHQ, m_labelBuildHQ->position().x);
}

void ArmyControlDialog::OnBuildHQ()
{
    // The table may have no action for this; the window closes all the same.
    if (const auto& action = ArmyTable().GetUnlockSecondArmyAction())
        action->DoAction();
    Close();
}

void ArmyControlDialog::OnEmptySpells()
{
    if (const auto& action = ArmyTable().GetUnlockSpellsAction())
        action->DoAction();
    Close();
}

// The queue

void ArmyControlDialog::OnArmyReset(int army)
{
    // Both markers are visible on either tab, so they are updated even when the other army has
    // changed.
    UpdateTabsMarker();
    if (army != *m_currentArmy)
        return;
    if (m_view == ReplenishView)
        engine::TouchDispatcher::instance().breakDoubleTap(); // it uncovers the cards
    UpdateCurrentArmyState(false);
}

void ArmyControlDialog::OnItemChanged(int army, bool spell)
{
    UpdateTabsMarker();
    if (army != *m_currentArmy)
        return;
    // Unlike a reset this leaves the view and the assignment of the slots alone, and refreshes
    // only what depends on amounts.
    UpdateQueueButton();
    UpdateCapacityLabels(spell);
    // The prices and times of a replenishment exist only while the army has something to
    // replenish.
    if (!Armies().HaveReplenish(*m_currentArmy))
        return;
    UpdateReplenishValues();
    LayoutReplenishCost();
}

void ArmyControlDialog::UpdateCapacityLabels(bool spells)
{
    const auto& label = spells ? m_labelSpellSlots : m_labelUnitSlots;
    const int full = ArmyManager::GetFullCapacity(spells);
    // A capacity of 0 means there is no room of that kind at all, so the label is hidden instead
    // of showing 0/0.
    label->setVisible(full > 0 && MayShow(spells ? "m_labelSpellSlots" : "m_labelUnitSlots"));
    label->SetText(tr(spells ? "T_ARMY_SPELL_SLOTS" : "T_ARMY_UNIT_SLOTS") + " " +
                   std::to_string(Armies().GetCurrentCapacity(*m_currentArmy, spells)) + "/" + std::to_string(full));
}

void ArmyControlDialog::FillItems(const QueueItems& items, bool spells, bool missing)
{
    const ArmyTypeInfo& list = Armies().GetArmy(*m_currentArmy).GetTypeInfo(spells);
    // The same slots code serves two lists: what the army has now, and what it lacks of its
    // preset.
    const ArmyManager::TypeIds types = missing ? list.GetReplenish() : list.GetPresent();
    const bool hasPreset = Armies().HaveReplenish(*m_currentArmy);
    for (size_t i = 0; i < items.size(); ++i)
    {
        // Without a preset an army that has nothing of this kind hides the whole row, which leaves
        // the place to the text for empty slots. Otherwise all slots are visible: with 2 types in
        // 5 slots, the last 3 are drawn empty.
        items[i]->setVisible(hasPreset || !types.empty());
        if (i >= types.size())
            items[i]->SetEmpty(missing);
        else if (missing)
            items[i]->SetReplenishInfo(types[i], spells, m_currentArmy);
        else
            items[i]->SetInfo(types[i], spells, m_currentArmy);
        // While there is a preset, the minus is offered on the missing items and not on those
        // already present.
        items[i]->SetMinusVisible(missing || !hasPreset);
    }
}

void ArmyControlDialog::UpdateQueueItems()
{
    FillItems(m_unitItems, false, false);
    FillItems(m_spellItems, true, false);
    const bool hasPreset = Armies().HaveReplenish(*m_currentArmy);
    m_labelUnitsEmpty->setVisible(!hasPreset && Armies().GetUnits(*m_currentArmy).empty());
    // The text and the button for empty spell slots are switched off first, so they can't linger
    // from the other army. UpdateEmptySpells turns them on again where they apply.
    m_labelSpellsEmpty->setVisible(false);
    m_button_OnEmptySpells->setEnabled(false);
    if (!hasPreset && Armies().GetSpells(*m_currentArmy).empty())
        UpdateEmptySpells();
    UpdateQueueButton();
}

void ArmyControlDialog::UpdateEmptySpells()
{
    const BuildingManager& buildings = Buildings();
    const int level = buildings.GetBuildingMaxLevel(BuildingTypes::c_spellHouse);
    // True when a spell house stands already, whatever its level, or when one could be built now.
    // With a level of 0 this decides between the text that invites to unlock spells and the one
    // that names what is needed first.
    const bool isInReach = !buildings.GetBuildingsOfType(BuildingTypes::c_spellHouse).empty() ||
                           buildings.GetMaxAvailableBuildingLevel(BuildingTypes::c_spellHouse) >= 1;
    m_labelSpellsEmpty->SetText(tr(level > 0   ? "T_ARMY_SPELL_SLOTS_EMPTY"
                                   : isInReach ? "T_UNLOCK_SPELLS"
                                               : "T_NEED_ALCHEMY_LAB"));
    m_labelSpellsEmpty->setVisible(MayShow("m_labelSpellsEmpty"));
    // The button is of use only while there are no spells to train; from level 1 on the text is
    // plain information.
    m_button_OnEmptySpells->setEnabled(level <= 0 && MayUse("m_button_OnEmptySpells"));
}

void ArmyControlDialog::UpdateQueueButton()
{
    const ArmyState state = Armies().GetArmyState(*m_currentArmy);
    m_stateNodeQueue->setVisible(state != ArmyState::Idle);
    if (state == ArmyState::Idle)
        return;
    const bool isWaiting = state == ArmyState::Waiting;
    const std::string other = std::to_string(3 - *m_currentArmy);
    m_stateNodeQueue->SetState(isWaiting ? 1 : 0);
    m_labelOtherArmy->setString(tr("T_ARMY_TAB_" + other));
    m_labelTimeLeftTitle->SetText(isWaiting ? tr("T_2ND_ARMY_WAITING", other) : tr("T_ARMY_QUEUE_TOTAL_TIME_LEFT"));
    // Four steps a second keep the seconds even, since the text is cut to whole ones. The call
    // below with 0 drops what was left of an earlier countdown, possibly the other army's, and
    // starts from the known time.
    schedule([this](float elapsed) { UpdateQueueTimers(elapsed); }, c_queueTimer, 0.25f);
    UpdateQueueTimers(0);
}

void ArmyControlDialog::UpdateQueueTimers(float elapsed)
{
    const ArmyManager& armies = Armies();
    const ArmyState state = armies.GetArmyState(*m_currentArmy);
    // The price of finishing at once falls with the time, so it is renewed at each step. A waiting
    // army doesn't show it, as nothing of its own is in training.
    if (state == ArmyState::Training)
    {
        m_labelAccelerateCost->setString(FormatGrouped(armies.GetAccelerateStarmoney(*m_currentArmy)));
        m_layoutAccelerateCost->UpdateLayout();
    }
    // The time is that of the active queue, so a waiting army counts down until the other one is
    // done.
    m_queueTimeLeft =
        state == ArmyState::Idle ? 0 : CountDown(m_queueTimeLeft, elapsed, armies.GetWait(armies.GetActiveQueueTime()));
    m_labelTimeLeftTimer->SetText(formatTimeHMS(int64_t(m_queueTimeLeft)));
    // The queue may run out between two signals, so the timer checks the state itself and ends
    // here.
    if (state == ArmyState::Idle)
        unschedule(c_queueTimer);
}

void ArmyControlDialog::OnAccelerate()
{
    Armies().Accelerate(*m_currentArmy, true);
}

// The boost

void ArmyControlDialog::SetUpBoost()
{
    const bool isAllowed = ArmyTable().GetBoostRequirement().MeetsRequirements();
    // The visibility of this label is what OnBoostUpdate takes as the state shown so far. Hidden
    // at first, it lets a boost that is already running be set up in full, while without one the
    // call returns at once and the button stays.
    m_labelSpeedUpTimer->setVisible(false);
    m_rsxAnimBoost->setVisible(false);
    m_button_OnSpeedUp->setVisible(isAllowed);
    if (!isAllowed)
        return;
    m_connections.AddConnection(gc()->GetBoostSignal().Connect([this] { OnBoostUpdate(); }));
    OnBoostUpdate();
}

void ArmyControlDialog::OnBoostUpdate()
{
    const bool isRunning = Armies().GetBoostTimeLeft() > 0;
    // The signal may come without a start or an end of the boost. Leaving here keeps the animation
    // and the timer from being restarted.
    if (m_labelSpeedUpTimer->isVisible() == isRunning)
        return;
    m_labelSpeedUpTimer->setVisible(isRunning);
    m_rsxAnimBoost->setVisible(isRunning);
    m_button_OnSpeedUp->setVisible(!isRunning);
    if (!isRunning)
    {
        m_rsxAnimBoost->StopAnimation();
        return unschedule(c_boostTimer);
    }
    m_rsxAnimBoost->PlayAnimationLooped(1);
    schedule([this](float elapsed) { UpdateBoostTimeLeft(elapsed); }, c_boostTimer, 1);
    UpdateBoostTimeLeft(0);
}

void ArmyControlDialog::UpdateBoostTimeLeft(float elapsed)
{
    const int64_t left = Armies().GetBoostTimeLeft();
    // The boost has run out. OnBoostUpdate finds the label still visible, hides it, brings the
    // button back and stops this timer. The two methods call each other, but not without end, as
    // the label then agrees with the state.
    if (left < 1)
        return OnBoostUpdate();
    m_boostTimeLeft = CountDown(m_boostTimeLeft, elapsed, left);
    m_labelSpeedUpTimer->SetText(tr("T_BOOST_ARMY_ACTIVE", formatTimeHMS(int64_t(m_boostTimeLeft))));
}

void ArmyControlDialog::OnSpeedUp()
{
    // Nothing is updated here: if the player buys, the boost's signal leads to OnBoostUpdate,
    // which replaces the button with the timer.
    ArmyBoostConfirm::Show();
}
