#include "battle_logic/UntoldResults.h"

#include "Crusade/CrusadeManager.h"
#include "engine/files/Store.h"
#include "game_logic/controller/Wiring.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"
#include "utils/JsonHelperWrite.h"

#include <set>

namespace
{
std::set<std::string> s_onTheWay; // battles whose manager still awaits an answer
Signal<const std::string&> s_heard;

std::string GetKey()
{
    return "untoldBattles" + CredentialsManager::Instance()->GetUserId();
}

/// The stored logs, by the battle's id.
JVal Read(const std::string& key)
{
    return JsonHelperWrite::FromString(engine::store::get(key, ""));
}

void Store(const std::string& key, const JVal& results)
{
    engine::store::set(key, JsonHelperWrite::AsString(results));
}

/// Sends a battle's log. Any answer ends the matter, whatever it says; it may come when the player is home already.
void Send(GameProtocol& protocol, const std::string& ident, const std::string& battleId, const std::string& log)
{
    const auto onAnswer = [&protocol, battleId, key = GetKey()](const std::string& answered, const JsonValue&) {
        protocol.UnsubscribeFromIdent(answered);
        JVal results = Read(key);
        JsonHelperWrite::RemoveField(results, battleId);
        Store(key, results);
        s_onTheWay.erase(battleId);
        s_heard.Call(battleId);
    };
    protocol.SubscribeToIdent(ident, onAnswer);
    protocol.AddRequestToBatch(Args{{"battleId", battleId}, {"commands", log}}, ident, "battle_finish", true);
}

/// Sends all stored logs again. False when there was nothing to tell.
bool Repeat(GameProtocol& protocol)
{
    bool isAny = false;
    JsonHelperWrite::EnumerateObj(Read(GetKey()), [&](const char* battleId, const JVal& log) {
        const std::string ident = GameProtocol::c_repeatedBattle + std::string(battleId);
        if (s_onTheWay.contains(battleId) || protocol.HaveIdentInBatch(ident.c_str()))
            return;
        Send(protocol, ident, battleId, log.GetString());
        isAny = true;
    });
    return isAny;
}
} // namespace

void UntoldResults::Tell(GameProtocol& protocol, const std::string& ident, const std::string& battleId,
                         const std::string& log)
{
    JVal results = Read(GetKey());
    JsonHelperWrite::SetString(results, battleId, log);
    Store(GetKey(), results);
    Send(protocol, ident, battleId, log);
    s_onTheWay.insert(battleId);
}

void UntoldResults::StopWaiting(const std::string& battleId)
{
    s_onTheWay.erase(battleId);
}

Connectable<const std::string&>& UntoldResults::GetHeardSignal()
{
    return s_heard;
}

GAME_SYNC(BattleResults, [](wiring::Sync sync) {
    GameProtocol& protocol = *wiring::Protocol();
    const bool isResultTold = Repeat(protocol);
    const bool isCommitTold = Voyage().RepeatCommit(); // of a battle that the server knows by now
    if (sync == wiring::Sync::Whole || !(isResultTold || isCommitTold))
        return;
    // The small sync doesn't ask for all that a battle changes.
    protocol.AddStateRequest();
    wiring::Ask(SyncRow::Spells, sync);
    Voyage().RequestCrusadeInfo();
    Voyage().RequestMessages();
});
