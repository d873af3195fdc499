/*
 * Reloads what a video has sped up, compares the new time with the one before the video, and tells
 * the player and the statistics what was gained. Start picks the reload by the kind of request;
 * the matching handler then runs on the manager's update signal. There is one request and one
 * connection, so a new wait replaces the former. The reports cut the connection, which lets each
 * wait give at most one result.
 */
#include "ads/AdRewardWait.h"

#include "ads/AdNotificationDialog.h"
#include "common/utils/Logger.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/treasures/ChestManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/map/Map.h"
#include "utils/EventBus.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

namespace
{
using Person = AdNotificationDialog::Person;

void LogReload(const char* what)
{
    LoggerDoLog(ILogger::Debug, "AdsController", "Now updating %s", what);
}

std::string NameOf(const GameBuilding& building)
{
    return tr("T_BUILDING_" + std::to_string(building.GetTypeId()));
}

std::string NameWithLevel(const GameBuilding& building)
{
    return tr("T_FYBER_BUILDING_WITH_LEVEL", NameOf(building), building.GetBuildingInfo().GetLevel());
}

std::string Gained(const char* key, int64_t seconds)
{
    return tr(key, utils::timeFormat::formatTime(seconds));
}

// The arguments choose the popup's constructor: a string gives a picture, a type and a level give
// a building.
void Notify(auto&&... notice)
{
    Dialogs().PushPopup(std::make_shared<AdNotificationPopup>(notice...));
}
} // namespace

void AdRewardWait::Start(const DeferredRequest& request, int64_t skipTime)
{
    using enum DeferredRequest::Kind;
    // A chest is only reloaded, without a notice. It returns before the disconnect, so a wait
    // already under way goes on.
    if (request.kind == Chest)
    {
        LogReload("starmoney");
        Sl::Get<ChestManager>()->RequestChests();
        return gc()->GetSelfInfo();
    }

    // The old handler reads m_request, so it must be gone before the request changes, or it would
    // measure against the wrong time.
    m_connection.Disconnect();
    m_request = request;
    m_skipTime = skipTime;
    // A hero's request carries a unit id, not a building's server id, so the building check below
    // doesn't apply to it.
    if (request.kind == Hero)
        return WaitForHeroUpdate();

    if (request.kind == Building)
        WaitForBuildingUpdate();
    else if (request.kind == Army)
        WaitForArmyUpdate();
    else
        WaitForResearchUpdate();
    // Without the building on the home map the wait is given up: the data still reloads, but
    // nothing is reported.
    if (!FindBuilding())
        m_connection.Disconnect();
    Perks().RequestTasks();
}

void AdRewardWait::WaitForBuildingUpdate()
{
    LogReload("buildings");
    // Connected before the reload is asked for, so that its update can't be missed. Updates of
    // other buildings leave the wait running.
    m_connection = EventBus::Instance()->m_buildingUpdated.Connect([this](const GameBuilding* building) {
        if (building && building->GetServerId() == m_request.id)
            OnBuildingUpdated(*building);
    });
    Home().UpdateBuildings(false);
}

void AdRewardWait::WaitForArmyUpdate()
{
    LogReload("army");
    m_connection = Armies().GetResetConnection().Connect([this](int armyId) {
        if (armyId == m_request.armyId)
            OnArmyUpdated();
    });
    Armies().RequestCake();
}

void AdRewardWait::WaitForResearchUpdate()
{
    LogReload("research");
    m_connection = Sl::Get<ResearchManager>()->GetUpdateSignal().Connect([this] { OnResearchUpdated(); });
    Sl::Get<ResearchManager>()->RequestResearchQueue();
    gc()->GetSelfInfo();
}

void AdRewardWait::WaitForHeroUpdate()
{
    LogReload("heroes");
    m_connection = Heroes().GetUpdateSignal().Connect([this] { OnHeroesUpdated(); });
    Heroes().GetHeroesList();
}

