/*
 * Runs one battle for the player: each frame it moves the battle on, sends what is new in the
 * command log and watches the time left for the server's answer. When the battle reports its end,
 * open requests are dropped, and if the send policy allows it the whole log is sent and the
 * outcome is booked at once, without waiting for the answer. The answer or a timeout then ends the
 * wait. Beside this it gathers the cells that are closed to units, from the battle's data and from
 * buildings as they are added.
 */
#include "battle_logic/BattleManager.h"

#include "Crusade/CrusadeManager.h"
#include "battle_logic/UntoldResults.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "engine/base/Scheduler.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/daily_quest/DailyQuestManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_logic/village/map/Map.h"
#include "haxe/BattleData.h"
#include "haxe/BattleResult.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "network/GameProtocol.h"
#include "platform/FBEvents.h"
#include "schemas/buildings_generated.h"
#include "utils/JsonArgs.h"
#include "utils/StatManager.h"
#include "utils/SystemEvents.h"

using Battle::BattleType;
using GameCore::Map;

namespace
{
constexpr float c_longestStep = 2;     // seconds; longer ones were spent in the background, which is caught up apart
constexpr float c_disconnectDelay = 2; // seconds in which the event about it can leave
const std::string c_addCommands = "battle_addCommands";

int s_managerCount = 0;
int s_createdCount = 0;
// Shared by all managers and never set back, so no two parts get the same number.
int64_t s_commandIndex = 0;

void CountManagers(int change)
{
    s_managerCount += change;
    LoggerDoLog(ILogger::Info, "BattleManager", "BattleManagerCount = %d", s_managerCount);
}

bool KeepsUnitsOff(const GameObject& object)
{
    using enum GameBuildingHelpers::Class;
    const bool isBuilding = object.GetType() == GameObject::Type::Building;
    // Stays null for units, which therefore never close a cell.
    const Lib::Buildings::Type* type = isBuilding ? GameBuildingHelpers::GetBuildingType(object.GetTypeId()) : nullptr;
    // A building that can't be edited counts only if it stands inside the field.
    return type && (type->editable() || Isometry::inField(object.GetIsoPos().x, object.GetIsoPos().y)) &&
           !GameBuildingHelpers::BuildingTypeHasOneOfClasses(type, {Background, Region, Trap});
}
} // namespace

BattleManager::BattleManager(const std::shared_ptr<IBattleWrapper>& battle, GameProtocol* protocol)
    : m_battle(battle),
      m_protocol(protocol),
      m_identSuffix("_" + std::to_string(++s_createdCount)),
      m_battleStarmoney(gc()->GetGameInfo().GetStarMoney()),
      m_subscriptions(protocol)
{
    CountManagers(1);
    QX_ASSERT(s_managerCount <= 2, "Too many BattleManagers");
    // Without a battle nothing is connected or scheduled, and the destructor has to cope with
    // that.
    if (!QX_ASSERT(m_battle != nullptr, "No battle in BattleManager"))
        return;

    const auto listen = [this](auto& signal, auto slot) { m_connections.AddConnection(signal.Connect(slot)); };
    Battle::IEvents& events = m_battle->GetEvents();
    listen(events.OnObjectAdded(), [this](const GameObject& object) { Occupy(object); });
    listen(events.OnBattleInfoReady(), [this] {
        // These cells come from the battle's data and not from a building, so they go into
        // m_closedToUnits but not into m_atBuildings.
        const std::set<int32_t>& blocked = m_battle->GetData().blockingCells;
        m_closedToUnits.insert(blocked.begin(), blocked.end());
    });
    listen(events.OnBattleCompleted(), [this] { OnBattleCompleted(); });
    listen(events.OnBattleStarted(), [this] { m_protocol->SupressErrors(true); });
    listen(events.OnArmySelected(), [this](int army) { m_selectedArmy = army; });
    // Makes up in one go for the time that Update drops as too long a step. A negative time counts
    // as 0.
    listen(Sl::Get<SystemEvents>()->OnAppGoesToForeground(), [this](long milliseconds) {
        if (!IsBeingLeft())
            m_battle->BatchUpdate(float(std::max(milliseconds, 0L)) / 1000);
    });
    // Adds to the flag instead of setting it, as another listener may have asked to wait.
    listen(Sl::Get<SystemEvents>()->OnAppEnds(), [this](bool& waits) { waits |= EndWithProgram(); });
    listen(UntoldResults::GetHeardSignal(), [this](const std::string& battleId) {
        // The signal names a battle, which need not be this one.
        if (battleId == m_battle->GetInfo().battleId)
            OnBattleHandledOnServer();
    });
    listen(m_protocol->GetAnswersLostSignal(), [this] { UntoldResults::StopWaiting(m_battle->GetInfo().battleId); });
    // The suffix keeps the answers of two managers apart, as in battle_addCommands_2.
    m_subscriptions.Add(c_addCommands + m_identSuffix, this, &BattleManager::OnAddCommands);

    // Every frame: this is what moves the units.
    engine::Scheduler::instance().schedule([this](float dt) { Update(dt); }, this, 0, engine::Scheduler::Forever, 0,
                                           false, "BattleManager:Update");
}

