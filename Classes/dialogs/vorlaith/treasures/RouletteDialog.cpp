/*
 * Takes the player from a spin button to the last reward window of a roulette event. A spin moves
 * m_step from Ready to AwaitingResult when the manager starts it, to ShowingResult when the answer
 * comes, and back to Ready after the rewards. The answer stops the wheel, and the stopped wheel
 * starts AnimateReward, which is called again after each reward until none is left. Rubies and
 * jackpot news are held back meanwhile and caught up at the end. Closing, too, waits for the spin
 * to be over.
 */
#include "dialogs/vorlaith/treasures/RouletteDialog.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "consumables/Consumable.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/treasures/RouletteInfoDialog.h"
#include "dialogs/vorlaith/treasures/RouletteRewardDialogs.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/GameInfo.h"
#include "network/GameProtocol.h"
#include "promo_actions/PromoActionsManager.h"
#include "schemas/consumables_generated.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using namespace engine;
using std::to_string;
using utils::timeFormat::formatTimeHMS;

CCB_CLASS(RouletteDialog);

namespace
{
constexpr auto c_ticket = Lib::Consumable::Effect::FreeFortuneWheel;
constexpr float c_pauseOnPrize = 0.5f; // seconds

// States of the button container, so their order must match that of its layout.
enum Buttons
{
    PaidSpins,
    SeveralFreeSpins,
    OneFreeSpin
};

/// Of the chest and the ruby.
enum Animation : size_t
{
    Idle,
    Win
};

void Report(const StatManager::Parameters& parameters)
{
    gc()->GetStatManager()->Event("RouletteDialog", parameters);
}

std::string TimeUntil(int64_t timestamp)
{
    // A moment that has passed gives zero, not a negative time.
    return formatTimeHMS(std::max<int64_t>(gc()->GetTimeLeft(timestamp), 0));
}
} // namespace

// Opening and closing

void RouletteDialog::Show(const std::string& source)
{
    // Create may give null, and the opening is reported just when a window was really pushed.
    if (Dialogs().PushDialog(Create(), DialogAction::CloseAll))
        Report({{"action", "open"}, {"source", source}});
}

// Needs a scheduled run, the data of its event and a model for its type of roulette; without any
// of them the result is null.
RouletteDialog* RouletteDialog::Create()
{
    const EventScheduleInfo* run = Roulette().GetPromoInfo();
    const auto* event = run ? PromoCalendar().FindData<RoulettePromoEventData>(run->eventId) : nullptr;
    if (!event)
        return nullptr;
    const RSX::AnimationLink& link = RouletteTable().GetRouletteLink(event->GetRouletteType());
    if (!QX_ASSERT(!link.IsEmpty(),
                   "Roulette link is empty. Check rule \"RouletteSpinSettings\" for ruolette type %s. Field "
                   "\"RouletteLink\"",
                   event->GetRouletteType().c_str()))
        return nullptr;

    auto* dialog = Dialogs().CreateFromModel<RouletteDialog>(link.model, link.clip);
    // Comes after loading, because it fills the nodes of the model.
    if (dialog)
        dialog->InitPromoEvent(*run, *event);
    return dialog;
}

RouletteDialog::RouletteDialog()
{
    SFLI::FrameLoader::Instance().LoadFile("RouletteDialog.sfli", PixelFormat::Rgba8888);
}

void RouletteDialog::OnLoaded()
{
    // Kept before UpdateStarmoneyInfo can turn the price red, as it is the colour to return to.
    m_priceColor = m_spinPrice->textColor();
    for (const auto* player : {&m_rsxJackPotLamps, &m_rsxJackpotRuby, &m_rsxArtifactChest})
        (*player)->PlayAnimation(Idle, RSX::Player::Looped);
}

