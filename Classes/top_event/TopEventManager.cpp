#include "top_event/TopEventManager.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "dialogs/vorlaith/shop/EventNeedResources.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "promo_actions/PromoActionsManager.h"
#include "top_event/gifts/TopEventGifts.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include "schemas/topEvent_generated.h"

using namespace JsonHelper;
using Lib::RewardType;

namespace
{
constexpr const char* c_category = "TopEventManager";
constexpr const char* c_updateTimer = "TopEventManager::Update";
constexpr const char* c_rewardTimer = "TopEventManager::OnFarmTopEventBuilding";
constexpr float c_promoRewardDelay = 0.1f; // the gifts' window opens meanwhile
constexpr int c_boughtLevels = 6;          // no lucky upgrade brings as many

constexpr const char* c_get = "te_get";
constexpr const char* c_upgrade = "te_upgrade";
constexpr const char* c_enlarge = "te_enlarge";
constexpr const char* c_farm = "te_farm";
constexpr const char* c_farmPromo = "te_farm_promo";
constexpr const char* c_villageObjects = "te_getEventVillageObjects";
constexpr const char* c_clear = "topEventClear";

/// Stores what holds now. True when that is news, which the first time it never is.
template <class T>
bool HasChanged(std::optional<T>& known, T now)
{
    return std::exchange(known, now).value_or(now) != now;
}

bool CheckCost(const CostPair& cost)
{
    const int64_t missing = cost.amount - Resources().GetResource(cost.resourceId);
    if (!cost.HasCost() || missing <= 0)
        return true;
    EventNeedResources::Show({cost.resourceId, missing});
    return false;
}

void LoadFrames()
{
    SFLI::FrameLoader::Instance().LoadFile("ui_pkm.sfli");
    SFLI::FrameLoader::Instance().LoadFile("ui_png.sfli");
}
} // namespace

void TopEventInfo::FromJson(const JsonValue& value)
{
    *this = {};
    ReadInt(value, "heroId", heroId);
    ReadInt(value, "deathTime", deathTime);
    ReadInt(value, "availableTimestamp", availableTimestamp);
    ReadInt(value, "level", level);
    ReadInt(value, "availableBillingFrom", billingFrom);
    ReadInt(value, "availableBillingTo", billingTo);
    upgradeCost.FromJson(value, "upgradeCost");
    EnumerateArr(value, "billings", [this](uint64_t, const JsonValue& lot) { billings.emplace_back(lot); });
    chanceCost.FromJson(GetValue(value, "chanceElement"), "upgradeCost");
    ReadInt(GetValue(value, "chanceElement"), "chance", chance);
    ReadBool(value, "firstEventAvailable", firstEventAvailable);
    if (const JsonValue& upSale = GetArray(GetValue(value, "upSale"), "billings"); !upSale.Empty())
        upSaleBillingId = ReadInt<int64_t>(upSale[0]);
}

TopEventManager::TopEventManager(GameProtocol* protocol)
    : m_protocol(protocol),
      m_file("flat/topEvent.fl", "topEvent", nullptr, false),
      m_subscriptions(protocol)
{
    m_subscriptions.Add(c_get, this, &TopEventManager::OnGotTopEvent);
    m_subscriptions.Add(c_farm, this, &TopEventManager::OnFarmTopEventBuilding);
    m_subscriptions.Add(c_upgrade, this, &TopEventManager::OnUpgradeTopEventBuilding);
    m_subscriptions.Add(c_farmPromo, this, &TopEventManager::OnPromoReward);
    m_subscriptions.Add(c_villageObjects, this, &TopEventManager::OnGotEventVillageObjects);
    m_subscriptions.Add(c_clear, this, &TopEventManager::OnTopEventClear);
    m_subscriptions.Add(c_firstTopPage, [this](const JsonValue& answer) { OnGotTop(answer, true); });
    m_subscriptions.Add(c_nextTopPage, [this](const JsonValue& answer) { OnGotTop(answer, false); });
    m_subscriptions.Add(c_enlarge, [this](const JsonValue& answer) {
        ReadInfo(answer);
        m_enlargeSignal.Call();
    });

    m_connections.AddConnection(
        Store().GetLotBoughtSignal().Connect([this](const std::string& storeLot, bool success, const GiftReward&) {
            if (success)
                OnTransaction(storeLot);
        }));
    m_connections.AddConnection(BuildingManager::GetCastleUpgradedSignal().Connect([this](int level) {
        if (!gc()->IsSynced() || !IsEnabled() || level != Rules()->minCastleLevel())
            return;
        Home().RpcRequestBuildings();
        TryStartEvent();
    }));
    m_connections.AddConnection(EventBus::Instance()->m_gameReady.Connect([this] {
        Update();
        ScheduleUntil([this](float) { return Update(), false; }, this, 1, 0, c_updateTimer);
    }));
}

