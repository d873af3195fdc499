#pragma once

#include <cstdint>

/// What the player wanted to do when something was missing.
enum class WantedActionType : int32_t
{
    None,
    BuildBuilding,
    UpgradeBuilding,
    DestroyBuilding,
    HealHero,
    BuyHeroSlot,
    TrainUnit,
    UpgradeUnit,
    ResearchUnit,
    CreateSpell,
    UpgradeSpell,
    ResearchSpell,
    BuyResourcePack10,
    BuyResourcePack50,
    BuyResourcePack100,
    BuyProtection,
    AccelerateArmy,
    ReplenishResources,
    CreateRelic,
    UpgradeRelic,
    BuyRelicChest,
    BuyBoost,
    CreateAlliance,
    BuyGift,
    EnterCitadel,
    StartPvP,
    SpinRoulette,
    CreateCharge,
    ChangeName,
    BuyCrusadeLot,
    BuyBattlePassResource
};

/// The parameters of an action that the player wanted.
enum class WantedParamType : int32_t
{
    None,
    Action,
    Id,
    Level,
    Amount,
    RequiredRubies,
    Queue,
    RequiredResources,
    Type
};

// The names that the server and analytics know; empty for unknown values.

const char* GetName(WantedActionType action);
const char* GetName(WantedParamType param);
