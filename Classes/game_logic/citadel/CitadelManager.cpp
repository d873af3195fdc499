#include "game_logic/citadel/CitadelManager.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/CitadelLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/Map.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"

using JsonHelper::ReadInt;

namespace
{
constexpr const char* c_fairIdent = "CitadelManager::OnGotFairInfo";
constexpr const char* c_billingsIdent = "CitadelManager::OnGotBillings";

int64_t Now()
{
    return gc()->GetTime(0);
}
} // namespace

bool CitadelBillingInfo::CanShow() const
{
    const bool closed = Citadel().IsCitadelClosed();
    const bool tooFew = lots.size() < 2;
    const bool notNow = Now() < availableFrom || Now() > availableTo;
    LoggerDoLog(ILogger::Debug, "RuneSell", "collected: %d / closed: %d / no billings: %d / timestamps not now: %d",
                collected, closed, tooFew, notNow);
    return !collected && !closed && !tooFew && !notNow;
}

CitadelManager::CitadelManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    EventBus* bus = EventBus::Instance();
    m_connections.AddConnection(bus->m_homeSceneReady.Connect([this] {
        RequestBillings(false);
        m_updateSignal.Call();
    }));
    m_connections.AddConnection(bus->m_gameReady.Connect([this] { OnGameReady(); }));
    m_connections.AddConnection(bus->m_recovered.Connect([this] { Update(); }));
    m_connections.AddConnection(IPromoEvents::Get().GetNotifySignal().Connect([this](int, const std::string& type) {
        if (type != PromoTypes::Citadel)
            return;
        ReadEvent();
        RequestInfo();
        Update();
    }));
    m_subscriptions.Add(c_fairIdent, this, &CitadelManager::OnGotFairInfo);
    m_subscriptions.Add(c_billingsIdent, this, &CitadelManager::OnGotBillings);
}

void CitadelManager::RequestInfo()
{
    RequestBillings(true);
    RequestNextBattleInfo();
}

void CitadelManager::RequestNextBattleInfo()
{
    m_protocol->AddRequestToBatch(c_fairIdent, "fairNextBattleInfo", false);
}

void CitadelManager::RequestBillings(bool force)
{
    if (force || !m_billingInfo.loaded)
        m_protocol->AddRequestToBatch(c_billingsIdent, "citadel_billings", false);
}

void CitadelManager::OnGotFairInfo(const JsonValue& answer)
{
    m_battleStarted = false;
    ReadInt(answer, "cooldownStart", m_cooldownStart);
    ReadInt(answer, "freeBattlesAvailable", m_freeBattles);
    ReadInt(answer, "result", m_nextBattleId);
    CheckLastBattleTs();
}

void CitadelManager::OnGotBillings(const JsonValue& answer)
{
    JsonHelper::DoForVal(answer, "result", [&offer = m_billingInfo](const JsonValue& value) {
        offer.loaded = true;
        offer.collected = false;
        ReadInt(value, "availableBillingFrom", offer.availableFrom);
        ReadInt(value, "availableBillingTo", offer.availableTo);
        if (JsonHelper::HasArray(value, "billings"))
            offer.lots.clear();
        JsonHelper::EnumerateArr(value, "billings",
                                 [&](uint64_t, const JsonValue& lot) { offer.lots.emplace_back(lot); });
    });
    Update();
}

void CitadelManager::OnGameReady()
{
    m_billingInfo.loaded = false;
    ReadEvent();
}

void CitadelManager::ReadEvent()
{
    const EventScheduleInfo* event = GetCitadelPromoInfo();
    m_eventStart = event ? event->start : 0;
    m_eventEnd = event ? event->end : 0;
    CheckLastBattleTs();
}

/// Each event starts with one free battle.
void CitadelManager::CheckLastBattleTs()
{
    if (m_cooldownStart >= m_eventStart)
        return;
    m_cooldownStart = m_eventStart;
    m_freeBattles = 1;
}

// The event

bool CitadelManager::IsCitadelClosed() const
{
    return GetTimeLeft() < 1;
}

int CitadelManager::GetTimeLeft() const
{
    return m_eventStart > 0 && Now() >= m_eventStart ? int(m_eventEnd - Now()) : 0;
}

const EventScheduleInfo* CitadelManager::GetCitadelPromoInfo() const
{
    const EventScheduleInfo* event = IPromoEvents::Get().GetNearestEvent(PromoTypes::Citadel, true, true);
    return event ? event : IPromoEvents::Get().GetNearestEvent(PromoTypes::Citadel, false, false);
}

const CitadelEventTerms* CitadelManager::GetCitadelPromoData(int eventId) const
{
    return IPromoEvents::Get().GetCitadelTerms(eventId);
}

