/*
 * Builds the list of native functions that both the window scripts and the expressions in texts
 * can call. Most entries read design data: the script passes an id and a level, FindLevel picks
 * the record, and a helper turns one accessor of that record into a named function. The rest
 * report the player's state through the managers or format values for display. Nothing is cached
 * here, so each call looks its value up again, and a missing record gives zero instead of an
 * error.
 */
#include "Crusade/CrusadeManager.h"
#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "engine/base/Numbers.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/village/BuildingManager.h"
#include "script/ScriptCallbacks.h"
#include "script/ScriptState.h"
#include "utils/NumberFormat.h"
#include "utils/TimeFormat.h"

#include "schemas/skills_generated.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"

namespace
{
using Args = const ScriptArguments&;
using Lib::EffectParam;
using enum Lib::EffectParamType;
using Skill = Lib::Skill::Level;
using Spell = Lib::Spell::Level;
using Unit = Lib::Units::Level;

/// The record that an id and a level name, or null.
template <class Level>
const Level* FindLevel(Args args)
{
    // The record type chooses the table at compile time, and whatever is neither Skill nor Spell
    // falls through to units, so a new kind of record needs its own branch before the last one.
    // Argument 1 is the id and argument 2 the level. A negative skill level turns into a very
    // large unsigned one.
    if constexpr (std::is_same_v<Level, Skill>)
        return HeroSkillTable().GetSkillLevel(args.Int(1), unsigned(args.Int(2)));
    else if constexpr (std::is_same_v<Level, Spell>)
        return SpellTable().GetSpellLevel(args.Int(1), args.Int(2));
    else
        return UnitTable().GetUnitLevel(args.Int(1), args.Int(2));
}

// Wraps one accessor of a level record. Both template types are deduced from the member pointer,
// so callers needn't name the table they read.
template <class Level, class Value>
ScriptFunction Field(const char* name, Value (Level::*field)() const)
{
    // The 2 stands for the id and the level that FindLevel reads. The pointer is captured by value
    // because the function outlives this call.
    return {name, 2, [field](Args args) {
                const Level* level = FindLevel<Level>(args);
                // A missing level gives Value(), which is 0 for a number, so a script can't tell
                // it from a stored 0.
                return level ? (level->*field)() : Value();
            }};
}

/// A function that gives a field of a level's first effect of one type.
template <class Level>
ScriptFunction Effect(const char* name, Lib::EffectParamType type, float (EffectParam::*field)() const)
{
    // Each return in this lambda has to be a float, since its return type is deduced; a plain 0
    // wouldn't compile.
    return {name, 2, [type, field](Args args) {
                const Level* level = FindLevel<Level>(args);
                if (!level || !level->effects())
                    return 0.0f;
                // The first match in stored order wins. With Stun, AttackSpeed 1.5 and AttackSpeed
                // 2 in the list, asking for the AttackSpeed factor gives 1.5, and the last entry
                // is never reached.
                for (const EffectParam* effect : *level->effects())
                {
                    if (effect->type() == type)
                        return (effect->*field)();
                }
                return 0.0f;
            }};
}

void LuaLog(Args args)
{
    // Places count from 1, as in Lua. Each argument gets a log entry of its own, and a call
    // without arguments logs nothing.
    for (int place = 1; place <= args.Count(); ++place)
        LoggerDoLog(ILogger::Debug, "Lua", "from lua %s", args.Text(place).c_str());
}

int SpellDuration(Args args)
{
    // Written out instead of using Field because the duration is converted to an int before the
    // script gets it.
    const Spell* level = FindLevel<Spell>(args);
    return level ? engine::toInt(level->duration()) : 0;
}

int SkillCurrentLevel(Args args)
{
    // The script knows only the skill, so its hero is looked up first and then asked for the
    // level. A skill without a hero gives 0.
    const int hero = HeroSkillTable().GetHeroForSkill(args.Int(1));
    return hero > 0 ? Heroes().GetHeroSkillLevel(hero, args.Int(1)) : 0;
}
} // namespace

