#pragma once

#include "game_logic/economy/Gift.h"
#include "haxe/BattleData.h"

#include <optional>

/// How many units of one type went into a battle.
struct ResultUnitInfo
{
    bool operator==(const ResultUnitInfo&) const = default;

    int32_t level = 0;
    int32_t amountSpawned = 0;
};

/// How a battle ended, as the simulation or a battle report tells it.
struct BattleDefenseResult
{
    using Units = std::map<int32_t, ResultUnitInfo>; // by type

    virtual ~BattleDefenseResult() = default;

    int32_t stars = 0;
    int32_t progress = 0; // percent
    int32_t myScore = 0;
    Battle::Amounts attackerResources;
    Battle::Amounts attackerSpentResources;

    // From outside the armies.
    Units usedUnits;
    std::set<int32_t> usedHeroes;
    Battle::Amounts spells;

    // From the trained army.
    Units usedArmyUnits;
    Battle::Amounts usedArmySpells;

    // The packs of a crusade, by type; only reports have them.
    std::vector<int32_t> spellsPacks;
    std::vector<int32_t> unitsPacks;
    std::vector<int32_t> heroesPacks;

    bool clanFlagDeployed = false;
    bool victory = false; // of the side that looks at it

    // The version of the rules; only reports have it.
    int32_t majorVer = 0;
    int32_t minorVer = 0;
};

struct TopEventBattleReward
{
    int32_t resourceId = 0;
    int32_t amount = 0;
    int32_t initialAmount = 0; // before the multiplier
    float multiplier = 0;
};

/// How the battle ended that the player has just fought.
struct BattleAttackResult : BattleDefenseResult
{
    /// One of the packs that were taken into a crusade's battle.
    struct Pack
    {
        bool operator==(const Pack&) const = default;

        int32_t packType = 0; // 1 units, 2 spells, 3 a hero
        int32_t typeId = 0;
        bool used = false;
    };

    bool cancelled = false; // there was no battle: go home
    bool failed = false;    // and the simulation is why
    std::optional<TopEventBattleReward> topEventReward;
    std::optional<std::vector<Gift>> rewards;
    std::vector<Pack> packs;
};