void RouletteDialog::InitPromoEvent(const EventScheduleInfo& run, const RoulettePromoEventData& event)
{
    m_run = run;
    m_spinCost = event.GetSpinCost();
    m_multiSpinCount = Roulette().GetMultiSpinCount();
    // Until the answer is there, UpdateButtonsState keeps the buttons hidden.
    Roulette().RequestRouletteInfo();

    // An event may have a title of its own: the asset "gold" looks for T_ROULETTE_GOLD. If there
    // is no such text, the common title is used.
    const std::string ownTitle = "T_ROULETTE_" + utils::string::ToUpper(event.GetAsset());
    m_chestLabelHeader->setString(tr(Localization::Current()->HasText(ownTitle) ? ownTitle : "T_ROULETTE"));
    m_spin10Label->setString(tr("T_ROULETTE_MULTISPIN", m_multiSpinCount));
    m_spin10Price->setString(FormatGrouped(m_spinCost * m_multiSpinCount));
    m_spin10Container->UpdateLayout();

    // The wheel must exist before ConnectSignals, which listens to it, and before UpdateWheelMode,
    // which sets its mode.
    m_wheel = make<RouletteWheel>();
    m_wheel->Load(event.GetRouletteType(), m_ringAnimation.GetNode());
    m_wheel->setPosition(Vec2(m_wheelPlaceholder->contentSize()) / 2);
    m_wheelPlaceholder->addChild(m_wheel);

    ConnectSignals();
    UpdateWheelMode();
    UpdateStarmoneyInfo();
    UpdateConsumablesInfo();
    SetJackpotInfo(Roulette().GetJackpotWinner(), true); // for its sound and lamps
    SetJackpotInfo(Roulette().GetJackpotWinner(), false);
    SetJackpotSumm(Roulette().GetCurrentJackpot());
}

void RouletteDialog::ConnectSignals()
{
    // Each connection goes into m_connections, so that none of these slots outlives the window.
    const auto on = [this](auto& signal, auto slot) { m_connections.AddConnection(signal.Connect(slot)); };
    // Drops a call that comes during a spin; it isn't kept for later. OnRewardAnimationFinish
    // therefore reads the rubies and the jackpot afresh.
    const auto whenReady = [this](auto slot) {
        return [this, slot](const auto&... values) {
            if (!IsSpinning())
                slot(values...);
        };
    };
    on(m_freeSpinAnimated->GetClickedSignal(),
       [this] { RequestSpin("spin_free_button_pressed", 1, SpinType::FreeSpin); });
    on(m_paidSpinAnimated->GetClickedSignal(), [this] { OnSpin(); });
    on(m_paidSpinX10Animated->GetClickedSignal(),
       [this] { RequestSpin("spin_X10_button_pressed", m_multiSpinCount, SpinType::PaidSpin); });
    on(Roulette().GetSpinStartedConnection(), [this](int count) { OnSpinStarted(count); });
    on(Roulette().GetOnSpinResult(), [this](const auto& result) { OnSpinResult(result); });
    // A lost answer counts as an empty result, so that the wheel stops and the failure is told
    // instead of the window waiting for ever.
    on(gc()->GetProtocol()->GetAnswersLostSignal(), [this] { OnSpinResult({}); });
    on(m_wheel->GetWheelStoppedConnection(), [this] { OnWheelStopped(); });
    on(m_rsxJackpotRuby->GetFinishAnimationSignal(), [this] { OnJackpotAnimEnded(); });
    on(m_rsxArtifactChest->GetFinishAnimationSignal(), [this] { OnChestOpened(); });
    on(Consumables().GetUpdateConnectable(), [this](int) { UpdateConsumablesInfo(); });

    // These would give the result away.
    on(gc()->GetGuiUpdateSignal(), whenReady([this] { UpdateStarmoneyInfo(); }));
    on(Roulette().GetOnJackpotSumChanged(), whenReady([this](int sum) { AnimateJackpotSumm(sum); }));
    on(Roulette().GetOnJackpotWinnerChanged(), whenReady([this](const Winner&) { CatchUpWithJackpot(); }));
    // Serves once, for the first info that arrives outside a spin. One that comes during a spin
    // leaves it connected.
    m_infoConnection = Roulette().GetInfoSignal().Connect(whenReady([this] {
        CatchUpWithJackpot();
        m_infoConnection.Disconnect();
    }));
}

