/*
 * Carries the simulation's answers from Java to the engine's listeners. On the battle thread, Copy
 * lets a reader fill a shared C++ record through JavaRecord, because the Java references handed to
 * an entry end with its call. The record then travels inside a posted function and reaches the
 * listener on the engine thread. j2nOnStart has to come first, since it names the battle thread
 * that the later checks compare with. Answers to a configuration go through AnswerConfiguration,
 * which counts them, while the other answers to a battle go through TellBattle.
 */
#include "android/battle/BattleHelperJni.h"
#include "android/battle/BattleThread.h"
#include "android/battle/JavaRecord.h"
#include "common/utils/Assert.h"
#include "haxe/HxData.h"

// The entries through which the simulation answers. Each copies what it is given and posts that. A reader stops at the
// first getter that fails; what it has read until then is delivered all the same.

using namespace hx::jni;

namespace
{
void ReadHxData(const JavaRecord& record, HxData& data)
{
    // Pairs a getter with the member it fills. The loop follows the order of the table, so a
    // getter that fails leaves its own field and those of the later rows at their defaults.
    constexpr std::pair<const char*, int32_t HxData::*> numbers[] = {
        {"getAFBoostBuilding", &HxData::afBoostBuilding},
        {"getAFBoostHealth", &HxData::afBoostHealth},
        {"getAFBoostAttack", &HxData::afBoostAttack},
        {"getCFDataMask", &HxData::cfDataMask},
        {"getCFBonusResources", &HxData::cfBonusResources},
        {"getAFBWall", &HxData::afbWall},
        {"getAFBDefense", &HxData::afbDefense},
        {"getAFBStorage", &HxData::afbStorage},
        {"getAFSpell", &HxData::afSpell},
        {"getAFUFactionLife", &HxData::afuFactionLife},
        {"getAFUFactionChaos", &HxData::afuFactionChaos},
        {"getAFUFactionSand", &HxData::afuFactionSand},
        {"getAFUMovementAir", &HxData::afuMovementAir},
        {"getAFUMovementGround", &HxData::afuMovementGround},
        {"getAFURanged", &HxData::afuRanged},
        {"getAFUMelee", &HxData::afuMelee},
        {"getAFUHero", &HxData::afuHero},
        {"getAFBoostDefensive", &HxData::afBoostDefensive},
        {"getAFBoostCustom", &HxData::afBoostCustom},
        {"getMajorVersion", &HxData::majorVersion},
        {"getMinorVersion", &HxData::minorVersion},
    };
    if (!record.Read("getBattleVersion", data.battleVersion))
        return;
    for (const auto& [getter, field] : numbers)
        if (!record.Read(getter, data.*field))
            return;
}

// False when the array or one getter of a region can't be read, which also stops ReadBattleData.
// Regions completed before that stay in the list.
bool ReadRegions(const JavaRecord& config, std::vector<Battle::Region>& regions)
{
    return config.ForEach("getRegions", "BattleDataJ$RegionConfigJ", [&](const JavaRecord& region) {
        int32_t col = 0, row = 0, width = 0, height = 0;
        // The second name is the slot for the method id. Slots are shared by all records, so a
        // general name such as getWidth gets one of its own for this class.
        if (!region.Read({"getCol", "getRegionCol"}, col) || !region.Read({"getRow", "getRegionRow"}, row) ||
            !region.Read({"getWidth", "getRegionWidth"}, width) ||
            !region.Read({"getHeight", "getRegionHeight"}, height))
            return false;
        regions.push_back(Battle::Region::FromSize(col, row, width, height));
        return true;
    });
}

void ReadBattleData(const JavaRecord& config, Battle::BattleData& data)
{
    if (!config.Read("getAttackerVisualBoostPower", data.attackerVisualBoost.power) ||
        !config.Read("getAttackerVisualBoostResource", data.attackerVisualBoost.resource) ||
        !config.Read("getDefenderVisualBoostPower", data.defenderVisualBoost.power) ||
        !config.Read("getDefenderVisualBoostResource", data.defenderVisualBoost.resource) ||
        !ReadRegions(config, data.regions))
        return;

    // ReadIntPairs gives back what it could gather and no sign of a failure, so reading goes on
    // after it.
    data.initialResources = config.ReadIntPairs("getInitialResources");
    data.baseResources = config.ReadIntPairs("getBaseResources");
    for (const auto& [id, amount] : config.ReadIntPairs("getStarsResources"))
        if (amount > 0)
            data.AddStarsResource(id, amount);

    int32_t starmoney = 0;
    if (!config.Read("getAvailableStarmoney", starmoney))
        return;
    data.SetStarmoney(starmoney);

    // The type is converted only when both reads succeed; otherwise data.type keeps its default.
    if (std::string type; config.Read("getBlockingCells", data.blockingCells) && config.Read("getType", type))
        data.type = Battle::BattleTypeFromString(type);
}

// Serves replays directly and is also the first step of GetAttackResult, whose result type extends
// this one.
void GetDefenderResult(const JavaRecord& record, BattleDefenseResult& result)
{
    if (!record.Read("getStars", result.stars) || !record.Read("getProgress", result.progress) ||
        !record.Read("getMyScore", result.myScore) || !record.Read("getClanFlagDeployed", result.clanFlagDeployed) ||
        !record.Read("isVictory", result.victory))
        return;
    result.attackerResources = record.ReadIntPairs("getAttackerResources");
    result.usedUnits = record.ReadIntTrios("getUnits");
    result.spells = record.ReadIntPairs("getSpells");
    // Of the heroes only the ids are kept, and those with an amount of zero or less are left out.
    for (const auto& [hero, amount] : record.ReadIntPairs("getHeroes"))
        if (amount > 0)
            result.usedHeroes.insert(hero);
    result.usedArmyUnits = record.ReadIntTrios("getArmyUnits");
    result.usedArmySpells = record.ReadIntPairs("getArmySpells");
}

bool ReadTopEventReward(const JavaRecord& record, std::optional<TopEventBattleReward>& reward)
{
    int32_t resource = 0;
    if (!record.Read("getTopEventRewardResourceId", resource))
        return false;
    // No reward is a valid answer: the optional stays empty and the caller reads on.
    if (resource <= 0)
        return true;
    // The reward exists before its other getters are read. If one of them fails, it keeps the
    // resource and what was read so far, and false stops the caller.
    reward = TopEventBattleReward{resource};
    return record.Read("getTopEventRewardAmount", reward->amount) &&
           record.Read("getTopEventRewardInitialAmount", reward->initialAmount) &&
           record.Read("getTopEventRewardMultiplier", reward->multiplier);
}

void GetAttackResult(const JavaRecord& record, BattleAttackResult& result)
{
    GetDefenderResult(record, result);
    int32_t starmoney = 0;
    if (!record.Read("getResultStarmoney", starmoney))
        return;
    // Has to come after GetDefenderResult, which assigns the whole map and would wipe this entry.
    // The amount replaces one already there under the same id; it isn't added to it.
    if (starmoney > 0)
        result.attackerResources[c_resourceStarMoney] = starmoney;
    if (!ReadTopEventReward(record, result.topEventReward))
        return;
    result.attackerSpentResources = record.ReadIntPairs("getAttackerSpentResources");
    record.ForEach("getPacks", "AttackResultJ$ObjectPackJ", [&](const JavaRecord& element) {
        BattleAttackResult::Pack pack;
        if (!element.Read("getPackType", pack.packType) || !element.Read("getTypeId", pack.typeId) ||
            !element.Read("getUsed", pack.used))
            return false;
        // Added only once its three getters have succeeded, so the list holds no half-read pack.
        result.packs.push_back(pack);
        return true;
    });
}

/// Null for a null object.
template <class Record>
std::shared_ptr<Record> Copy(JNIEnv* env, jobject object, void (*read)(const JavaRecord&, Record&))
{
    // Comes before the null test, so that a null answer from a wrong thread is reported too.
    battleThread::CheckThread();
    if (!object)
        return nullptr;
    // Starts from the defaults of Record, which remain wherever the reader stops early.
    const auto record = std::make_shared<Record>();
    read(JavaRecord(env, object), *record);
    return record;
}

// The request number is the one given to GetResultFromString, returned by Java. A null result
// tells the listener that there is none, whether Java said so or passed a null object.
void TellReplayResult(jint request, std::shared_ptr<BattleDefenseResult> result)
{
    TellSimulationListener([=](IHaxeWrapperImpl& listener) { listener.GotBattleResult(uint64_t(request), result); });
}
} // namespace

