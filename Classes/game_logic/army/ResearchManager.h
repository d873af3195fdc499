#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "network/Orders.h"
#include "network/Subscriptions.h"

#include <map>
#include <set>

class GameBuilding;
class GameProtocol;

enum class ResearchType : int32_t
{
    Unit,
    Spell
};

/// The step of one unit type or spell to its next level.
struct ResearchInfo
{
    ResearchType type = ResearchType::Unit;
    int32_t buildingId = 0; // the server's id
    int32_t id = 0;         // of the unit type or spell
    int32_t level = 0;      // to be reached
    int64_t endTime = 0;    // server time
    int64_t startTime = 0;

    void FromJson(const JsonValue& value);
};

/// The researches that run in the player's buildings, one in each, kept in step with the server. It checks no price:
/// that is the shop controller's work.
class ResearchManager
{
public:
    explicit ResearchManager(GameProtocol* protocol);

    void RequestResearchQueue();
    /// Takes the queue of any answer that holds one.
    void OnGotResearchQueue(const JsonValue& answer);

    /// The level is the one to be reached. A consumable above 0 pays for it. False, and nothing is spent, while the
    /// building is busy.
    bool StartResearch(ResearchType type, int buildingId, int id, int level, int consumableId);
    void StartUnitResearch(int buildingId, int unitId, int level, int consumableId)
    {
        StartResearch(ResearchType::Unit, buildingId, unitId, level, consumableId);
    }
    void StartSpellResearch(int buildingId, int spellId, int level, int consumableId)
    {
        StartResearch(ResearchType::Spell, buildingId, spellId, level, consumableId);
    }
    void AccelerateResearch(int buildingId);
    /// Makes a research count as finished, without telling the server.
    void ClientFinishResearch(int buildingId);

    /// By building.
    const std::map<int, ResearchInfo>& GetAllResearch() const { return m_queue; }
    /// Null when nothing runs in the building. GetTimeLeft and GetResearchCompleteTime give 0 then.
    const ResearchInfo* GetResearchInfo(int buildingId) const;
    int64_t GetTimeLeft(int buildingId) const;
    int64_t GetResearchCompleteTime(int buildingId) const;

    // Which buildings research and train what

    static int GetForgeTypeByUnitId(int unitId);
    /// The first on the home map, or null.
    static GameBuilding* GetForgeByUnitId(int unitId);
    /// 0 when no barracks train it.
    static int GetBarracksTypeByUnitId(int unitId);
    /// The first level of a building type that trains the unit, or 0.
    static int GetLevelThatTrains(int buildingType, int unitId);
    /// What any level of the type researches.
    static std::set<int> GetUnitsForBuildingType(int buildingType);
    static std::set<int> GetSpellsForBuildingType(int buildingType);

    /// A new queue has arrived.
    Connectable<>& GetUpdateSignal() { return m_updated; }
    /// The start of a research is on its way.
    Connectable<>& GetResearchRequestSentConnection() { return m_requestSent; }

private:
    void ScheduleRefresh();

    GameProtocol* m_protocol;
    Orders m_orders{m_protocol};
    std::map<int, ResearchInfo> m_queue;
    std::set<int> m_starting; // buildings whose research waits for the server's word
    SafeSignal<> m_updated;
    Signal<> m_requestSent;
    ScheduleContainer m_refresh;
    Subscriptions m_subscriptions;
};