void RouletteDialog::OnAdded()
{
    scheduleUpdate();
    // Filled at once, so that the window doesn't appear with empty timers before its first update.
    UpdateButtonsState();
    UpdateExpiry();
}

void RouletteDialog::onKeyBackPressed()
{
    if (!IsSpinning())
        Close();
}

void RouletteDialog::OnCloseInternal()
{
    Report({{"action", "close"}});
    // The info window belongs to this one and must not stay behind.
    if (m_info)
        m_info->Close();
}

void RouletteDialog::OnInfo()
{
    if (m_run.IsEnded()) // the last spin is still being told
        return;
    if (CCBLayer* info = RouletteInfoDialog::Show())
        m_info = info;
}

// What the window says

void RouletteDialog::update(float)
{
    // Done each frame, because the countdowns run and a free spin can come due while the window is
    // open.
    UpdateButtonsState();
    UpdateExpiry();
    for (const auto* button : {&m_freeSpinAnimated, &m_paidSpinAnimated, &m_paidSpinX10Animated})
    {
        // A button that LockButtons has pressed rises again in step with the wheel.
        if ((*button)->IsPressed())
            (*button)->SetPressedProgress(m_wheel->GetSpinProgress());
    }

    // Not by its close signal: that never comes from a window that was dropped, and comes too while all are closed.
    if (m_awaitedWindow && !Dialogs().IsShown(m_awaitedWindow.get()))
        AnimateRewardAfter(nullptr);
    // A run that ends in the middle of a spin lets the rewards be shown first.
    if (!IsSpinning() && m_run.IsEnded())
        Close();
}

// Looked up each time instead of kept, since the calendar may no longer have the event. Callers
// must expect null.
const RoulettePromoEventData* RouletteDialog::FindEvent() const
{
    return PromoCalendar().FindData<RoulettePromoEventData>(m_run.eventId);
}

void RouletteDialog::UpdateWheelMode()
{
    const RoulettePromoEventData* event = FindEvent();
    if (!event)
        return;
    // The mode also serves as the state of the artefacts node, so the values of both must agree.
    const auto mode = event->GetChestRequirements().MeetsRequirements() ? RouletteWheel::Runes : RouletteWheel::NoRunes;
    m_wheel->SetWheelMode(mode, event->GetExtraRequirements().MeetsRequirements());
    m_stateNodeArtefacts->SetState(mode);
}

void RouletteDialog::UpdateSpinPrice()
{
    // OnSpin pays by this flag, so the player pays with what the button shows, not with what has
    // changed since.
    m_isConsumableShown = Consumables().HaveConsumable(c_ticket);
    m_nodeForSpinResourceIcon->removeAllChildren();
    utils::image::StretchIntoNode(
        m_nodeForSpinResourceIcon.GetNode(),
        m_isConsumableShown
            ? utils::image::CreateSpriteWithId(Consumable::GetIconNameByEffect(c_ticket, Consumable::Small))
            : getResourceSprite(c_resourceStarMoney, ResourceSpriteSize::Medium));
    // A ticket has no price, so just its icon remains, and the layout is updated to close the gap.
    m_spinPrice->setVisible(!m_isConsumableShown);
    m_spinPrice->setString(FormatGrouped(m_spinCost));
    m_spinContainer->UpdateLayout();
}

void RouletteDialog::UpdateStarmoneyInfo()
{
    const int64_t held = gc()->GetGameInfo().GetStarMoney();
    m_mineRubiesAmount->setString(FormatGrouped(held));
    m_myRubiesContainer->UpdateLayout(HAlign::Left);
    // Each price turns red by itself: with 120 rubies, a cost of 50 and 10 spins, the single price
    // keeps its colour and the price of 500 is red.
    m_spinPrice->setTextColor(held < m_spinCost ? c_labelColorRed : m_priceColor);
    m_spin10Price->setTextColor(held < m_spinCost * m_multiSpinCount ? c_labelColorRed : m_priceColor);
}