BATTLE_ENTRY(j2nOnStart)(JNIEnv* env, jclass, jobject startData)
{
    // Must precede Copy, which checks the calling thread against the one set here.
    battleThread::Begin();
    // Without start data the listener gets a default record and not the null that Copy would
    // return.
    const auto data = startData ? Copy(env, startData, ReadHxData) : std::make_shared<HxData>();
    TellSimulationListener([data](IHaxeWrapperImpl& listener) { listener.GotHaxeData(data); });
}

BATTLE_ENTRY(j2nOnStartBattleWithConfig)(JNIEnv* env, jclass, jobject config, jint millisecondsLeft)
{
    const auto data = Copy(env, config, ReadBattleData);
    // The captures are evaluated here, on the battle thread. Events collected so far leave
    // together with the data, and the next event starts a new batch. When the configuration was
    // null, that batch is dropped and the battle gets an error.
    AnswerConfiguration([data, batch = battleThread::CollectCallbacks(millisecondsLeft)](IBattleWrapperImpl& battle) {
        data ? battle.GotBattleData(data, batch) : battle.GotBattleError();
    });
}

BATTLE_ENTRY(j2nOnGotResult)(JNIEnv* env, jclass, jobject object)
{
    // Copy runs while the capture is built, when the Java object is still valid; only the finished
    // record crosses to the engine thread.
    TellBattle([result = Copy(env, object, GetAttackResult)](IBattleWrapperImpl& battle) {
        result ? battle.GotBattleResult(result) : battle.GotBattleError();
    });
}

