#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"

#include <string>

struct BattleDefenseResult;

/// The result of a reported battle: read from the report, or worked out by the simulation on request.
class BattleResultWrapper
{
public:
    enum Status : int32_t
    {
        NotAsked,
        Asked,
        Ready // with or without a result
    };

    /// Reads the "battleInfo" of a report of that type, from the player's side.
    void FromJson(const JsonValue& info, const std::string& type);

    void StartRequest() { m_status = Asked; }
    /// Null: it can't be worked out.
    void SetResult(std::shared_ptr<BattleDefenseResult> result);

    Status GetStatus() const { return m_status; }
    /// Null until it is known.
    const BattleDefenseResult* GetResult() const { return m_result.get(); }
    /// What the simulation would work it out from. The server's reports bring their results instead.
    std::shared_ptr<std::string> GetConfig() const { return m_config; }
    Connectable<const BattleDefenseResult&>& GetResultSignal() { return m_resultSignal; }

private:
    std::shared_ptr<BattleDefenseResult> m_result;
    Signal<const BattleDefenseResult&> m_resultSignal;
    Status m_status = NotAsked;
    std::shared_ptr<std::string> m_config;
};
