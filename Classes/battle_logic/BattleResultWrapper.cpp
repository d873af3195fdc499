/*
 * Turns the JSON of a battle report into a result seen from the player's side, and announces it to
 * listeners. FromJson starts from a fresh result, lets the Read helpers fill it from the "share"
 * and "details" objects, and ends in SetResult, the one place that marks the answer and signals
 * it. The message type picks the side: it chooses which score is the player's and whether the
 * victory flag is turned round.
 */
#include "battle_logic/BattleResultWrapper.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"

using namespace JsonHelper;

namespace
{
/// Calls use(id, element) for each element of a list that has its key.
template <class Use>
void ForEachKeyed(const JsonValue& details, const char* list, const char* key, Use use)
{
    // An element whose key can't be read as an integer is skipped, so the initial 0 is never
    // passed on as an id.
    EnumerateArr(details, list, [&](uint64_t, const JsonValue& element) {
        if (int32_t id = 0; ReadInt(element, key, id))
            use(id, element);
    });
}

void ReadAmounts(const JsonValue& details, const char* list, const char* key, const char* amount, Battle::Amounts& to)
{
    // The entry is made before the amount is read, so an id without an amount is still listed. For
    // an id that comes twice the later amount stands; they are not added up.
    ForEachKeyed(details, list, key, [&](int32_t id, const JsonValue& element) { ReadInt(element, amount, to[id]); });
}

void ReadUnits(const JsonValue& details, const char* list, BattleDefenseResult::Units& to)
{
    ForEachKeyed(details, list, "typeId", [&](int32_t id, const JsonValue& element) {
        ReadInt(element, "amountSpawned", to[id].amountSpawned);
        ReadInt(element, "level", to[id].level);
    });
}

void ReadPacks(const JsonValue& details, const char* list, std::vector<int32_t>& to)
{
    // Repeats and the order of the report are kept here, unlike in the lists that are stored by
    // id.
    ForEachKeyed(details, list, "typeId", [&](int32_t id, const JsonValue&) { to.push_back(id); });
}

void ReadShare(const JsonValue& share, bool isDefence, BattleDefenseResult& result)
{
    ReadInt(share, "majorVer", result.majorVer);
    ReadInt(share, "minorVer", result.minorVer);
    ReadInt(share, "stars", result.stars);
    ReadInt(share, "progress", result.progress);
    ReadInt(share, isDefence ? "defenderScore" : "attackerScore", result.myScore);
}

void ReadDetails(const JsonValue& details, bool isDefence, BattleDefenseResult& result)
{
    ReadAmounts(details, "attackerResources", "id", "amount", result.attackerResources);
    ReadAmounts(details, "attackerSpentResources", "id", "amount", result.attackerSpentResources);
    ReadUnits(details, "usedUnits", result.usedUnits);
    ReadAmounts(details, "spells", "typeId", "amountSpent", result.spells);
    ReadUnits(details, "usedArmyUnits", result.usedArmyUnits);
    ReadAmounts(details, "usedArmySpells", "typeId", "amountSpent", result.usedArmySpells);
    EnumerateArr(details, "usedHeroes",
                 [&](uint64_t, const JsonValue& hero) { result.usedHeroes.insert(ReadInt<int32_t>(hero)); });
    ReadBool(details, "clanFlagDeployed", result.clanFlagDeployed);
    ReadBool(details, "victory", result.victory);
    // If the attacker won, an attack gives true != false, a victory, and a defence true != true, a
    // defeat. If the attacker lost, the defence gives false != true, a victory.
    result.victory = result.victory != isDefence; // the report has the attacker's
    ReadPacks(details, "spellsPacks", result.spellsPacks);
    ReadPacks(details, "unitsPacks", result.unitsPacks);
    ReadPacks(details, "heroesPacks", result.heroesPacks);
}
} // namespace

void BattleResultWrapper::FromJson(const JsonValue& value, const std::string& type)
{
    m_config.reset();
    m_result = std::make_shared<BattleDefenseResult>();
    const bool isDefence = type == "battle_log_defense";
    if (!QX_ASSERT(isDefence || type == "battle_log_attack" || type == "battle_log_crusade", "wrong message type"))
        return LoggerDoLog(ILogger::Error, "BattleResultWrapper", "wrong message type \"%s\"", type.c_str());

    DoForVal(value, "share", [&](const JsonValue& share) { ReadShare(share, isDefence, *m_result); });
    DoForVal(value, "details", [&](const JsonValue& details) { ReadDetails(details, isDefence, *m_result); });
    // Comes last because it signals at once, and listeners are to find every field read.
    SetResult(m_result);
}

// Status, result and config are settled before the signal, so a listener that queries this object
// sees the new state. Null counts as an answer too but raises no signal, so whoever waits must
// also look at the status.
void BattleResultWrapper::SetResult(std::shared_ptr<BattleDefenseResult> result)
{
    m_result = result;
    m_status = Answered;
    m_config.reset();
    if (result)
        m_resultSignal.Call(*result);
}
