#pragma once

#include <cstdint>
#include <memory>
#include <string>

class IGameObjectIterator;
struct BattleAttackResult;
struct BattleInfo;

namespace Battle
{
class IEvents;
struct BattleData;
} // namespace Battle

/// One battle or replay, from its configuration to its result; hx::HxWrapper makes it.
///
/// Connect to its events, call Attach, and from then on Update. The events then come in this order: the objects of the
/// village, OnBattleInfoReady, OnBattleStarted, the fight, OnBattleFinished, OnBattleCompleted. A replay and a
/// cancelled battle complete before they finish. An error may cancel it before anybody listens: who attaches, asks
/// IsCompleted.
class IBattleWrapper
{
public:
    enum class BattleStatus : int32_t
    {
        CREATED = 1,
        CONFIGURING, // the simulation reads the configuration; nobody watches yet
        ATTACHED,    // somebody watches
        READY,       // the village stands, the countdown runs
        STARTING,
        RUNNING,
        FINISHING, // the player has given up
        FINISHED,  // result and command log are awaited
        COMPLETED
    };

    virtual ~IBattleWrapper() = default;

    virtual const BattleInfo& GetInfo() const = 0;
    virtual Battle::IEvents& GetEvents() = 0;
    /// The data of the battle. They are empty until it is ready, and after a cancel.
    virtual const Battle::BattleData& GetData() = 0;
    /// Whole seconds: of the countdown until a battle runs, then of the battle.
    virtual int GetTimeLeft() = 0;
    /// An iterator over all objects that the battle has had, dead ones too, set to the first. Elements may be null.
    virtual IGameObjectIterator& GetObjectIterator() = 0;

    /// Says that the events have their listeners. Further calls change nothing.
    virtual void Attach() = 0;
    virtual void Update(float dt) = 0;
    /// Catches up on the seconds that the app was in the background.
    virtual void BatchUpdate(float dt) = 0;

    // The player's commands, with cells and the army's number (below 1: outside the armies). All but SelectArmy end
    // the countdown.
    virtual void DeployMagic(int typeId, int x, int y, int army) = 0;
    virtual void BuySpell(int typeId) = 0;
    virtual void Spawn(int typeId, int x, int y, int army) = 0;
    virtual void DeployClanHelp(int x, int y) = 0;
    virtual void SelectArmy(int army) = 0;
    /// Gives up; a battle that hasn't started is cancelled.
    virtual void Finish() = 0;

    /// The result of a completed battle, a cancelled one while there is none. Asking ends a battle that still runs.
    virtual const BattleAttackResult& GetResult() = 0;
    /// The command log of a completed battle, null while there is none. Asking ends a battle that still runs.
    virtual std::shared_ptr<std::string> GetCommandLog() = 0;

    /// The part of the command log that has come since the last call, or null. Asks the simulation for the next part.
    virtual std::shared_ptr<std::string> GetNextCommandLogPart() = 0;

    virtual BattleStatus GetBattleStatus() const = 0;
    /// Whether the simulation couldn't play the battle.
    virtual bool HasFailed() const = 0;
    bool IsReady() const { return GetBattleStatus() >= BattleStatus::READY; }
    bool IsStarted() const { return GetBattleStatus() >= BattleStatus::STARTING; }
    bool IsFinished() const { return GetBattleStatus() >= BattleStatus::FINISHING; }
    bool IsCompleted() const { return GetBattleStatus() >= BattleStatus::COMPLETED; }
    bool IsActive() const { return IsStarted() && !IsFinished(); }
};