TopEventManager::~TopEventManager()
{
    Unschedule(c_updateTimer, this);
    Unschedule(c_rewardTimer, this);
}

void TopEventManager::OnGotLibData(const JsonValue& root)
{
    Unschedule(c_updateTimer, this);
    m_file.Drop();
    const JsonValue& rule = GetValue(root, "rule");
    ReadInt(rule, "TopEventTournamentResultExpire", m_resultExpire);
    ReadBool(GetValue(rule, "topEventBuilding"), "enabled", m_enabled);
    ReadInt(GetValue(rule, "topEventBuilding"), "tournamentChest", m_tournamentChest);
    m_enabled = InitFlat();
}

// The event

const EventScheduleInfo* TopEventManager::GetPromoInfo(bool currentOnly) const
{
    return currentOnly ? PromoCalendar().GetCurrentEvent(PromoTypes::TopEvent)
                       : PromoCalendar().GetNearestEvent(PromoTypes::TopEvent, false, true);
}

bool TopEventManager::IsEnabled() const
{
    const int castle = Buildings().GetCastleLevel(); // not known before the buildings have come
    return Rules() && GetPromoInfo(true) && (castle <= 0 || castle >= Rules()->minCastleLevel());
}

std::string TopEventManager::GetPromoDirectory() const
{
    const PromoEventBase* event = PromoCalendar().GetEventOf(GetPromoInfo(false));
    if (!event)
        return "";
    const std::string& ident = event->GetIdent();
    const bool isFolderName =
        !ident.empty() && ident.find_first_of("/\\") == ident.npos && ident.find("..") == ident.npos;
    return QX_ASSERT(isFolderName, "The top event's ident is no name of a folder") ? ident + "/" : "";
}

bool TopEventManager::IsEventBillingAvailable() const
{
    return IsEnabled() && gc()->GetTimeLeft(m_info.billingFrom) <= 0 && gc()->GetTimeLeft(m_info.billingTo) > 0;
}

void TopEventManager::UpdateFrames()
{
    LoggerDoLog(ILogger::Debug, c_category, "update frames");
    if (GetPromoInfo(true))
        LoadFrames();
    else if (const EventScheduleInfo* next = PromoCalendar().GetNearestEvent(PromoTypes::TopEvent, true, false))
    {
        LoggerDoLog(ILogger::Debug, c_category, "schedule update upcoming event frames");
        m_framesSchedule.Schedule(LoadFrames, next->start);
    }
}

/// Goes by the runs themselves, so that one that ends and the next that starts in one sleep are both seen.
void TopEventManager::Update()
{
    if (!Rules())
        return;
    const int64_t now = gc()->GetTime(0);
    const bool isReady = m_info.availableTimestamp < now;
    if (m_info.availableTimestamp > 0 && std::exchange(m_giftWasReady, isReady) != isReady)
        UpdateBuildingState();
    if (m_info.deathTime > 0 && HasChanged(m_hadExpired, m_info.deathTime < now) && *m_hadExpired)
        ClearTopEvent();

    const EventScheduleInfo* ended = PromoCalendar().GetNearestEvent(PromoTypes::TopEvent, false, false);
    if (HasChanged<int64_t>(m_endedRun, ended ? ended->start : 0) && ended)
        FinishEvent();
    const EventScheduleInfo* running = GetPromoInfo(true);
    if (HasChanged<int64_t>(m_startedRun, running ? running->start : 0))
        TryStartEvent();
}

void TopEventManager::TryStartEvent()
{
    if (!IsEnabled())
        return;
    const int typeId = GetEventBuildingId();
    const bool hasNoBuilding = Buildings().GetBuildingsOfType(typeId).empty() || IsEventBuildingExpired();
    QX_ASSERT(hasNoBuilding, "Event is just starting but user already has event building. How this could happened?");

    ResourceManager& resources = Resources();
    if (const int permit = GetResourceIdByBuildingTypeId(typeId); permit != 0 && resources.GetResource(permit) < 1)
        resources.SetResource(permit, 1);
    BuildMarkersManager& markers = *Sl::Get<BuildMarkersManager>();
    markers.SignalMarkersUpdate(markers.GetGroupByUnlockedType(typeId));
    GetTopEvent(false);
}

