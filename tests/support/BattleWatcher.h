/*
 * Subscribes to a battle's signals and turns each emission into one line of text, which a test can
 * then compare or count. The constructor makes the connections, so events emitted before it runs
 * are missed. From then on each signal appends to a shared list in the order of emission, and
 * taking the lines empties that list. One overload per value type decides how a value reads.
 */
#pragma once

#include "battle_logic/Attack.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/village/GameObject.h"
#include "haxe/hxinternal/BattleEvents.h"

#include <algorithm>
#include <sstream>
#include <utility>

/// Writes down a battle's events: a line of the name and the values for each. An object is its id.
class BattleWatcher
{
public:
    using Lines = std::vector<std::string>;

    explicit BattleWatcher(Battle::IEvents& events)
    {
        // clang-format off
#define WATCH(name) Watch(#name, events.On##name())
        // The macro stringizes the name, so ObjectDied connects OnObjectDied() and its lines begin
        // with "ObjectDied".
        WATCH(BattleInfoReady); WATCH(BattleStarted); WATCH(BattleFinished); WATCH(BattleCompleted);
        WATCH(ObjectAdded); WATCH(ObjectDied); WATCH(ObjectHpChanged); WATCH(ObjectStateChanged);
        WATCH(ObjectReplaced); WATCH(ObjectVisibilityChanged); WATCH(BuildingFillChanged); WATCH(Stick);
        WATCH(Unstick); WATCH(Stun); WATCH(NewUnitTarget); WATCH(StartAttack); WATCH(FireStart); WATCH(FireFinish);
        WATCH(SpellLaunched); WATCH(SpellEnded); WATCH(ClanFlagDeployed); WATCH(SkillApplied);
        WATCH(ObjectSkillCounter); WATCH(ObjectEffectsChanged); WATCH(ObjectEffectsStarted); WATCH(ObjectEffectsEnded);
        WATCH(UnitTypeAdded); WATCH(SpellTypeAdded); WATCH(SpellPrice); WATCH(SpellBought); WATCH(ClanUnitsAdded);
        WATCH(ArmySelected); WATCH(Loot); WATCH(LootStarsResource); WATCH(Star); WATCH(Progress); WATCH(PvpScore);
        WATCH(RewardUnit); WATCH(RewardSpell); WATCH(RewardConsumable);
#undef WATCH
        // clang-format on
    }

    /// What has happened since the last time.
    Lines Take()
    {
        return std::exchange(lines, {});
    }

    /// How many lines begin with these words.
    int Count(const std::string& words) const
    {
        // The space added to both sides makes whole words match: "Star" counts "Star 1" but not
        // "StartAttack", and a line without values still matches. Lines already taken no longer
        // count.
        return int(std::ranges::count_if(
            lines, [&](const std::string& line) { return (line + " ").starts_with(words + " "); }));
    }

    Lines lines;

private:
    template <class... Args>
    void Watch(const char* name, Connectable<Args...>& signal)
    {
        // The slot keeps this, so the watcher must stay at its address while connected. Keeping
        // the bare name pointer works because it is a string literal.
        m_connections.AddConnection(signal.Connect([this, name](Args... values) {
            std::ostringstream line;
            line << name;
            (Write(line << ' ', values), ...);
            lines.push_back(line.str());
        }));
    }

    static void Write(std::ostream& to, double number)
    {
        // Integers and bools arrive here too, as doubles. The stream's default six digits apply:
        // 1234567 reads 1.23457e+06.
        to << number;
    }
    static void Write(std::ostream& to, const GameObject& object)
    {
        to << object.GetServerId();
    }
    static void Write(std::ostream& to, const engine::Vec2& cell)
    {
        to << cell.x << ',' << cell.y;
    }
    static void Write(std::ostream& to, const Battle::SpellData& spell)
    {
        Write(to << spell.typeId << ' ', spell.pos);
    }
    static void Write(std::ostream& to, const Battle::LootData& loot)
    {
        to << loot.objectId << ' ' << loot.resourceType << ' ' << loot.amount;
    }
    static void Write(std::ostream& to, const ViewEffects& effects)
    {
        // Red 255, green 128, blue 0 reads ff8000; leading zeros are dropped. Without std::dec,
        // later integers on this stream would be hex as well.
        to << std::hex << (effects.color.r << 16 | effects.color.g << 8 | effects.color.b) << std::dec << ' '
           << effects.scale << ' ' << effects.attackSpeedFactor << ' ' << effects.movementSpeedFactor;
    }
    static void Write(std::ostream& to, const Battle::Attack& attack)
    {
        Write(to << attack.GetId() << ' ' << attack.GetDuration() << (attack.IsFromCellAttack() ? " from " : " "),
              attack.GetSourceIsoPos());
        // "at" means the attack has a target object, "to" only a position.
        Write(to << (attack.GetTarget() ? " at " : " to "), attack.GetTargetIsoPos());
    }

    // Declared after the lines, so it is destroyed before the list that the slots write to.
    ConnectionContainer m_connections;
};