BattleManager::~BattleManager()
{
    // The scheduled callback holds this and must not outlive it.
    engine::Scheduler::instance().unscheduleAll(this);
    if (m_battle)
        UntoldResults::StopWaiting(m_battle->GetInfo().battleId);
    if (gc()) // a scene may outlive the game
        m_protocol->SupressErrors(false);
    CountManagers(-1);
}

/// While the player searches for another opponent, the battle against this one must not begin without him.
bool BattleManager::IsBeingLeft() const
{
    return !m_battle->IsStarted() && Scenes().IsWaitingForData();
}

void BattleManager::Update(float dt)
{
    if (dt > c_longestStep || IsBeingLeft())
        return;
    m_battle->Update(dt);

    // The timer runs only while the battle is active: otherwise the condition ends before the
    // subtraction.
    if (m_battle->IsActive() && (m_sendTimer -= dt) <= 0)
    {
        SendCommands();
        m_sendTimer = float(BattleSettingsTable().GetSendCommandsIntervalSec());
    }
    if (m_finishTimeout && (*m_finishTimeout -= dt) <= 0)
        GiveUpWaiting();
}

// Spells

void BattleManager::BuyMagic(int spellId, int64_t price)
{
    // Counts against the balance taken when the manager was made: of 100, one spell at 60 leaves
    // 40, and a second is refused.
    if (m_battleStarmoney < price)
        return;
    m_battleStarmoney -= price;
    m_battle->BuySpell(spellId);
}

void BattleManager::SpellBought(int spellId)
{
    gc()->GetStatManager()->Event(
        "battleShop.buySpell",
        {{"spellId", std::to_string(spellId)}, {"castleLevel", std::to_string(Buildings().GetCastleLevel())}});
}

// The log in parts. None is sent twice: the result brings the whole log.

void BattleManager::SendCommands()
{
    // Under the other policies no part is taken out of the log.
    const auto part = m_sendPolicy == DataSendPolicy::SendAll ? m_battle->GetNextCommandLogPart() : nullptr;
    if (!part || part->empty())
        return;
    const int64_t index = ++s_commandIndex;
    // The answer brings the index back, and by it OnAddCommands finds the request to forget.
    const Args args{{"battleId", m_battle->GetInfo().battleId}, {"commands", *part}, {"__index", index}};
    m_pendingCommands[index] =
        m_protocol->ExecuteSingleRpcCall(c_addCommands + m_identSuffix, c_addCommands, args, true);
}

void BattleManager::OnAddCommands(const JsonValue& answer)
{
    bool success = false;
    int64_t index = 0;
    // A part that was refused stays listed until the end of the battle cancels it.
    if (JsonHelper::ReadBool(answer, "success", success) && success && JsonHelper::ReadInt(answer, "__index", index))
        m_pendingCommands.erase(index);
}

// The end

void BattleManager::OnBattleCompleted()
{
    if (std::exchange(m_completed, true))
        return;
    // The list is emptied before the loop, so nothing that a cancellation sets off can change it
    // while it is walked through.
    for (const auto& [index, request] : std::exchange(m_pendingCommands, {}))
        m_protocol->CancelRequest(request);
    m_protocol->SupressErrors(false);

    // With SendFinishIfWon a lost battle is neither sent nor booked.
    if (m_sendPolicy == DataSendPolicy::SendAll ||
        (m_sendPolicy == DataSendPolicy::SendFinishIfWon && m_battle->GetResult().victory))
        SendResult();
}

void BattleManager::SendResult()
{
    const std::shared_ptr<std::string> log = m_battle->GetCommandLog();
    if (log)
    {
        UntoldResults::Tell(*m_protocol, "battle_finish" + m_identSuffix, m_battle->GetInfo().battleId, *log);
        m_protocol->AddStateRequest();
        SettleResult();
    }
    // Without a log nothing can be booked. To the player that is an answer which never comes.
    m_sentToServer = true;
    // Only SendAll waits for the answer. A timeout of 0 runs out at the next check in Update.
    if (m_sendPolicy == DataSendPolicy::SendAll)
        m_finishTimeout = log ? float(BattleSettingsTable().GetFinishBattleTimeoutSec()) : 0;
}