void RouletteDialog::UpdateConsumablesInfo()
{
    const int count = Consumables().GetConsumableAmount(c_ticket);
    m_stateNodeMy->SetState(count > 0 ? 1 : 0);
    m_mineConsumablesAmount->setString(FormatGrouped(count));
    m_myCunsumableContainer->UpdateLayout(HAlign::Right);
    // The last ticket going, or a first one coming, changes what a spin costs.
    UpdateSpinPrice();
}

void RouletteDialog::UpdateButtonsState()
{
    const RoulettePromoEventData* event = FindEvent();
    // Without the event a single free spin is assumed, which chooses the wording for one.
    const int freeSpins = event ? event->GetFreeSpinCount() : 1;
    m_buttonsContainer->setVisible(Roulette().IsRouletteInfoInited());
    if (Roulette().IsFreeSpinAvailable())
    {
        m_buttonsContainer->SetState(freeSpins < 2 ? OneFreeSpin : SeveralFreeSpins);
        m_freeSpinTimerLabel->setString(tr("T_ROULETTE_FREE_SPINS_AVAILABLE"));
        // A negative count is shown as 0.
        m_freeSpinTimerCounter->setString(to_string(std::max(Roulette().GetFreeSpinsLeft(), 0)));
    }
    else
    {
        const int64_t next = Roulette().GetNextFreeSpinTime();
        m_buttonsContainer->SetState(PaidSpins);
        m_freeSpinTimerLabel->setString(freeSpins < 2 ? tr("T_ROULETTE_FREE_SPIN_TIME_LEFT")
                                                      : tr("T_ROULETTE_FREE_SPINS_IN", freeSpins));
        // With no next time set, the full cooldown is shown, where a countdown would stand at
        // zero.
        m_freeSpinTimerCounter->setString(next > 0 || !event ? TimeUntil(next)
                                                             : formatTimeHMS(event->GetFreeSpinCooldown()));
    }
    m_speenTimerContainer->UpdateLayout();
}

void RouletteDialog::UpdateExpiry()
{
    m_expireTimer->setString(TimeUntil(m_run.end));
    m_expiresContainer->UpdateLayout(HAlign::Left);
}

// A spin

void RouletteDialog::OnSpin()
{
    // The type is chosen before the update below can change the flag.
    RequestSpin("spin_button_pressed", 1, m_isConsumableShown ? SpinType::ConsumableSpin : SpinType::PaidSpin);
    UpdateConsumablesInfo(); // a ticket that has just expired makes way for the price
}

void RouletteDialog::RequestSpin(const char* action, int count, SpinType type)
{
    // The one gate for all three buttons: a second press during a spin, or one after the end of
    // the run, does nothing.
    if (IsSpinning() || m_run.IsEnded())
        return;
    Report({{"action", action}});
    // The step isn't changed here. It changes when the manager signals that a spin has begun, so a
    // refused one leaves the window ready.
    Roulette().CheckAndSpin(count, type);
}

void RouletteDialog::OnSpinStarted(int count)
{
    // From here on the slots made with whenReady are silent, and the window can't be closed with
    // the back key.
    m_step = Step::AwaitingResult;
    m_spinCount = count;
    SoundHelper::GetDension()->PlaySound(count > 1 ? "sound/Roulette/press_button_t_spin10_v1.mp3"
                                                   : "sound/Roulette/press_button_t_spin_v1.mp3");
    m_wheel->Spin(count > 1);
    JackpotLampsAnim();
    LockButtons(true);
}