void TopEventManager::FinishEvent()
{
    Home().GotEventGifts(0, true);
    Sl::Get<BuildMarkersManager>()->SignalMarkersUpdate({});
    m_updateSignal.Call();
}

void TopEventManager::ClearTopEvent()
{
    m_protocol->AddRequestToBatch(c_clear, c_clear, false);
    m_protocol->AddStateRequest();
}

void TopEventManager::OnTopEventClear(const JsonValue& answer)
{
    if (const int delay = ReadInt<int>(GetValue(answer, "delay")); delay > 0)
        return m_clearSchedule.Schedule([this] { ClearTopEvent(); }, int64_t(gc()->GetTime(1)) + delay);

    Home().UpdateBuildings(false);
    const int permit = GetResourceIdByBuildingTypeId(GetEventBuildingId());
    ResourceManager& resources = Resources();
    if (permit != 0 && !IsEnabled() && resources.GetResource(permit) > 0) // else it is the next event's
        resources.SetResource(permit, 0);
    m_updateSignal.Call();
}

// The info

void TopEventManager::GetTopEvent(bool force)
{
    if (force || IsEnabled())
        m_protocol->AddRequestToBatch(c_get, "topEventGet", false);
}

void TopEventManager::ResetTopEventInfo()
{
    m_info.deathTime = -1;
}

/// Whether the building's life was extended.
bool TopEventManager::ReadInfo(const JsonValue& answer)
{
    if (answer.IsFalse()) // refused: what is known still holds
        return false;
    const JsonValue& result = GetValue(answer, "result");
    m_info.FromJson(result);
    return ReadBool(GetValue(result, "lifeExtended"));
}

void TopEventManager::OnGotTopEvent(const JsonValue& answer)
{
    const int64_t oldUpSale = m_info.upSaleBillingId;
    const int oldLevel = m_info.level;
    const bool lifeExtended = ReadInfo(answer);
    if (oldUpSale != 0 && m_info.upSaleBillingId == 0 && int64_t(m_info.level) - oldLevel >= c_boughtLevels)
    {
        const auto lot = BillingTable().GetLot(int(oldUpSale));
        if (lot && lot->storeLot == m_pendingUpgradeProductId)
        {
            GetTop(false, true);
            m_pendingUpgradeProductId.clear();
            AnnounceUpgrade(oldLevel, lifeExtended);
        }
    }
    m_updateSignal.Call();
}

void TopEventManager::OnTransaction(const std::string& storeLot)
{
    const auto lot = BillingTable().GetLot(storeLot);
    if (!lot)
        return;
    if (lot->IsRewardContains(RewardType::EventBuildingUpgrade))
        m_pendingUpgradeProductId = storeLot;
    else if (IsEventBillingAvailable() && lot->GetRewardAmount(RewardType::Resource, GetEventResourceId()) != 0)
        m_info.billingTo = gc()->GetTime(-1);
    else
        return;
    GetTopEvent(false);
}

// Upgrades

bool TopEventManager::CheckAndUpgradeTopEventBuilding()
{
    if (!IsEnabled() || !CheckCost(m_info.upgradeCost))
        return false;
    UpgradeTopEventBuilding();
    return true;
}

void TopEventManager::UpgradeTopEventBuilding()
{
    m_protocol->AddRequestToBatch(c_upgrade, "topEventUpgrade", false);
    Home().RpcRequestBuildings();
    m_protocol->AddStateRequest();
}

bool TopEventManager::CheckAndEnlargeChance()
{
    if (!IsEnabled() || !m_info.chanceCost.HasCost() || !CheckCost(m_info.chanceCost))
        return false;
    EnlargeChance();
    return true;
}

void TopEventManager::EnlargeChance()
{
    m_protocol->AddRequestToBatch(c_enlarge, "topEventUpgradeChance", false);
    gc()->GetSelfInfo();
}

void TopEventManager::OnUpgradeTopEventBuilding(const JsonValue& answer)
{
    const int oldLevel = m_info.level;
    const bool lifeExtended = ReadInfo(answer);
    if (CanParticipateInTournament())
        GetTop(false, true);
    AnnounceUpgrade(oldLevel, lifeExtended);
    m_updateSignal.Call();
}

void TopEventManager::AnnounceUpgrade(int oldLevel, bool lifeExtended)
{
    UpdateEventBuildingLevel();
    m_buildingUpgradedSignal.Call(oldLevel, m_info.level, lifeExtended);
    m_upgradeSignal.Call();
}

// Gifts

void TopEventManager::ReadRewards(Rewards& rewards, const JsonValue& value)
{
    const JsonValue& reward = GetValue(value, "reward");
    for (const char* name : {"unit", "spell", "artefact", "consumables", "resource", "starmoney"})
        if (HasValue(reward, name))
            AddGifts(GetValue(reward, name), name, rewards, false);
}