std::vector<ScriptFunction> ScriptCallbacks::CommonFunctions()
{
    // Field entries get their record type from the accessor, while Effect entries must spell it
    // out, because a pointer into EffectParam doesn't say whether a spell or a skill holds the
    // effect. The number in a written-out entry has to keep step with the arguments that its body
    // reads.
    return {
        {"LuaLog", 0, LuaLog},

        {"SpellDuration", 2, SpellDuration},
        Effect<Spell>("SpellAttackSpeedFactor", AttackSpeed, &EffectParam::factor),
        Effect<Spell>("SpellMovementSpeedFactor", MovementSpeed, &EffectParam::factor),

        {"UnitCurrentLevel", 1, [](Args args) { return Units().GetLevel(args.Int(1)); }},
        Field("UnitAttack", &Unit::attack),
        Field("UnitHitpoints", &Unit::hitPoints),

        // Each kind of skill reads the same few fields under names of its own.
        {"SkillCurrentLevel", 1, SkillCurrentLevel},
        Field("SkillChance", &Skill::chance),
        Field("SkillFactor", &Skill::factor),
        Field("SkillValue", &Skill::value),
        Field("SkillInterval", &Skill::interval),
        Field("SkillRange", &Skill::range),
        Field("SkillDuration", &Skill::duration),
        Field("SkillCastTime", &Skill::castTime),
        Field("SkillSpawnId", &Skill::spawnId),
        Field("SkillSpawnLevel", &Skill::spawnLevel),
        Field("SkillStartEffectId", &Skill::value),
        Field("SkillEndEffectId", &Skill::range),
        Field("SkillStartAttackMultiplier", &Skill::factor),
        Field("SkillStartHpMultiplier", &Skill::chance),
        Field("SkillEndHpMultiplier", &Skill::interval),
        Field("SkillDefenceDuration", &Skill::chance),
        Field("SkillSelfEffectViewId", &Skill::value),
        Field("SkillTargetUnitId", &Skill::value),
        Field("SkillSummonAnimTime", &Skill::factor),
        Field("SkillTowerId", &Skill::spawnId),
        Field("SkillAggroTime", &Skill::interval),
        Field("SkillSpawnDuration", &Skill::castTime),
        Field("SkillSpawnRange", &Skill::range),
        Field("SkillHpRestore", &Skill::factor),
        Field("SkillAnimDuration", &Skill::duration),
        Field("SkillMultiplier", &Skill::factor),
        Field("SkillDamageBonus", &Skill::value),
        Field("SkillAmount", &Skill::value),
        Effect<Skill>("SkillAttackSpeedFactor", AttackSpeed, &EffectParam::factor),
        Effect<Skill>("SkillAttackSpeedDuration", AttackSpeed, &EffectParam::duration),
        Effect<Skill>("SkillMovementSpeedFactor", MovementSpeed, &EffectParam::factor),
        Effect<Skill>("SkillMovementSpeedDuration", MovementSpeed, &EffectParam::duration),
        Effect<Skill>("SkillInvisibilityDuration", Invisibility, &EffectParam::duration),
        Effect<Skill>("SkillStunDuration", Stun, &EffectParam::duration),

        {"FormatTime", 1, [](Args args) { return utils::timeFormat::formatTime(args.Int(1)); }},
        {"FormatNumber", 1, [](Args args) { return FormatDecimal(utils::string::toNumber<double>(args.Text(1)), 2); }},
        {"ToStringGrouped", 1, [](Args args) { return FormatGrouped(args.Int64(1)); }},

        {"ProtectionTimeLeft", 0, [](Args) { return gc()->GetProtectionManager()->GetTimeLeft(); }},
        {"CrusadeMaxMultiplier", 0, [](Args) { return CrusadeTable().GetMaxTournamentMultiplier(); }},
        {"CrusadeDailyReward", 0, [](Args) { return CrusadeTable().GetDailyQuestReward(); }},
        {"CrusadeDailyState", 0, [](Args) { return Voyage().GetQuestStars(); }},
        {"CrusadeDailyMaxState", 0, [](Args) { return CrusadeTable().GetDailyMaxStars(); }},
        {"GetResource", 1, [](Args args) { return Resources().GetResource(args.Int(1)); }},
        {"GetResourceCapacity", 1, [](Args args) { return Buildings().GetMaxResource(args.Int(1)); }},
        {"GetExperience", 0, [](Args) { return gc()->GetGameInfo().GetExperience(); }},
    };
}
