#pragma once

#include "game_logic/player/BattleInfo.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/Simulation.h"
#include "haxe/hxinternal/BattlePlayback.h"

namespace hx
{
/// Leads one battle through its statuses, ticks the simulation, and hands what that reports to the playback.
class BattleWrapper final : public IBattleWrapper,
                            public IBattleWrapperImpl,
                            public std::enable_shared_from_this<BattleWrapper>,
                            private BattleCallbackHandler
{
public:
    /// Makes a battle, attaches it to the simulation and sends its configuration there.
    static std::shared_ptr<BattleWrapper> Create(ISimulation& simulation, uint64_t battleId, BattleInfo&& info,
                                                 bool autoPlay);

    const BattleInfo& GetInfo() const override { return m_info; }
    Battle::IEvents& GetEvents() override;
    const Battle::BattleData& GetData() override;
    int GetTimeLeft() override;
    IGameObjectIterator& GetObjectIterator() override { return m_playback.GetObjectIterator(); }
    BattleStatus GetBattleStatus() const override { return m_status; }
    bool HasFailed() const override { return m_failed; }

    void Attach() override;
    void Update(float dt) override;
    void BatchUpdate(float dt) override;

    void DeployMagic(int typeId, int x, int y, int army) override;
    void BuySpell(int typeId) override;
    void Spawn(int typeId, int x, int y, int army) override;
    void DeployClanHelp(int x, int y) override;
    void SelectArmy(int army) override;
    void Finish() override;

    const BattleAttackResult& GetResult() override;
    std::shared_ptr<std::string> GetCommandLog() override;
    std::shared_ptr<std::string> GetNextCommandLogPart() override;

    uint64_t GetBattleId() const override { return m_battleId; }
    void GotBattleError() override;
    void GotBattleData(const std::shared_ptr<Battle::BattleData>& data,
                       const std::shared_ptr<BattleCallbacksData>& batch) override;
    void GotCallbacks(const std::shared_ptr<BattleCallbacksData>& batch) override;
    void GotCommands(const std::string& log) override;
    void GotCommandsPart(const std::string& part) override;
    void GotBattleResult(const std::shared_ptr<BattleAttackResult>& result) override;

private:
    BattleWrapper(ISimulation& simulation, uint64_t battleId, BattleInfo&& info, bool autoPlay);

    bool OnCbBattleFinished() override;

    void Configure();
    void CheckConfigure();
    void Deliver(const BattleCallbacksData& batch);
    void CountDown(float dt);
    void Start();
    void StartWith(const Command& command);
    void Run(float dt);
    void SendTicks(float dt);
    void SetFinished();
    void CheckCompleted();
    void CancelBattle();
    void SetStatus(BattleStatus status);

    /// What arrives before the battle's own data is left over from the battle before.
    bool Listens() const { return m_data && !IsCompleted(); }

    ISimulation& m_simulation;
    const uint64_t m_battleId;
    const bool m_autoPlay;
    const BattleInfo m_info;
    BattlePlayback m_playback;

    std::shared_ptr<const Battle::BattleData> m_data;
    std::shared_ptr<const BattleAttackResult> m_result;
    std::shared_ptr<std::string> m_commandLog;
    std::shared_ptr<std::string> m_commandLogPart;           // not yet taken
    std::shared_ptr<BattleCallbacksData> m_pendingCallbacks; // the first batch, until somebody watches

    BattleStatus m_status = BattleStatus::CREATED;
    bool m_cancelled = false;
    bool m_failed = false;
    int m_ticksToCatchUp = 0;    // sent all at once; each answer moves the units on by one tick
    float m_tickAccumulator = 0; // seconds, like the next two
    float m_startDelay = 0;
    int m_timeLeft = 0;
};
} // namespace hx
