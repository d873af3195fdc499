#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct BattleAttackResult;
struct BattleCallbacksData;
struct BattleDefenseResult;
struct HxData;

namespace Battle
{
struct BattleData;
}

/// Hears what the simulation says of one battle, on the engine thread.
class IBattleWrapperImpl
{
public:
    virtual ~IBattleWrapperImpl() = default;

    virtual uint64_t GetBattleId() const = 0;

    virtual void GotBattleError() = 0;
    /// The configuration was taken; the batch builds the village.
    virtual void GotBattleData(const std::shared_ptr<Battle::BattleData>& data,
                               const std::shared_ptr<BattleCallbacksData>& batch) = 0;
    virtual void GotCallbacks(const std::shared_ptr<BattleCallbacksData>& batch) = 0;
    virtual void GotCommands(const std::string& log) = 0;
    virtual void GotCommandsPart(const std::string& part) = 0;
    virtual void GotBattleResult(const std::shared_ptr<BattleAttackResult>& result) = 0;
};

/// Hears what the simulation says apart from battles, on the engine thread.
class IHaxeWrapperImpl
{
public:
    virtual ~IHaxeWrapperImpl() = default;

    virtual void GotHaxeData(const std::shared_ptr<HxData>& data) = 0;
    /// Null when there is no result.
    virtual void GotBattleResult(uint64_t request, const std::shared_ptr<BattleDefenseResult>& result) = 0;
};

namespace hx
{
enum class CommandType
{
    DeployMagic = 1,
    BuySpell,
    Spawn,
    Finish,
    DeployClanHelp,
    SelectArmy
};

struct Command
{
    CommandType type;
    int typeId = 0;
    int x = 0;
    int y = 0;
    int army = 0;
};

/// The calls into the battle simulation. None waits for its answer, and those that name another battle than the
/// attached one do nothing.
class ISimulation
{
public:
    /// The platform's simulation. Null on a platform without one.
    static inline ISimulation* s_installed = nullptr;

    /// False when the simulation can't be reached: no data will come.
    virtual bool StartHaxe(std::shared_ptr<IHaxeWrapperImpl> listener) = 0;
    /// Lets go of both listeners.
    virtual void StopHaxe() = 0;
    /// Asks for the result of a stored battle. False when no answer will come.
    virtual bool GetResultFromString(uint64_t request, const std::string& replay) = 0;

    /// Sets the battle that hears the simulation, in place of the one before. It is held until RemoveBattle.
    virtual void AttachBattleListener(std::shared_ptr<IBattleWrapperImpl> listener) = 0;
    virtual void StartBattleWithConfig(uint64_t battle, const std::string& config) = 0;
    virtual void StartBattle(uint64_t battle, bool tutorial) = 0;
    virtual void AutoPlay(uint64_t battle, const std::string& log) = 0;
    virtual void SendCommand(uint64_t battle, const Command& command) = 0;
    virtual void TickHaxe(uint64_t battle) = 0;
    virtual void GetResult(uint64_t battle) = 0;
    virtual void GetCommandLog(uint64_t battle) = 0;
    virtual void GetNextCommandLogPart(uint64_t battle) = 0;
    virtual void RemoveBattle(uint64_t battle) = 0;

protected:
    ~ISimulation() = default;
};
} // namespace hx
