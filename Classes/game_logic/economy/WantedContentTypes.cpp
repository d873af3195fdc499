/*
 * Maps each enum value to the string that stands for it with the server and analytics, by its
 * position in a table.
 */
#include "game_logic/economy/WantedContentTypes.h"

#include "utils/EnumNames.h"

const char* GetName(WantedActionType action)
{
    // The enumerators count from 0, so the entries must keep the header's order: TrainUnit is 6
    // and finds "trainUnit", the seventh. An enumerator added in the middle needs its string at
    // the same place, or the later ones get wrong names.
    static constexpr std::array names = {
        "none",
        "buildBuilding",
        "upgradeBuilding",
        "destroyBuilding",
        "healHero",
        "ATBuyHeroSlot",
        "trainUnit",
        "upgradeUnit",
        "researchUnit",
        "ATCreateSpell",
        "ATUpgradeSpell",
        "ATResearchSpell",
        "buyResourcePack10",
        "buyResourcePack50",
        "buyResourcePack100",
        "buyProtection",
        "ATAccelerateArmy",
        "replenishResources",
        "createRelic",
        "upgradeRelic",
        "buyRelicChest",
        "buyBoost",
        "createAlliance",
        "byeGift",
        "enterCitadel",
        "startPvP",
        "ATSpinRoulette",
        "ATCreateCharge",
        "ATChangeName",
        "ATBuyCrusadeLot",
        "ATBuyBattlePassResource",
    };
    return NameOf(names, action);
}

const char* GetName(WantedParamType param)
{
    // The same order rule holds here: Type is 8, the ninth entry.
    static constexpr std::array names = {
        "none", "action", "id", "level", "amount", "required_rubies", "queue", "required_resources", "type",
    };
    return NameOf(names, param);
}