void TopEventManager::FarmTopEventBuilding(int paid)
{
    m_protocol->AddRequestToBatch(Args{{"paid", paid}}, c_farm, "topEventFarm", false);
    m_protocol->AddStateRequest();
}

void TopEventManager::OnFarmTopEventBuilding(const JsonValue& answer)
{
    OnGotTopEvent(answer);
    Rewards rewards;
    ReadRewards(rewards, answer);
    if (rewards.empty())
        m_protocol->ReportRefusal();
    CollectGifts(rewards, {}); // the state that follows brings the resources
    m_rewardSignal.Call(rewards);
    Mail().RemoveLastEventMessage();
}

void TopEventManager::GetPromoReward()
{
    if (!IsEnabled())
        return;
    if (!m_info.firstEventAvailable)
    {
        TopEventGifts::Show(false);
        return;
    }
    m_protocol->AddRequestToBatch(c_farmPromo, "topEventEarnFirstReward", false);
    m_protocol->AddStateRequest();
}

void TopEventManager::OnPromoReward(const JsonValue& answer)
{
    TopEventGifts::Show(false);
    m_info.firstEventAvailable = false;
    Rewards rewards;
    ReadRewards(rewards, answer);
    CollectGifts(rewards, {}); // now: the state that follows counts them in
    const auto announce = [this, rewards] {
        m_rewardSignal.Call(rewards);
        GetTopEvent(false);
    };
    ScheduleOnceUnlessWaiting(announce, this, c_promoRewardDelay, c_rewardTimer);
}

// In the village

int TopEventManager::GetResourceIdByBuildingTypeId(int typeId) const
{
    return Lib::Loc::Get<Lib::ResourceLib>()->GetResourceIdByDecorId(typeId);
}

int TopEventManager::GetBuildingTypeIdByResourceId(int resourceId) const
{
    return std::max(Lib::Loc::Get<Lib::ResourceLib>()->GetDecorIdByResourceId(resourceId), 0);
}

GameBuilding* TopEventManager::GetEventBuilding() const
{
    const int serverId = Buildings().GetBuildingServerId(GetEventBuildingId());
    return serverId >= 1 ? Home().GetHomeMap()->GetBuildingByServerId(serverId) : nullptr;
}

void TopEventManager::UpdateBuildingState()
{
    if (const int serverId = Buildings().GetBuildingServerId(GetEventBuildingId()); serverId >= 1)
        Home().GetHomeMap()->UpdateBuildingState(serverId);
}

void TopEventManager::UpdateEventBuildingLevel()
{
    const std::vector<BuildingInfo>& records = Buildings().GetBuildingsOfType(GetEventBuildingId());
    if (records.empty() || m_info.level <= 0 || records.front().GetLevel() == m_info.level)
        return;
    BuildingInfo record = records.front();
    record.SetLevel(m_info.level);
    Home().UpdateBuildingWithDiff(record);
}

bool TopEventManager::IsEventBuildingExpired() const
{
    return m_info.deathTime <= 0 || gc()->GetTimeLeft(m_info.deathTime) < 0;
}

int64_t TopEventManager::GetEventBuildingShiftedDeathTime() const
{
    const EventScheduleInfo* run = GetPromoInfo(true);
    const Lib::TopEvent::EventData* event = run ? GetEvent(run->eventId) : nullptr;
    const bool diesEarly = event && m_info.deathTime < run->end + event->lifeExtension() / 2;
    return m_info.deathTime + (diesEarly ? event->lifeExtension() : 0);
}

void TopEventManager::GetEventVillageObjects()
{
    m_protocol->AddRequestToBatch(c_villageObjects, "getEventVillageObjects", false);
}

void TopEventManager::OnGotEventVillageObjects(const JsonValue& answer)
{
    if (m_gatherings.AreKnown())
        m_villageObjectsCount = ReadInt<int>(GetValue(answer, "currentAmount"));
    Home().GotEventGifts(m_villageObjectsCount, false);
}

void TopEventManager::FarmEventVillageObjects()
{
    m_villageObjectsCount = 0;
    m_gatherings.Send("farmEventVillageObjects");
    m_protocol->AddStateRequest();
}

GAME_MANAGER(TopEventManager);
GAME_SYNC(TopEvent, [](wiring::Sync sync) {
    if (sync == wiring::Sync::Whole)
        TopEvent().ResetTopEventInfo();
    TopEvent().GetTopEvent(false);
});