void AdRewardWait::OnBuildingUpdated(const GameBuilding& building)
{
    const BuildingInfo& info = building.GetBuildingInfo();
    // Both values are completion times: an end moved from 5000 to 3200 is a gain of 1800 seconds.
    const int64_t skip = m_request.timeBefore - info.GetCompleteTime();
    if (!ReportSkip(skip))
        return;

    const int level = info.GetLevel();
    const bool goesOn = building.IsInConstruction();
    // Level 0 is a first construction and level 1 without construction has just been finished;
    // both are named without a level. Level 1 in construction is already an upgrade.
    const bool isNew = level == 0 || (level == 1 && !goesOn);
    const std::string text = (isNew ? NameOf(building) : NameWithLevel(building)) + "\n" +
                             (goesOn ? Gained("T_FYBER_BUILDING_ACCELERATED", skip) : tr("T_FYBER_BUILDING_COMPLETED"));
    // While work goes on, the picture shows the level to come: a building of level 3 in
    // construction appears as level 4.
    Notify(Person::Builder, text, building.GetTypeId(), goesOn ? level + 1 : level);
}

void AdRewardWait::OnArmyUpdated()
{
    const ArmyManager& armies = Armies();
    const GameBuilding* building = FindBuilding();
    const bool spells = building && building->GetTypeId() == BuildingTypes::c_spellHouse;
    // This is the time left in the queue, not a point in time, so timeBefore must be a duration
    // here as well.
    const int left = armies.GetActiveQueueTime(spells);
    // The army counts as finished when its queue is empty or another army has become active,
    // provided that time was left before the video.
    if (m_request.timeBefore > 0 && (left == 0 || armies.GetActiveArmyId() != m_request.armyId))
    {
        ReportFinished();
        NotifyAtWorkplace(tr("T_FYBER_ARMY_FINISHED"));
    }
    else if (ReportSkip(m_request.timeBefore - left))
        NotifyAtWorkplace(Gained(spells ? "T_FYBER_SPELLS_ACCELERATED" : "T_FYBER_ARMY_ACCELERATED", m_skipTime));
}

void AdRewardWait::OnResearchUpdated()
{
    const GameBuilding* building = FindBuilding();
    const std::string heading = building ? NameWithLevel(*building) + "\n" : "";
    const int64_t end = Sl::Get<ResearchManager>()->GetResearchCompleteTime(m_request.id);
    // An end of 0 means that no research is running any more; it counts as finished only if one
    // had an end time before.
    if (end == 0 && m_request.timeBefore > 0)
    {
        ReportFinished();
        NotifyAtWorkplace(heading + tr("T_FYBER_RESEARCH_DONE"));
    }
    else if (const int64_t skip = m_request.timeBefore - end; ReportSkip(skip))
        NotifyAtWorkplace(heading + Gained("T_FYBER_RESEARCH_ACCELERATED", skip));
}

void AdRewardWait::OnHeroesUpdated()
{
    std::string text = tr("T_UNIT_" + std::to_string(m_request.id)) + "\n";
    const int64_t end = Heroes().GetHeroInfo(m_request.id).availableTimestamp;
    // The hero's end is a timestamp, so it has to be compared with the current time to find out
    // whether he is ready.
    if (gc()->GetTimeLeft(end) <= 0)
    {
        ReportFinished();
        text += tr("T_FYBER_HERO_READY");
    }
    else if (const int64_t skip = m_request.timeBefore - end; ReportSkip(skip))
        text += Gained("T_FYBER_HERO_ACCELERATED", skip);
    Notify(Person::Elf, text, Units().GetPrototypeAssetIfNeeded(m_request.id) + "_128x128.png");
}

// Ends the wait and sends the number even if nothing was gained; the result tells the caller
// whether there is a gain to show.
bool AdRewardWait::ReportSkip(int64_t seconds)
{
    m_connection.Disconnect();
    m_request.SendStatEvent("ad.reward.received", {{"skip", std::to_string(seconds)}});
    return seconds > 0;
}

void AdRewardWait::ReportFinished()
{
    m_connection.Disconnect();
    m_request.SendStatEvent("ad.reward.received", {{"skip", "all"}});
}

const GameBuilding* AdRewardWait::FindBuilding() const
{
    // The home map may be absent, so callers must expect null.
    const auto map = gc()->GetHomeMap();
    return map ? map->GetBuildingByServerId(m_request.id) : nullptr;
}

void AdRewardWait::NotifyAtWorkplace(const std::string& text) const
{
    const GameBuilding* building = FindBuilding();
    // Zeros stand for a missing building: the text is still shown, and SetBuildingAsset leaves out
    // the picture.
    Notify(Person::Elf, text, building ? building->GetTypeId() : 0,
           building ? int(building->GetBuildingInfo().GetLevel()) : 0);
}
