/*
 * Keeps the player's side of the running battle pass event: its dates, finished tasks, collected
 * rewards, purchases, the bank, and what the player has already seen. The perks sync brings the
 * dates through OnPerksInit, and the user settings bring what was seen; the reward and new-event
 * markers wait for both. Requests go out through the protocol, and the handlers connected in the
 * constructor update the cached state and fire signals for the views. A change of event or player
 * empties these caches, so that the next reader asks the server again.
 */
#include "battle_pass/BattlePassManager.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "shop/LotsLib.h"
#include "shop/PurchaseManager.h"
#include "utils/JsonArgs.h"
#include "utils/RequirementUtils.h"

#include "schemas/battlePass_generated.h"
#include "schemas/shopLots_generated.h"

using namespace JsonHelper;

namespace
{
constexpr int64_t c_day = 24 * 3600;
constexpr int64_t c_week = 7 * c_day;
constexpr int c_shortLock = 4; // seconds before the end
constexpr int c_longLock = 30;

constexpr const char* c_getBank = "battlePass_getBank";
constexpr const char* c_getFarmedRewards = "battlePass_getFarmedRewards";

// Members of the player's setting.
constexpr const char* c_shownRewards = "ShownRewards";
constexpr const char* c_eventStart = "EventStart";
constexpr const char* c_showedScore = "ShowedScore";
constexpr const char* c_notify = "Notify";

void Store(const char* member, int value)
{
    UserSettings().SetSubSetting({UserSettingKeys::BattlePass, member}, value);
}

// Counts both kinds, so that a task passing from done to farmed leaves the sum as it was and
// doesn't look newly finished.
int CountFinishedTasks()
{
    return Perks().GetDoneTaskTabCount(PerksManager::c_battlePassTab) +
           Perks().GetFarmedTaskTabCount(PerksManager::c_battlePassTab);
}
} // namespace

// Needs a valid protocol, whose signals it connects to. The handlers are bound to this object, and
// m_connections holds the connections as a member.
BattlePassManager::BattlePassManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add(c_getBank, this, &BattlePassManager::OnGotBank);
    m_subscriptions.Add(c_getFarmedRewards, this, &BattlePassManager::OnGotFarmedRewards);

    const auto on = [this](auto& signal, auto handler) {
        m_connections.AddConnection(signal.Connect(std::bind_front(handler, this)));
    };
    on(Perks().GetBattlePassConnection(), &BattlePassManager::OnPerksInit);
    on(Perks().GetResetConnection(), &BattlePassManager::ResetCache);
    on(Perks().GetTaskDoneSignal(), &BattlePassManager::OnTaskDone);
    on(UserSettings().GetSyncSignal(), &BattlePassManager::OnUserSettings);
    on(Purchases().GetPurchaseSignal(), &BattlePassManager::OnGotReward);
    on(Store().GetLotBoughtSignal(), &BattlePassManager::OnLotBought);
    on(protocol->GetRefusedSignal(), &BattlePassManager::OnRefused);
    on(protocol->GetAnswersLostSignal(), &BattlePassManager::OnAnswersLost);
    on(BuildingManager::GetCastleUpgradedSignal(), &BattlePassManager::OnCastleUpgraded);
}

// The event

void BattlePassManager::OnPerksInit(int eventId, int th, int64_t dayStart, int64_t weekStart, int week)
{
    // A run that isn't active gives way to the nearest one, so that m_event has a start even
    // between events.
    const EventScheduleInfo* run = IPromoEvents::Get().GetCurrentEvent(PromoTypes::BattlePass);
    if (!run || !run->IsActive())
        run = IPromoEvents::Get().GetNearestEvent(PromoTypes::BattlePass, true, false);
    // Without any run in the calendar the old start is kept, so its absence doesn't pass for a new
    // event.
    const int64_t start = run ? run->start : m_event.start;
    // Server and calendar must agree. If the ids differ or the run isn't active, m_event keeps
    // just a start, and the code treats the event as not running.
    const bool isRunning = run && run->eventId == eventId && run->IsActive();

    m_inited = true;
    // Must come before m_event is replaced. An id of 0 means that no event was known, as after
    // ResetCache, so the first sync of a session doesn't empty the player's resources.
    if (m_event.id != 0 && start != m_event.start)
        ResetValueOnNewEventEnded();
    m_event = isRunning ? Event{eventId, th, dayStart, weekStart, week, start, run->end} : Event{.start = start};
    m_unfarmed.reset();
    ScheduleUpdate();

    // Forces a fresh look at the tasks, since the marker and baseline may belong to another day or
    // event.
    m_taskMarker = TaskMarker::Uncounted;
    OnTaskDone();
    m_datesSignal.Call();
}

