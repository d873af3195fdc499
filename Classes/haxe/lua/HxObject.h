#pragma once

#include "common/lua/LuaSandbox.h"
#include "haxe/Simulation.h"
#include "haxe/lua/HxBattleHelper.h"

namespace hx::luathread
{
/// A second host for battles beside the Java side: a Lua script in this process, which answers at once. It serves one
/// battle at a time; an operation for another one does nothing and gives an empty answer.
///
/// The script defines createBattle, start, autoPlay, cmd, tick, getResult, getFullLog, getLastLog and removeBattle as
/// methods of _G. It is taken from the app package only, where each of its bytes is XORed with the setting
/// "battle.scriptKey".
class HxObject
{
public:
    using Batch = std::shared_ptr<BattleCallbacksData>;

    /// Both null when there is no battle.
    struct Created
    {
        std::shared_ptr<Battle::BattleData> data;
        Batch batch;
    };

    /// Loads the script, unless one was loaded before.
    std::shared_ptr<HxData> Start(const std::string& path);

    bool CheckBattle(uint64_t battle) const { return m_lua && battle == m_battleId; }
    /// Creates a battle from its configuration. Does nothing when that battle is being served already.
    Created StartBattleWithConfig(uint64_t battle, const std::string& config);
    void StartBattle(uint64_t battle, bool autoPlay);
    void AutoPlay(uint64_t battle, const std::string& log);
    void Command(uint64_t battle, const hx::Command& command);
    /// Lets the battle go on by one tick, and gives all events since the last batch.
    Batch TickHaxe(uint64_t battle);
    /// Gives up, and ticks.
    Batch FinishBattle(uint64_t battle);
    void RemoveBattle(uint64_t battle);

    std::shared_ptr<BattleAttackResult> GetResult(uint64_t battle);
    std::string GetCommandLog(uint64_t battle) { return AskText("getFullLog", battle); }
    std::string GetNextCommandLogPart(uint64_t battle) { return AskText("getLastLog", battle); }
    /// Not supported: reports the call, and gives an empty result.
    std::shared_ptr<BattleDefenseResult> GetResultFromString(const std::string& log);

private:
    void LoadScript(const std::string& path);
    template <class... Args>
    bool Call(const char* function, int results, uint64_t battle, const Args&... args);
    std::string AskText(const char* function, uint64_t battle);
    Batch TakeBatch();

    uint64_t m_battleId = 0;
    Batch m_batch; // takes the script's events; null: they are dropped
    std::unique_ptr<LuaSandbox> m_lua;
};
} // namespace hx::luathread