const CitadelEventTerms* CitadelManager::GetTerms() const
{
    const EventScheduleInfo* event = GetCitadelPromoInfo();
    return event ? GetCitadelPromoData(event->eventId) : nullptr;
}

int CitadelManager::GetNeedCastleLevel() const
{
    const CitadelEventTerms* terms = GetTerms();
    return terms ? terms->castleLevel : 0;
}

const EventScheduleInfo* CitadelManager::GetActiveTourneyPromo() const
{
    return IPromoEvents::Get().GetCurrentEvent(PromoTypes::Citadel);
}

const EventScheduleInfo* CitadelManager::GetTourneyPromo(int64_t tournamentId) const
{
    const std::vector<EventScheduleInfo>* events = IPromoEvents::Get().GetCurrentEvents(PromoTypes::Citadel);
    if (!events)
        return nullptr;
    const auto found = std::ranges::find(*events, tournamentId, &EventScheduleInfo::start);
    return found != events->end() ? &*found : nullptr;
}

void CitadelManager::Update()
{
    m_updateSignal.Call();
    UpdatePortalBuilding();
    if (m_eventStart < 1)
        return;

    m_refreshTimer.Unschedule();
    const std::set<int64_t> changes{m_eventStart, m_billingInfo.availableFrom, m_billingInfo.availableTo, m_eventEnd};
    const auto next = changes.upper_bound(Now());
    if (next == changes.end())
        return;
    const auto refresh = [this] {
        RequestBillings(true);
        Update();
    };
    m_refreshTimer.Schedule(refresh, *next);
}

void CitadelManager::UpdatePortalBuilding()
{
    const auto map = gc()->GetHomeMap();
    if (!map)
        return;
    const auto state = IsCitadelClosed() ? Lib::ObjectState::Normal : Lib::ObjectState::Working;
    for (const auto& [serverId, building] : map->GetBuildings())
    {
        if (GameBuildingHelpers::BuildingTypeHasClass(building->GetTypeId(), Lib::Buildings::Class::Portal))
            map->ModifyBuilding(building.get()).SetState(state, 0);
    }
}

// Battles

int CitadelManager::GetBattlesCount() const
{
    const int most = CitadelTable().GetMaxBattlesCount();
    if (m_freeBattles >= most || m_cooldownStart <= 0)
        return most;
    const int interval = CitadelTable().GetBattleInterval();
    const int64_t regained = interval != 0 ? (Now() - m_cooldownStart) / interval : 0;
    return int(std::min<int64_t>(std::max<int64_t>(m_freeBattles + regained, 0), most));
}

int64_t CitadelManager::GetNextBattleTime() const
{
    return m_freeBattles > 0 || GetBattlesCount() > 0 ? 0 : m_cooldownStart + CitadelTable().GetBattleInterval();
}

int CitadelManager::GetNextBattleCost() const
{
    const int64_t seconds = GetNextBattleTime() - Now();
    return seconds > 0 ? CitadelTable().GetCitadelBattleCost(int(seconds)) : 0;
}

const Lib::CitadelMission& CitadelManager::GetNextBattleMission() const
{
    return utils::FindOrDefault(CitadelTable().GetCitadelMissions(), m_nextBattleId);
}

bool CitadelManager::StartNextBattle(bool buy)
{
    auto* scenes = Sl::Get<ChangeSceneManager>();
    if (m_nextBattleId == 0 || !scenes->CheckNotWaitingForData() || (buy && !PayForBattle()))
        return false;
    scenes->StartBastion(m_nextBattleId, buy);
    m_protocol->AddStateRequest(); // after a refusal it brings back what was paid
    m_battleStarted = true;
    m_refusalConnection = gc()->GetCantStartBattle().Connect([this] {
        if (std::exchange(m_battleStarted, false))
            RequestNextBattleInfo();
    });
    return true;
}

bool CitadelManager::PayForBattle()
{
    const ResourceMap cost{{c_resourceStarMoney, GetNextBattleCost()}};
    const auto resume = WantedContentConsumer::CreatePermanentCallback([] { Citadel().StartNextBattle(true); });
    if (!Shop().CheckResources(cost, resume, WantedContentPacker::Create(WantedActionType::EnterCitadel)))
        return false;
    Resources().RemoveResources(cost);
    return true;
}

void CitadelManager::OnCitadelBattleEnded()
{
    if (!std::exchange(m_battleStarted, false))
        return;
    m_freeBattles = GetBattlesCount() - 1;
    m_cooldownStart = Now();
}

GAME_MANAGER(CitadelManager);
GAME_SYNC(Citadel, [](wiring::Sync sync) {
    auto* citadel = Sl::Get<CitadelManager>();
    if (sync == wiring::Sync::Whole)
        citadel->RequestInfo();
    else
        citadel->RequestNextBattleInfo();
});
