#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"
#include "haxe/BattleResult.h"

/// The result of a battle report: read from the report, or computed by the simulation (hx::HxWrapper).
class BattleResultWrapper
{
public:
    enum Status
    {
        NotAsked,
        Asked,
        Answered // perhaps with nothing
    };

    /// Reads a report's "battleInfo". Its type tells from whose side the player sees it.
    void FromJson(const JsonValue& value, const std::string& type);

    /// Null while there is none.
    const BattleDefenseResult* GetResult() const { return m_result.get(); }
    Connectable<const BattleDefenseResult&>& GetResultSignal() { return m_resultSignal; }

    /// Configuration and command log of the battle, from which the simulation computes; null once it is answered.
    std::shared_ptr<std::string> GetConfig() const { return m_config; }
    void SetConfig(std::string replay) { m_config = std::make_shared<std::string>(std::move(replay)); }

    Status GetStatus() const { return m_status; }
    void StartRequest() { m_status = Asked; }
    void SetResult(std::shared_ptr<BattleDefenseResult> result);

private:
    std::shared_ptr<BattleDefenseResult> m_result;
    Signal<const BattleDefenseResult&> m_resultSignal;
    Status m_status = NotAsked;
    std::shared_ptr<std::string> m_config;
};
