/*
 * Drives a battle from its configuration to its result. Requests go out to the simulation, and its
 * answers come back through the Got methods, possibly while the request is still running, so the
 * status is set before most requests. The battle becomes ready when it has both its data and a
 * watcher, in either order. A countdown or the first command then starts it, Update feeds it ticks
 * of fixed length, and after the end it completes once the result and the command log are there. A
 * battle that fails or never starts takes a shorter way through CancelBattle.
 */
#include "haxe/BattleWrapper.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/gamelib/battle/ReplaySettingsLib.h"
#include "haxe/BattleResult.h"
#include "haxe/hxinternal/BattleCallbacks.h"
#include "haxe/hxinternal/EventsController.h"

#include <utility>

// A listener may let go of the battle in any event, so whatever fires one holds a reference of its own: "self".

namespace hx
{
using enum IBattleWrapper::BattleStatus;

namespace
{
constexpr float c_tick = 0.05f;

const Battle::BattleData& GetCancelledData()
{
    static const Battle::BattleData data;
    return data;
}

BattleAttackResult MakeCancelledResult(bool failed)
{
    BattleAttackResult result;
    result.cancelled = true;
    result.failed = failed;
    return result;
}

const BattleAttackResult& GetCancelledResult(bool failed)
{
    static const BattleAttackResult results[] = {MakeCancelledResult(false), MakeCancelledResult(true)};
    return results[failed];
}
} // namespace

std::shared_ptr<BattleWrapper> BattleWrapper::Create(ISimulation& simulation, uint64_t battleId, BattleInfo&& info,
                                                     bool autoPlay)
{
    // The constructor is private, so make_shared can't reach it. Configuring waits until the
    // shared pointer exists, because shared_from_this fails inside a constructor.
    const std::shared_ptr<BattleWrapper> battle(new BattleWrapper(simulation, battleId, std::move(info), autoPlay));
    simulation.AttachBattleListener(battle); // first: only the attached battle is heard
    battle->Configure();
    return battle;
}

BattleWrapper::BattleWrapper(ISimulation& simulation, uint64_t battleId, BattleInfo&& info, bool autoPlay)
    : m_simulation(simulation),
      m_battleId(battleId),
      m_autoPlay(autoPlay),
      m_info(std::move(info))
{
    QX_ASSERT(!m_autoPlay || (m_info.commands != nullptr && !m_info.commands->empty()), "No battle commands");
}

Battle::IEvents& BattleWrapper::GetEvents()
{
    return m_playback.GetPlaybackEvents();
}

const Battle::BattleData& BattleWrapper::GetData()
{
    return m_cancelled || !QX_ASSERT(m_data, "Battle data not ready!") ? GetCancelledData() : *m_data;
}

int BattleWrapper::GetTimeLeft()
{
    // Before the fight this is the countdown, cut to whole seconds: 4.9 shows as 4. A replay shows
    // the battle's time from the beginning. The comparison relies on the order of the statuses.
    return m_status <= STARTING && !m_autoPlay ? int(m_startDelay) : m_timeLeft;
}

void BattleWrapper::Configure()
{
    // Create and Attach both call this, but the configuration is sent only once. Without one the
    // battle stays in CREATED.
    if (m_status != CREATED || !QX_ASSERT(m_info.config && !m_info.config->empty(), "no battle config"))
        return;
    // Set before the request, because GotBattleData turns away data that arrives in the status
    // CREATED.
    SetStatus(CONFIGURING);
    m_simulation.StartBattleWithConfig(m_battleId, *m_info.config);
}

void BattleWrapper::Attach()
{
    Configure();
    if (m_status != CONFIGURING)
        return;
    SetStatus(ATTACHED);
    CheckConfigure();
}

void BattleWrapper::GotBattleData(const std::shared_ptr<Battle::BattleData>& data,
                                  const std::shared_ptr<BattleCallbacksData>& batch)
{
    // Data is taken only until the battle is ready, so a late answer can't replace what is in use.
    if (m_status != CONFIGURING && m_status != ATTACHED)
        return;
    m_data = data;
    m_startDelay = m_autoPlay ? Lib::Loc::Get<Lib::ReplaySettingsLib>()->GetDelayBeforeReplay()
                              : float(BattleSettingsTable().GetBattleIdleTime());
    m_pendingCallbacks = batch;
    CheckConfigure();
}

void BattleWrapper::CheckConfigure()
{
    if (m_status != ATTACHED || !m_data)
        return;
    const auto self = shared_from_this();
    // The batch is taken out of its field before delivery, so a listener that calls back in can't
    // have it delivered twice.
    if (const auto batch = std::exchange(m_pendingCallbacks, nullptr))
        Deliver(*batch);
    if (m_status != ATTACHED)
        return; // the batch has ended it
    SetStatus(READY);
    m_playback.OnBattleInfoReady();
}

void BattleWrapper::GotCallbacks(const std::shared_ptr<BattleCallbacksData>& batch)
{
    if (!batch || !Listens())
        return;
    const auto self = shared_from_this();
    Deliver(*batch);
    // After a batch update the units follow the answers: each batch moves them by one tick until
    // the count is used up.
    if (m_ticksToCatchUp > 0 && IsActive())
    {
        --m_ticksToCatchUp;
        m_playback.MoveObjects(c_tick);
    }
}

void BattleWrapper::Deliver(const BattleCallbacksData& batch)
{
    const auto self = shared_from_this();
    m_timeLeft = batch.battleTime;
    // Each record is offered to this battle first, then to the playback and at last to the
    // listeners. The first that handles it ends the search.
    for (const auto& record : batch.records)
        if (!record->HandleData(*this) && !record->HandleData(m_playback))
            record->HandleData(m_playback.GetPlaybackEvents());
}

void BattleWrapper::Update(float dt)
{
    const auto self = shared_from_this();
    switch (m_status)
    {
    case READY:
        return CountDown(dt);
    case STARTING:
        // The first update after the start only changes the status; ticks begin with the one after
        // it.
        return SetStatus(RUNNING);
    case RUNNING:
        return Run(dt);
    case FINISHING:
        m_playback.MoveObjects(dt);
        return SetFinished();
    default:
        return;
    }
}

void BattleWrapper::BatchUpdate(float dt)
{
    const auto self = shared_from_this();
    if (m_status == READY)
    {
        // Kept aside because Start sets the field to 0. With 3 seconds of delay, an update of 10
        // leaves 7 for ticks; one shorter than the delay leaves nothing and only counts down.
        const float delay = m_startDelay;
        CountDown(dt);
        dt -= delay;
    }
    // Ticks beyond the battle's end would change nothing. The time left is known in whole seconds only.
    // Nobody moves until the answers say where to.
    dt = std::min(dt, float(m_timeLeft + 1) + c_tick);
    if (dt <= 0 || !IsActive())
        return;
    // Counted before SendTicks, which changes the accumulator and may already bring answers. With
    // 0.03 left over and 0.13 new seconds it is 3 ticks.
    m_ticksToCatchUp += int((m_tickAccumulator + dt) / c_tick);
    SendTicks(dt);
}

void BattleWrapper::CountDown(float dt)
{
    m_startDelay -= dt;
    if (m_startDelay < 0)
        Start();
}

void BattleWrapper::Start()
{
    // Commands call this each time, so only the first one in READY starts the battle, cutting the
    // countdown short.
    if (m_status != READY)
        return;
    m_startDelay = 0;
    SetStatus(STARTING);
    if (!m_autoPlay)
        m_simulation.StartBattle(m_battleId, m_info.isTutorial);
    else if (m_info.commands)
        m_simulation.AutoPlay(m_battleId, *m_info.commands);
    m_playback.GetPlaybackEvents().Fire().battleStarted.Call();
}

void BattleWrapper::Run(float dt)
{
    m_playback.MoveObjects(dt);
    SendTicks(dt);
}

void BattleWrapper::SendTicks(float dt)
{
    // The remainder stays for the next call: 0.12 seconds send two ticks and leave 0.02, so the
    // simulation's pace doesn't depend on the frame rate.
    for (m_tickAccumulator += dt; m_tickAccumulator >= c_tick; m_tickAccumulator -= c_tick)
        m_simulation.TickHaxe(m_battleId);
}

void BattleWrapper::StartWith(const Command& command)
{
    // Start tells the listeners before the command is sent, so the battle must outlive that call.
    const auto self = shared_from_this();
    Start();
    m_simulation.SendCommand(m_battleId, command);
}

void BattleWrapper::DeployMagic(int typeId, int x, int y, int army)
{
    StartWith({CommandType::DeployMagic, typeId, x, y, army});
}

void BattleWrapper::BuySpell(int typeId)
{
    StartWith({CommandType::BuySpell, typeId});
}

void BattleWrapper::Spawn(int typeId, int x, int y, int army)
{
    StartWith({CommandType::Spawn, typeId, x, y, army});
}

void BattleWrapper::DeployClanHelp(int x, int y)
{
    StartWith({.type = CommandType::DeployClanHelp, .x = x, .y = y});
}

void BattleWrapper::SelectArmy(int army)
{
    // Choosing an army doesn't start the battle, unlike the commands above.
    m_simulation.SendCommand(m_battleId, {.type = CommandType::SelectArmy, .army = army});
}

void BattleWrapper::Finish()
{
    if (!IsActive())
        return SetFinished();
    SetStatus(FINISHING);
    m_simulation.SendCommand(m_battleId, {CommandType::Finish});
    // Ticked by hand, because Update sends no more ticks in this status. The next Update closes
    // the battle, unless the simulation reports the end sooner.
    m_simulation.TickHaxe(m_battleId);
}

bool BattleWrapper::OnCbBattleFinished()
{
    SetFinished();
    return true;
}

void BattleWrapper::SetFinished()
{
    // A battle that never started has no result to ask for.
    if (!IsStarted())
        return CancelBattle();
    if (m_status >= FINISHED)
        return;
    const auto self = shared_from_this();
    if (!m_autoPlay)
    {
        // Both answers may arrive within these calls. CheckCompleted ignores them until the status
        // is FINISHED, which is why it is called again below.
        m_simulation.GetResult(m_battleId);
        m_simulation.GetCommandLog(m_battleId);
    }
    SetStatus(FINISHED);
    CheckCompleted();
    // If both answers are there already, listeners hear of the completion before the finish, the
    // same order as in CancelBattle.
    m_playback.OnBattleFinished();
}

void BattleWrapper::CheckCompleted()
{
    // A replay waits for neither the log nor a result, as it asks for none.
    if (m_status != FINISHED || !(m_autoPlay || (m_commandLog && m_result)))
        return;
    const auto self = shared_from_this();
    SetStatus(COMPLETED);
    m_simulation.RemoveBattle(m_battleId);
    m_playback.OnBattleCompleted();
}

void BattleWrapper::GotBattleError()
{
    m_failed = true;
    CancelBattle();
}

void BattleWrapper::CancelBattle()
{
    const auto self = shared_from_this();
    SetStatus(COMPLETED);
    m_simulation.RemoveBattle(m_battleId);
    m_cancelled = true;
    m_commandLog = std::make_shared<std::string>();
    m_playback.OnBattleCompleted();
    m_playback.OnBattleFinished();
}

const BattleAttackResult& BattleWrapper::GetResult()
{
    const auto self = shared_from_this();
    // Asking for the result ends a battle that is still running, and cancels one that hasn't
    // started. GetCommandLog does the same.
    SetFinished();
    return m_cancelled || !QX_ASSERT(m_result, "battle result not ready") ? GetCancelledResult(m_failed) : *m_result;
}

std::shared_ptr<std::string> BattleWrapper::GetCommandLog()
{
    const auto self = shared_from_this();
    SetFinished();
    return m_commandLog;
}

std::shared_ptr<std::string> BattleWrapper::GetNextCommandLogPart()
{
    if (IsActive())
        m_simulation.GetNextCommandLogPart(m_battleId);
    // Returns what has gathered since the last call, or null if nothing has. A part that arrives
    // after this call waits for the next one.
    return std::exchange(m_commandLogPart, nullptr);
}

void BattleWrapper::GotBattleResult(const std::shared_ptr<BattleAttackResult>& result)
{
    if (!Listens())
        return;
    // Kept even when it comes before the battle has finished; completion then waits for the status
    // and the log.
    m_result = result;
    CheckCompleted();
}

void BattleWrapper::GotCommands(const std::string& log)
{
    if (!Listens())
        return;
    m_commandLog = std::make_shared<std::string>(log);
    CheckCompleted();
}

void BattleWrapper::GotCommandsPart(const std::string& part)
{
    if (!Listens())
        return;
    // Parts are joined in the order of arrival until GetNextCommandLogPart takes them.
    if (!m_commandLogPart)
        m_commandLogPart = std::make_shared<std::string>();
    *m_commandLogPart += part;
}

void BattleWrapper::SetStatus(BattleStatus status)
{
    // The names follow the order of the enum, starting at CREATED, so a new status needs its name
    // at the same place here.
    constexpr const char* names[] = {"CREATED", "CONFIGURING", "ATTACHED", "READY",    "STARTING",
                                     "RUNNING", "FINISHING",   "FINISHED", "COMPLETED"};
    m_status = status;
    LoggerDoLog(ILogger::Info, "BattleWrapper", "Battle %zu status %s", m_battleId, names[int(status) - int(CREATED)]);
}
} // namespace hx
