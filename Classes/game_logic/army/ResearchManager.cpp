#include "game_logic/army/ResearchManager.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "consumables/ConsumablesManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include "schemas/buildings_generated.h"

#include <algorithm>
#include <optional>

using JsonHelper::ReadInt;
using Lib::Buildings::Level;

namespace
{
constexpr const char* c_queueIdent = "researchQueue";
constexpr const char* c_startUnit = "startResearch";
constexpr const char* c_startSpell = "spell_upgrade_start";

template <class Unlocks>
std::set<int> UnlockedByAnyLevel(int buildingType, Unlocks unlocksOf)
{
    std::set<int> ids;
    for (const Level* level : Lib::Each(BuildingTable().GetBuildingLevels(buildingType)))
    {
        for (const Lib::Buildings::Unlock* unlock : Lib::Each((level->*unlocksOf)()))
            ids.insert(unlock->id());
    }
    return ids;
}
} // namespace

void ResearchInfo::FromJson(const JsonValue& value)
{
    ReadInt(value, "buildingId", buildingId);
    if (ReadInt(value, "unitId", id))
        type = ResearchType::Unit;
    else if (ReadInt(value, "spellId", id))
        type = ResearchType::Spell;
    ReadInt(value, "level", level);
    ReadInt(value, "endTime", endTime);
    ReadInt(value, "startTime", startTime);
}

ResearchManager::ResearchManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add(c_queueIdent, this, &ResearchManager::OnGotResearchQueue);
    for (const char* call : {c_startUnit, c_startSpell})
        m_subscriptions.Add(call, [this](const JsonValue&) { m_starting.clear(); });
}

void ResearchManager::RequestResearchQueue()
{
    m_protocol->AddRequestToBatch(c_queueIdent, "getResearchQueue", false);
    m_refresh.Unschedule();
}

void ResearchManager::OnGotResearchQueue(const JsonValue& answer)
{
    if (!m_orders.AreKnown())
        return RequestResearchQueue();
    m_queue.clear();
    m_starting.clear();
    JsonHelper::EnumerateArr(answer, "researchQueue", [this](uint64_t, const JsonValue& value) {
        ResearchInfo research;
        research.FromJson(value);
        m_queue[research.buildingId] = research;
    });
    m_updated.Call();
    EventBus::Instance()->m_accelerationChanged.Call();
    ScheduleRefresh();
}

/// A second after the next end, when the server is sure to have seen it too.
void ResearchManager::ScheduleRefresh()
{
    std::optional<int64_t> nextEnd;
    for (const auto& [buildingId, research] : m_queue)
    {
        if (gc()->GetTimeLeft(research.endTime) > 0 && (!nextEnd || research.endTime < *nextEnd))
            nextEnd = research.endTime;
    }
    if (!nextEnd)
        return;
    LoggerDoLog(ILogger::Debug, "ResearchManager", "Will request research queue in %d sec",
                int(gc()->GetTimeLeft(*nextEnd + 1)));
    const auto refresh = [this] {
        RequestResearchQueue();
        gc()->GetSelfInfo();
        m_protocol->AddStateRequest();
    };
    m_refresh.Schedule(refresh, *nextEnd + 1);
}

bool ResearchManager::StartResearch(ResearchType type, int buildingId, int id, int level, int consumableId)
{
    if (GetTimeLeft(buildingId) > 0 || !m_starting.insert(buildingId).second)
        return false; // the server would refuse a second one, whose item or cost were spent here
    const bool isSpell = type == ResearchType::Spell;
    const char* call = isSpell ? c_startSpell : c_startUnit;
    Args args{{"buildingId", buildingId}, {isSpell ? "spellId" : "unitId", id}, {"level", level}};
    if (consumableId > 0)
    {
        JsonHelperWrite::AddField(args, "useConsumable", JVal(consumableId));
        Consumables().OnConsumableUsed(consumableId, buildingId);
    }
    m_orders.Send(call, args);
    m_protocol->AddStateRequest();
    m_requestSent.Call();
    return true;
}

void ResearchManager::AccelerateResearch(int buildingId)
{
    m_orders.Send("accelerateResearch", Args{{"buildingId", buildingId}});
    m_protocol->AddStateRequest();
    ClientFinishResearch(buildingId);
}

void ResearchManager::ClientFinishResearch(int buildingId)
{
    if (const auto found = m_queue.find(buildingId); found != m_queue.end())
        found->second.endTime = gc()->GetTime(0);
}

const ResearchInfo* ResearchManager::GetResearchInfo(int buildingId) const
{
    return utils::Find(m_queue, buildingId);
}

int64_t ResearchManager::GetTimeLeft(int buildingId) const
{
    const ResearchInfo* research = GetResearchInfo(buildingId);
    return research ? gc()->GetTimeLeft(research->endTime) : 0;
}

int64_t ResearchManager::GetResearchCompleteTime(int buildingId) const
{
    return utils::FindOrDefault(m_queue, buildingId).endTime;
}

int ResearchManager::GetForgeTypeByUnitId(int)
{
    return BuildingTypes::c_forge;
}

GameBuilding* ResearchManager::GetForgeByUnitId(int unitId)
{
    const auto& map = Home().GetHomeMap();
    if (!map)
        return nullptr;
    for (const BuildingInfo& record : Buildings().GetBuildingsOfType(GetForgeTypeByUnitId(unitId)))
    {
        if (GameBuilding* forge = map->GetBuildingByServerId(record.GetId()))
            return forge;
    }
    return nullptr;
}

int ResearchManager::GetBarracksTypeByUnitId(int unitId)
{
    for (const int type : {BuildingTypes::c_barracks, BuildingTypes::c_secondBarracks})
    {
        if (GetLevelThatTrains(type, unitId))
            return type;
    }
    return 0;
}

int ResearchManager::GetLevelThatTrains(int buildingType, int unitId)
{
    for (const Level* level : Lib::Each(BuildingTable().GetBuildingLevels(buildingType)))
    {
        const auto& units = Lib::Each(level->trainableUnits());
        if (std::find(units.begin(), units.end(), unitId) != units.end())
            return level->level();
    }
    return 0;
}

std::set<int> ResearchManager::GetUnitsForBuildingType(int buildingType)
{
    return UnlockedByAnyLevel(buildingType, &Level::unitUnlocks);
}

std::set<int> ResearchManager::GetSpellsForBuildingType(int buildingType)
{
    return UnlockedByAnyLevel(buildingType, &Level::spellUnlocks);
}

GAME_MANAGER(ResearchManager);
GAME_SYNC(ResearchQueue, [] { Sl::Get<ResearchManager>()->RequestResearchQueue(); });
GAME_STATE_PART("researchQueue",
                [](const JsonValue& answer) { Sl::Get<ResearchManager>()->OnGotResearchQueue(answer); });