void RouletteDialog::OnSpinResult(const rpc::RouletteManager::SpinResult& result)
{
    // Lets through one result for each spin. The signal for lost answers also comes when no spin
    // is waiting, and is ignored then.
    if (m_step != Step::AwaitingResult)
        return;
    m_step = Step::ShowingResult;
    m_result = result;
    m_isJackpotToShow = !result.jackpotRewards.empty();
    // Adds to the list without clearing it. It is empty here, because a spin doesn't end until
    // OnChestOpened has taken out the last artefact.
    std::ranges::copy_if(result.rewards, std::back_inserter(m_artefactsToShow),
                         [](const Gift& gift) { return gift.type == Lib::RewardType::Artefact; });
    JackpotLampsAnim();
    // The rewards decide where the wheel comes to rest; the story goes on in OnWheelStopped.
    m_wheel->Stop(result.rewards);
    // The pot that was won is shown here, as changes of the sum aren't let through during a spin.
    if (const Gift* pot = RouletteRewardJackpotDialog::FindPot(result.jackpotRewards))
        SetJackpotSumm(pot->amount);
}

void RouletteDialog::OnWheelStopped()
{
    // A short pause lets the player see the prize before the windows cover the wheel.
    scheduleOnce(
        [this](float) {
            JackpotLampsAnimStop();
            AnimateReward();
            UpdateSpinPrice();
        },
        c_pauseOnPrize, "RouletteDialog::OnWheelStopped");
}

// Shows one reward per call and leaves the rest to the next. With a jackpot and two artefacts it
// runs four times: for the ruby, for the chest, for the chest again, and for the closing window.
void RouletteDialog::AnimateReward()
{
    // The flag is cleared as it is read, or the next call would play the jackpot again.
    if (std::exchange(m_isJackpotToShow, false))
    {
        StartJackpotWin();
        return m_rsxJackpotRuby->PlayAnimation(Win, RSX::Player::Once);
    }
    // Brings the ruby back from its win; without a jackpot it just goes on idling.
    m_rsxJackpotRuby->PlayAnimation(Idle, RSX::Player::Looped);
    if (!m_artefactsToShow.empty())
    {
        SoundHelper::GetDension()->PlaySound("sound/Roulette/t_ice_rock_win_v1.mp3");
        return m_rsxArtifactChest->PlayAnimation(Win, RSX::Player::Once);
    }
    m_rsxArtifactChest->PlayAnimation(Idle, RSX::Player::Looped);

    if (m_result.IsEmpty())
        gc()->AddNotification(tr("T_ROULETTE_SPIN_FAILED"));
    else if (m_spinCount > 1)
        RouletteRewardX10Dialog::Show(m_result.rewards, m_result.jackpotRewards, m_spinCount);
    else
        RouletteRewardDialog::Show(m_result.rewards);
    // The closing window isn't waited for: the buttons are free as soon as it is up.
    OnRewardAnimationFinish();
}

void RouletteDialog::OnJackpotAnimEnded()
{
    EndJackpotWin();
    // The artefacts and the closing window wait until this one has gone.
    AnimateRewardAfter(RouletteRewardJackpotDialog::Show(m_result.jackpotRewards));
}

void RouletteDialog::OnChestOpened()
{
    // Copied first, because pop_back destroys the element. The artefacts come out from the last to
    // the first.
    const Gift artefact = m_artefactsToShow.back();
    m_artefactsToShow.pop_back();
    AnimateRewardAfter(RouletteRewardArtefactDialog::Show(artefact));
}

// With a window, update calls this again with null once the window is no longer shown. If the
// window couldn't be made, the next reward follows at once.
void RouletteDialog::AnimateRewardAfter(CCBLayer* window)
{
    m_awaitedWindow = window;
    if (!window)
        AnimateReward();
}

void RouletteDialog::OnRewardAnimationFinish()
{
    // Set before the updates below, which tell what was held back during the spin.
    m_step = Step::Ready;
    LockButtons(false);
    UpdateWheelMode();
    UpdateStarmoneyInfo();
    CatchUpWithJackpot();
}

void RouletteDialog::LockButtons(bool locked)
{
    for (const auto* button : {&m_freeSpinAnimated, &m_paidSpinAnimated, &m_paidSpinX10Animated})
        (*button)->SetPressed(locked);
    // Hidden while the buttons are locked, to match onKeyBackPressed, which does nothing during a
    // spin.
    m_closeButton_OnClose->setVisible(!locked);
}