/// Whether an event runs by the calendar that the server hasn't noticed yet. Lower castles take no part.
bool BattlePassManager::IsSeasonDue(int castleLevel) const
{
    const EventScheduleInfo* run = IPromoEvents::Get().GetCurrentEvent(PromoTypes::BattlePass);
    // Before the first perks sync an id of 0 just means that nothing is known yet, hence the check
    // of m_inited.
    return m_inited && m_event.id == 0 && run && run->IsActive() &&
           BattlePassTable().GetTasks(run->eventId, castleLevel);
}

void BattlePassManager::OnCastleUpgraded(int level)
{
    // The new level may be the first that has tasks in the running event. None of the times in
    // ScheduleUpdate marks that moment.
    if (IsSeasonDue(level))
        UpdateTasks();
}

/// Asks for the tasks shortly after the next change of day, week or event, and again until the server has noticed it.
void BattlePassManager::ScheduleUpdate()
{
    constexpr int64_t c_slack = 3; // the server's clock may be behind
    // The server's last answer still described a day that is over, so ask again from now on
    // instead of waiting for a later date.
    const bool isDayOver = m_event.id != 0 && gc()->GetTimeLeft(GetDayEnd()) <= 0;
    if (isDayOver || IsSeasonDue(Buildings().GetCastleLevel()))
        return m_nextTasks.AskFrom(gc()->GetTime(0));
    const EventScheduleInfo* nextRun = IPromoEvents::Get().GetNearestEvent(PromoTypes::BattlePass, true, false);
    const int64_t nextStart = nextRun ? nextRun->start : 0; // also for a castle that is still too low
    std::optional<int64_t> next;
    // Picks the earliest time still ahead. With the day ending in 5 hours, the event in 2 days and
    // the week in 3, the request is due in 5 hours and 3 seconds.
    for (const int64_t time : {GetDayEnd(), m_event.weekStart + c_week, m_event.end, nextStart})
    {
        if (gc()->GetTimeLeft(time) > 0 && (!next || time < *next))
            next = time;
    }
    if (next)
        m_nextTasks.AskFrom(*next + c_slack);
    else
        m_nextTasks.Stop();
}

void BattlePassManager::UpdateTasks()
{
    Perks().RequestTasks();
    // The season's end brings messages. What was reported since the server's day turned may have won points anew.
    m_protocol->AddStateRequest();
}

int64_t BattlePassManager::GetDayEnd() const
{
    return m_event.dayStart + c_day;
}

// When a week opens; 0 for one that is open already or can't be dated. Weeks count from 1, so week
// 4 opens three weeks after the event's start, but never before the next week does.
int64_t BattlePassManager::GetWeekTs(int week) const
{
    if (week <= m_event.week)
        return 0;
    const int64_t nextWeek = m_event.weekStart + c_week;
    if (week == m_event.week + 1)
        return nextWeek;
    return m_event.start > 0 ? std::max(nextWeek, m_event.start + (week - 1) * c_week) : 0;
}

bool BattlePassManager::IsEventEventActionsLockedByTimer(bool isShort) const
{
    // Stays locked after the end too, when no time is left.
    return gc()->GetTimeLeft(m_event.end) <= (isShort ? c_shortLock : c_longLock);
}

void BattlePassManager::ForgetRewards()
{
    m_unfarmed.reset();
    m_bank.clear();
    m_farmedRewards.clear();
    // With the flags down, the next GetBank or GetFarmedRewards sends its request again.
    m_bankRequested = m_farmedRewardsRequested = false;
}

void BattlePassManager::ResetValueOnNewEventEnded()
{
    // A start of 0 makes the next event count as new in HasNewEvent.
    StartSeenAnew(0);
    ForgetRewards();
    for (const int resourceId : Lib::Each(BattlePassTable().GetCleanResources()))
        Resources().SilentSetResource(resourceId, 0);
    Mail().GetNotices();
}