BATTLE_ENTRY(j2nOnGotReplayResult)(JNIEnv* env, jclass, jint request, jobject object)
{
    TellReplayResult(request, Copy(env, object, GetDefenderResult));
}

BATTLE_ENTRY(j2nOnGotNoReplayResult)(JNIEnv*, jclass, jint request)
{
    // Needed here because Copy, which does this check for the other replay answer, isn't called.
    battleThread::CheckThread();
    TellReplayResult(request, nullptr);
}

BATTLE_ENTRY(j2nOnGotCommandLog)(JNIEnv* env, jclass, jstring text)
{
    battleThread::CheckThread();
    // The text is converted at once, as the jstring can't be used after this call returns.
    TellBattle([log = engine::jni::toText(env, text)](IBattleWrapperImpl& battle) { battle.GotCommands(log); });
}

BATTLE_ENTRY(j2nOnGotNextCommandLogPart)(JNIEnv* env, jclass, jstring text)
{
    battleThread::CheckThread();
    TellBattle([part = engine::jni::toText(env, text)](IBattleWrapperImpl& battle) { battle.GotCommandsPart(part); });
}

BATTLE_ENTRY(j2nBattleFailed)(JNIEnv* env, jclass, jint number, jstring text)
{
    QX_ASSERT(false, "Hx error: %s", engine::jni::toText(env, text).c_str());
    // This failure names its battle, so it is matched by number and leaves the count of unanswered
    // configurations alone.
    TellBattle([number](IBattleWrapperImpl& battle) {
        if (battle.GetBattleId() == uint64_t(number)) // else that one has been left already
            battle.GotBattleError();
    });
}

BATTLE_ENTRY(j2nBattleError)(JNIEnv* env, jclass, jstring text)
{
    QX_ASSERT(false, "Hx error: %s", engine::jni::toText(env, text).c_str());
    // Carries no battle number and so counts as the answer to the oldest open configuration. If a
    // newer one is open as well, the error is dropped.
    AnswerConfiguration([](IBattleWrapperImpl& battle) { battle.GotBattleError(); });
}
