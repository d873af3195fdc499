#pragma once

#include "common/utils/Signals.h"
#include "engine/base/Geometry.h"

class GameObject;
struct ViewEffects;

namespace Battle
{
class Attack;

struct SpellData
{
    int32_t id = 0; // of this cast
    int32_t typeId = 0;
    engine::Vec2 pos; // in cells
};

struct LootData
{
    int32_t objectId = 0; // the server id of what was robbed
    int32_t resourceType = 0;
    int64_t amount = 0;
};

/// The signals behind IEvents, for those who fire them.
struct Signals
{
    Signal<> battleInfoReady;
    Signal<> battleStarted;
    Signal<> battleFinished;
    Signal<> battleCompleted;
    Signal<const GameObject&> objectAdded;
    Signal<const GameObject&> objectDied;
    Signal<const GameObject&, bool> objectHpChanged;
    Signal<const GameObject&> objectStateChanged;
    Signal<const GameObject&, const GameObject&, bool> objectReplaced;
    Signal<const GameObject&, const engine::Vec2&> objectPositionChanged;
    Signal<const GameObject&, bool> objectVisibilityChanged;
    Signal<const GameObject&, float> buildingFillChanged;
    Signal<const GameObject&, const GameObject&> stick;
    Signal<const GameObject&> unstick;
    Signal<const GameObject&, bool> stun;
    Signal<const GameObject&, const GameObject&> newUnitTarget;
    Signal<const GameObject&> startAttack;
    Signal<const Attack&> fireStart;
    Signal<const Attack&> fireFinish;
    Signal<const SpellData&> spellLaunched;
    Signal<int, int> spellEnded;
    Signal<int, int> clanFlagDeployed;
    Signal<int, int> skillApplied;
    Signal<const GameObject&, float, int, bool> objectSkillCounter;
    Signal<const GameObject&, const ViewEffects&> objectEffectsChanged;
    Signal<const GameObject&, int, int> objectEffectsStarted;
    Signal<const GameObject&, int> objectEffectsEnded;
    Signal<int, int, int, int> unitTypeAdded;
    Signal<int, int, int, int> spellTypeAdded;
    Signal<int, int> spellPrice;
    Signal<int> spellBought;
    Signal<> clanUnitsAdded;
    Signal<int> armySelected;
    Signal<const LootData&> loot;
    Signal<int, int, int> lootStarsResource;
    Signal<int> star;
    Signal<int> progress;
    Signal<int, int> pvpScore;
    Signal<int, int, int> rewardUnit;
    Signal<int, int, int> rewardSpell;
    Signal<int, int, int> rewardConsumable;
};

/// All that the game sees of a running battle. References hold for the call only.
class IEvents : protected Signals
{
    template <class... Args>
    static Connectable<Args...>& Listen(Signal<Args...>& signal)
    {
        return signal;
    }

public:
    // The battle as a whole; IBattleWrapper tells their order.
    auto& OnBattleInfoReady() { return Listen(battleInfoReady); }
    auto& OnBattleStarted() { return Listen(battleStarted); }
    auto& OnBattleFinished() { return Listen(battleFinished); }
    auto& OnBattleCompleted() { return Listen(battleCompleted); }

    // Buildings and units.
    auto& OnObjectAdded() { return Listen(objectAdded); }
    /// Fired when a dead object leaves the map. That it is dead was told before, by its state.
    auto& OnObjectDied() { return Listen(objectDied); }
    /// Fired with the object, and false when it has lost health.
    auto& OnObjectHpChanged() { return Listen(objectHpChanged); }
    auto& OnObjectStateChanged() { return Listen(objectStateChanged); }
    /// The new unit, the old one, and whether that is hidden.
    auto& OnObjectReplaced() { return Listen(objectReplaced); }
    /// Fired when an object has moved, with the place where it was before.
    auto& OnObjectPositionChanged() { return Listen(objectPositionChanged); }
    auto& OnObjectVisibilityChanged() { return Listen(objectVisibilityChanged); }
    /// Fired with a building and how full it is, from 0 to 1.
    auto& OnBuildingFillChanged() { return Listen(buildingFillChanged); }
    /// Fired when the first object is to be shown on the second.
    auto& OnStick() { return Listen(stick); }
    auto& OnUnstick() { return Listen(unstick); }
    auto& OnStun() { return Listen(stun); }

    // The fight.
    auto& OnNewUnitTarget() { return Listen(newUnitTarget); }
    auto& OnStartAttack() { return Listen(startAttack); }
    auto& OnFireStart() { return Listen(fireStart); }
    auto& OnFireFinish() { return Listen(fireFinish); }
    auto& OnSpellLaunched() { return Listen(spellLaunched); }
    /// The cast's id, the spell's type.
    auto& OnSpellEnded() { return Listen(spellEnded); }
    /// Fired with the column and row of the flag.
    auto& OnClanFlagDeployed() { return Listen(clanFlagDeployed); }
    /// The skill's id and type.
    auto& OnSkillApplied() { return Listen(skillApplied); }
    /// Fired with the object, the interval in seconds, the percentage (-1: it counts time), and whether it starts anew.
    auto& OnObjectSkillCounter() { return Listen(objectSkillCounter); }
    auto& OnObjectEffectsChanged() { return Listen(objectEffectsChanged); }
    /// Fired with the object, a key that names this occurrence of the effect, and the effect's id.
    auto& OnObjectEffectsStarted() { return Listen(objectEffectsStarted); }
    /// Fired with the object, and the key that OnObjectEffectsStarted gave for this occurrence of the effect.
    auto& OnObjectEffectsEnded() { return Listen(objectEffectsEnded); }

    // What the attacker has at hand. An army below 1: outside the armies.
    /// Type, level, count, army.
    auto& OnUnitTypeAdded() { return Listen(unitTypeAdded); }
    /// Type, count, how many were bought, army.
    auto& OnSpellTypeAdded() { return Listen(spellTypeAdded); }
    /// Type, price of one more.
    auto& OnSpellPrice() { return Listen(spellPrice); }
    auto& OnSpellBought() { return Listen(spellBought); }
    auto& OnClanUnitsAdded() { return Listen(clanUnitsAdded); }
    auto& OnArmySelected() { return Listen(armySelected); }

    // What the attacker wins.
    auto& OnLoot() { return Listen(loot); }
    /// Fired right before OnStar with what the star brings: star, resource, amount.
    auto& OnLootStarsResource() { return Listen(lootStarsResource); }
    /// Fired for each star, with the number of stars won so far.
    auto& OnStar() { return Listen(star); }
    /// Percent.
    auto& OnProgress() { return Listen(progress); }
    /// The player's, the opponent's.
    auto& OnPvpScore() { return Listen(pvpScore); }
    auto& OnRewardUnit() { return Listen(rewardUnit); }
    auto& OnRewardSpell() { return Listen(rewardSpell); }
    auto& OnRewardConsumable() { return Listen(rewardConsumable); }

protected:
    ~IEvents() = default;
};
} // namespace Battle