/// A purchase of the gold pass stays open for the same player: the store will still report it.
void BattlePassManager::ResetCache()
{
    const std::string userId = CredentialsManager::Instance()->GetUserId();
    if (std::exchange(m_userId, userId) != userId)
        m_transactionLot.clear();
    // Hides the reward and new-event markers until perks and settings have come in for the player
    // who is now signed in.
    m_inited = m_settingsRead = false;
    m_event = {};
    m_seen = {};
    m_taskMarker = TaskMarker::Uncounted;
    // An answer that still comes for the old collection is then ignored by OnGotReward.
    m_requestedLot = 0;
    ForgetRewards();
}

// Tasks

/// The tasks that are finished, and that the player hasn't seen finished.
std::vector<int> BattlePassManager::GetNewTasks() const
{
    std::vector<int> ids;
    for (const auto* tasks : {BattlePassTable().GetDailyTasks(m_event.id, m_event.th),
                              BattlePassTable().GetCommonTasks(m_event.id, m_event.th)})
    {
        for (const int id : Lib::Each(tasks))
        {
            const Lib::PerkTaskState* task = Perks().GetTaskState(id);
            // SetAllTasksShown sets clientData to 1, so 0 or less means unseen.
            if (task && task->IsFinished() && task->clientData <= 0)
                ids.push_back(id);
        }
    }
    return ids;
}

// Raises the marker for newly finished tasks. The first call after a sync looks at each task;
// later ones compare the total with the baseline, so going from 3 to 4 is enough. Once raised, the
// marker stays until SetAllTasksShown or the next perks sync.
void BattlePassManager::OnTaskDone()
{
    if (!m_inited || m_event.id < 1 || m_taskMarker == TaskMarker::New)
        return;
    const int finished = CountFinishedTasks(); // which may call this again
    if (m_taskMarker == TaskMarker::Uncounted)
    {
        m_taskMarker = GetNewTasks().empty() ? TaskMarker::None : TaskMarker::New;
        m_doneTaskBaseline = finished;
    }
    else if (finished > m_doneTaskBaseline)
        m_taskMarker = TaskMarker::New;
    else
        return;
    m_markerSignal.Call();
}

void BattlePassManager::SetAllTasksShown()
{
    if (!HasTaskMarker())
        return;
    for (const int id : GetNewTasks())
        Perks().TaskShown(id, 1, true, false); // at once: the player may leave now
    // Counted after the tasks are marked as seen, so that the same ones can't raise the marker
    // again.
    m_doneTaskBaseline = CountFinishedTasks();
    m_taskMarker = TaskMarker::None;
    m_markerSignal.Call();
}

// What the player has seen

void BattlePassManager::OnUserSettings()
{
    // Only the first sync after ResetCache is read. From then on m_seen leads, and changes to it
    // are written out as they are made; reading again could bring back older values.
    if (std::exchange(m_settingsRead, true))
        return;
    const auto read = [](const char* member, long fallback) {
        return UserSettings().GetIntSubSetting({UserSettingKeys::BattlePass, member}, fallback);
    };
    // No event starts at 1: each is new to a player without the setting.
    m_seen = {int(read(c_shownRewards, 0)), read(c_eventStart, 1), int(read(c_showedScore, 0)), read(c_notify, 0) != 0};
}

void BattlePassManager::StartSeenAnew(int64_t eventStart)
{
    m_seen = {.eventStart = eventStart};
    Args setting{{c_shownRewards, 0}, {c_eventStart, eventStart}, {c_showedScore, 0}, {c_notify, 0}};
    // Replaces the whole setting in one write, so nothing of the previous event is left in it.
    UserSettings().SetSetting(UserSettingKeys::BattlePass, setting);
}

bool BattlePassManager::HasNewEvent() const
{
    // Compares starts rather than ids, so an event that runs again under the same id is new once
    // more.
    return m_inited && m_settingsRead && m_seen.eventStart != m_event.start;
}

void BattlePassManager::SetNewEventShown()
{
    if (m_event.id < 1 || m_seen.eventStart == m_event.start)
        return;
    StartSeenAnew(m_event.start);
    m_markerSignal.Call();
}