void BattleManager::SettleResult()
{
    const BattleAttackResult& result = m_battle->GetResult();
    const BattleType type = m_battle->GetData().type;

    if (type == BattleType::Bastion)
    {
        if (!result.cancelled) // else it is given back
            Citadel().OnCitadelBattleEnded();
    }
    else if (type != BattleType::Crusade)
    {
        ArmyManager::Amounts units;
        // The number spawned is what the army pays, whether or not the units survived.
        for (const auto& [unitId, used] : result.usedArmyUnits)
            units[unitId] = used.amountSpawned;
        for (const auto& [resourceId, amount] : result.attackerResources)
            Resources().AddResource(resourceId, amount); // it may pay for those who take the places of the fallen
        Armies().Spend(m_selectedArmy, units, result.usedArmySpells);
    }

    if (type == BattleType::Crusade)
    {
        const auto resources = [](const Battle::Amounts& list) { return ResourceMap(list.begin(), list.end()); };
        const BattleInfo& info = m_battle->GetInfo();
        // A crusade keeps its own account: what was spent and won goes there instead of to
        // Resources.
        Voyage().PrepareCommit(info.battleId, info.targetId, result.stars, resources(result.attackerSpentResources),
                               resources(result.attackerResources), true);
    }
    else if (m_sendPolicy != DataSendPolicy::SendFinishIfWon || type != BattleType::Mission)
    {
        // Crusades skip this, and so do missions that are sent only when won.
        Spells().GetAvailableSpells();
        Armies().Reset();
    }

    if (type == BattleType::Pvp)
        IFBEvents::Instance()->SendEvent(result.victory ? "pvpWin" : "pvpLost", {});
    DailyQuest().OnBattleEnded(type, result.stars);
}

void BattleManager::OnBattleHandledOnServer()
{
    m_handledOnServer = true;
    // Stops the clock, or GiveUpWaiting would break the connection although the answer is here.
    m_finishTimeout.reset();
    m_protocol->SupressErrors(false);
    m_handledOnServerSignal.Call();
}

void BattleManager::GiveUpWaiting()
{
    // Cleared first, so that Update doesn't call this again in the next frame.
    m_finishTimeout.reset();
    gc()->GetStatManager()->Event("battleResultTimeout",
                                  {{"wait", std::to_string(BattleSettingsTable().GetFinishBattleTimeoutSec())}});
    const auto disconnect = [this](float) {
        m_protocol->SupressErrors(false);
        m_protocol->BreakProtocol();
    };
    ScheduleOnce(disconnect, this, c_disconnectDelay, "BattleManager:ScheduleDisconnect");
}

/// The player has closed the game: that ends the battle as its stop button does.
bool BattleManager::EndWithProgram()
{
    if (m_sendPolicy != DataSendPolicy::SendAll)
        return false;
    // The end comes through the usual signal, so OnBattleCompleted sends and books the result.
    if (!m_battle->IsFinished())
        m_battle->Finish();
    // True asks the program to stay until the battle is complete and a sent result has been
    // answered.
    return !m_completed || (m_sentToServer && !m_handledOnServer);
}

// The closed cells

void BattleManager::ForEachOccupiedBuilding(const std::function<void(const GameBuilding*)>& function) const
{
    // The function gets a pointer that is never null.
    ForEachBuilding(m_battle->GetObjectIterator(), [&](const GameBuilding& building) { function(&building); });
}

void BattleManager::Occupy(const GameObject& object)
{
    if (!KeepsUnitsOff(object))
        return;
    const int x = int(object.GetIsoPos().x);
    const int y = int(object.GetIsoPos().y);
    // The cells right around the building are closed as well. At x 5 with a width of 3 the columns
    // run from 4 to 8, and at the map's edge this ring is cut off.
    const int endColumn = std::min(x + int(object.GetIsoSize().width) + 1, Map::c_mapWidth);
    const int endRow = std::min(y + int(object.GetIsoSize().height) + 1, Map::c_mapHeight);
    // Cells are numbered row by row, and one that two neighbours share is stored only once.
    for (int row = std::max(y - 1, 0); row < endRow; ++row)
        for (int column = std::max(x - 1, 0); column < endColumn; ++column)
            for (std::set<int>* cells : {&m_atBuildings, &m_closedToUnits})
                cells->insert(column + row * Map::c_mapWidth);
}