bool BattlePassManager::HasRewardMarker() const
{
    // Shows when more rewards wait than at the last look: 3 against 2 seen. A negative stored
    // value counts as 0.
    return m_inited && m_settingsRead && GetUnfarmedRewardAmount() > std::max(m_seen.rewards, 0);
}

bool BattlePassManager::IsReminderDue() const
{
    // Due once per event: OnRewardTabShowed sets the flag, and StartSeenAnew clears it.
    return !m_seen.reminder && gc()->GetTimeLeft(m_event.end) <= BattlePassTable().GetCollectRewardNotifyTime();
}

bool BattlePassManager::HasRewardNotifyMarker() const
{
    // While the event is still new to the player, m_seen describes the previous one, so the
    // reminder waits for SetNewEventShown.
    return m_inited && m_settingsRead && !HasNewEvent() && IsReminderDue() && GetUnfarmedRewardAmount() >= 1;
}

void BattlePassManager::SetShowedScore(int score)
{
    if (std::exchange(m_seen.score, score) != score)
        Store(c_showedScore, score);
}

void BattlePassManager::SaveShownRewardAmount(int amount)
{
    if (std::exchange(m_seen.rewards, amount) == amount)
        return;
    Store(c_shownRewards, amount);
    m_markerSignal.Call();
}

void BattlePassManager::OnRewardTabShowed()
{
    // Counts the purchases made since the rewards were last looked at.
    m_buyResourceCount = 0;
    SaveShownRewardAmount(GetUnfarmedRewardAmount());
    if (IsReminderDue())
    {
        m_seen.reminder = true;
        Store(c_notify, 1);
    }
}

// The track

int BattlePassManager::GetUnfarmedRewardAmount() const
{
    const int64_t points = GetPoints();
    // The cached amount holds for one number of points. Changes that leave the points alone, such
    // as a bought gold pass, a collected reward or another event, must reset m_unfarmed
    // themselves.
    if (m_unfarmed && m_unfarmed->points == points)
        return m_unfarmed->amount;

    const auto waits = [this](int lotId) {
        const bool isOpen = lotId >= 1 && !m_farmedRewards.contains(lotId);
        const Lib::ShopLot::ShopLot* lot = isOpen ? LotsTable().GetLot(lotId) : nullptr;
        return lot && utils::requirements::MeetsRequirements(lot->requirements());
    };
    const bool withGold = OwnsGoldPass();
    int amount = 0;
    for (const Lib::BattlePass::Reward* station : Lib::Each(BattlePassTable().GetRewards(m_event.id, m_event.th)))
    {
        if (station->points() > points)
            break;
        amount += int(withGold && waits(station->goldLotId())) + int(waits(station->freeLotId()));
    }
    m_unfarmed = {points, amount};
    return amount;
}

// Returns what is known now, which may be nothing yet. The first call asks the server, and
// m_farmedRewardsSignal tells when the answer is in.
const BattlePassManager::FarmedRewards& BattlePassManager::GetFarmedRewards()
{
    if (!std::exchange(m_farmedRewardsRequested, true))
        m_protocol->AddRequestToBatch(c_getFarmedRewards, c_getFarmedRewards, false);
    return m_farmedRewards;
}

/// Asks for the collected rewards again: the refused call may have been for one that was booked already.
void BattlePassManager::OnRefused(const std::string& ident)
{
    // A refusal of this very request is left out, or it would be sent again and again. Nothing is
    // sent either if the rewards were never asked for.
    if (ident != c_getFarmedRewards && std::exchange(m_farmedRewardsRequested, false))
        GetFarmedRewards();
}

/// Whether a reward was given, only the server knows.
void BattlePassManager::OnAnswersLost()
{
    // The next GetFarmedRewards asks again, and the empty reward below ends a collection still
    // under way, so that another can start.
    m_farmedRewardsRequested = false;
    OnGotReward({});
}

void BattlePassManager::OnGotFarmedRewards(const JsonValue& answer)
{
    // An answer may come after the flag was cleared; it is as good as a new one and spares a
    // request.
    m_farmedRewardsRequested = true;
    m_farmedRewards.clear();
    m_unfarmed.reset();
    EnumerateArr(answer, "farmedRewards", [this](uint64_t, const JsonValue& value) {
        if (const int lotId = ReadInt<int>(GetValue(value, "lotId")); lotId >= 1)
            ReadRewardData(value, "reward", m_farmedRewards[lotId], false);
    });
    m_farmedRewardsSignal.Call();
}

// Collects one reward at a time. The result is passed on here if the purchase is done at once, and
// otherwise arrives through the purchase signal. False means that nothing was started.
bool BattlePassManager::CollectReward(int lotId)
{
    if (m_requestedLot > 0)
        return false;
    const PurchaseManager::Result purchase = Purchases().TryPurchaseInstant(lotId);
    if (purchase.status == PurchaseStatus::Refused)
        return false;
    m_requestedLot = lotId;
    if (purchase.status == PurchaseStatus::Done)
        OnGotReward(purchase.reward);
    return true;
}

/// An empty one is the server's refusal.
void BattlePassManager::OnGotReward(const GiftReward& reward)
{
    // Cleared before the signal, so that a listener may start the next collection. Purchases that
    // weren't started by CollectReward find 0 here and are ignored.
    const int lotId = std::exchange(m_requestedLot, 0);
    if (lotId < 1)
        return;
    if (!reward.gifts.empty())
    {
        QX_ASSERT(!m_farmedRewards.contains(lotId), "Reward %d is collected twice", lotId);
        m_farmedRewards[lotId] = reward.gifts;
        // The points haven't changed, so without this the next line would get the old amount. If 3
        // were seen and one is collected, the seen amount drops to 2, and a newly won third reward
        // raises the marker.
        m_unfarmed.reset();
        SaveShownRewardAmount(std::min(m_seen.rewards, GetUnfarmedRewardAmount())); // else the next ones pass for seen
    }
    m_rewardSignal.Call(lotId, reward);
}

std::vector<int> BattlePassManager::GetBoostRewards(Lib::BoostScope scope) const
{
    const Lib::BoostLib& boosts = BoostTable();
    std::vector<int> ids;
    for (const Lib::BattlePass::BoostRewards* reward : Lib::Each(BattlePassTable().GetRewardBoosts()))
    {
        for (const int id : Lib::Each(reward->boosts()))
        {
            const Lib::Boost* boost = boosts.GetBoost(id);
            const Lib::BoostTemplate* kind = boost ? boosts.GetBoostTemplate(boost->templateId) : nullptr;
            // Ids without a boost or template are left out, so GetBoostRewardLevels can use each
            // id without a null check. The file's order is kept, as its running total needs.
            if (kind && kind->scope == scope)
                ids.push_back(id);
        }
    }
    return ids;
}

std::vector<float> BattlePassManager::GetBoostRewardLevels(Lib::BoostScope scope) const
{
    std::vector<float> levels;
    float multiplier = 1;
    for (const int id : GetBoostRewards(scope))
    {
        // Bonuses add up instead of multiplying: modifiers of 1.1 and 1.2 give levels of 1.1 and
        // 1.3, not 1.32. The limit applies to each reported level, while the running total goes on
        // unlimited.
        multiplier += BoostTable().GetBoost(id)->modifierValue - 1;
        levels.push_back(BoostTable().ClampHomeMuliplier(multiplier));
    }
    return levels;
}

// Purchases

int64_t BattlePassManager::GetPoints() const
{
    return Resources().GetResource(BattlePassTable().GetEventResource());
}

bool BattlePassManager::OwnsGoldPass() const
{
    // Without the file the id is -1, and the pass counts as not owned.
    return BattlePassTable().GetGoldPassResource() >= 1 &&
           Resources().GetResource(BattlePassTable().GetGoldPassResource()) > 0;
}

void BattlePassManager::BuyGoldPass()
{
    if (BattlePassTable().GetGoldPassResource() < 1 || BattlePassTable().GetGoldPassBilling() < 1 ||
        IsTransactionInProgress() || OwnsGoldPass())
        return;
    IStoreController& store = Store();
    if (const LotViewData* lot = store.GetStoreLot(BattlePassTable().GetGoldPassBilling()))
    {
        // Set before the purchase starts, so that an answer arriving during the call finds it and
        // can clear it.
        m_transactionLot = lot->storeLot;
        store.BuyLot(lot->storeLot);
    }
}

void BattlePassManager::OnLotBought(const std::string& storeLot, bool success, const GiftReward& reward)
{
    // A report without a lot's name also closes the open purchase.
    if (storeLot == m_transactionLot || storeLot.empty())
        m_transactionLot.clear();
    const auto goldPass = BillingTable().GetLot(BattlePassTable().GetGoldPassBilling());
    if (!success || !goldPass || goldPass->storeLot != storeLot) // it may have been paid in an earlier session
        return;
    // The gifts go in before the signals, so that listeners already find the pass owned. The gold
    // rewards count from now on though the points are the same, hence the reset.
    CollectGifts(reward.gifts, {.addResources = true});
    m_unfarmed.reset();
    m_datesSignal.Call();
    m_markerSignal.Call();
}

// Raises the points to nextAmount, a total and not an addition. The price is the same however many
// points are missing.
void BattlePassManager::BuyResource(int nextAmount)
{
    const int pointsId = BattlePassTable().GetEventResource();
    const int cost = BattlePassTable().GetResourceCost();
    if (pointsId < 1 || cost < 1 || Resources().GetResource(pointsId) >= nextAmount)
        return;
    // What the player lacks: with a cost of 100 and 30 in hand, 70. It is zero or negative when he
    // has enough.
    const int missing = int(cost - Resources().GetStarMoney());
    const auto wanted =
        WantedContentPacker::Create(WantedActionType::BuyBattlePassResource,
                                    {{WantedParamType::Id, pointsId}, {WantedParamType::RequiredRubies, missing}});
    if (!Shop().CheckStarmoney(cost, wanted))
        return;

    ++m_buyResourceCount;
    m_protocol->AddRequestToBatch(Args{{"nextAmount", nextAmount}}, "battlePass_buyResource", "battlePass_buyResource",
                                  false);
    m_protocol->AddStateRequest();
    // Points and price are booked here without waiting for the server; the state request above
    // brings its own figures.
    Resources().SetResource(pointsId, nextAmount);
    Resources().AddStarMoney(-cost);
    // Must follow the new points. The rewards just reached count as seen, so the purchase doesn't
    // raise the marker.
    SaveShownRewardAmount(GetUnfarmedRewardAmount());
    m_datesSignal.Call();
}

// The bank

void BattlePassManager::RequestBankRpc()
{
    m_bankRequested = true;
    m_protocol->AddRequestToBatch(c_getBank, c_getBank, false);
}

// Returns the last known content, empty until the first answer; m_bankSignal tells when it has
// changed.
const ResourceMap& BattlePassManager::GetBank()
{
    if (!m_bankRequested)
        RequestBankRpc();
    return m_bank;
}

void BattlePassManager::OnGotBank(const JsonValue& answer)
{
    m_bankRequested = true;
    // Emptied first, so that a resource missing from the answer doesn't linger.
    m_bank.clear();
    utils::gift::ReadResourceMap(answer, "bank", m_bank);
    m_bankSignal.Call();
}

const Lib::BattlePass::BankLevel* BattlePassManager::GetBankCap() const
{
    const int levelId = BattlePassTable().GetBankResource();
    // The amount of the bank's resource is its level: 3 of it in a castle of level 5 looks up
    // (5,3). Null when there is no such resource or no event is running.
    return levelId > 0 && m_event.th > 0
               ? BattlePassTable().GetBankLevel(m_event.th, int(Resources().GetResource(levelId)))
               : nullptr;
}

bool BattlePassManager::HasBankMessages() const
{
    return !Mail().GetBattlePassBankMessages().empty();
}

void BattlePassManager::FarmBankMessages()
{
    MessageManager& mail = Mail();
    // Goes through a copy of the list, since farming a message may change the mail's own.
    for (const auto messages = mail.GetBattlePassBankMessages(); const auto& message : messages)
        mail.FarmExpiringReward(message->id);
}

GAME_MANAGER(BattlePassManager);
GAME_SYNC(BattlePassBank, [](wiring::Sync sync) {
    // Asks on each sync, past the flag that GetBank checks, because the bank may have changed on
    // the server.
    BattlePass().RequestBankRpc();
    if (sync == wiring::Sync::Changing)
        wiring::Protocol()->AddStateRequest(); // tells of tasks that were finished away from home
});
