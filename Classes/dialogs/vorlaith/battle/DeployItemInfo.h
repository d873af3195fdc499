#pragma once

#include "battle_logic/DeployMode.h"
#include "common/utils/Signals.h"

#include <memory>
#include <string>
#include <vector>

/// Something that the attacker can send into the battle. Who changes a field fires `changed`.
struct DeployItemInfo
{
    DeployItemInfo(DeployMode mode, int typeId, int level, int army, std::string icon, int amount)
        : mode(mode),
          typeId(typeId),
          level(level),
          army(army),
          icon(std::move(icon)),
          amount(amount)
    {
    }

    DeployMode mode;
    int typeId;        // 0 for the alliance's units
    int level;         // of units and heroes
    int army;          // below 1: outside the armies
    std::string icon;  // the picture's name without its size
    int amount;        // left to deploy
    int bought = 0;    // of the amount, in this battle
    int price = 0;     // of one more, in premium currency; 0: not for sale
    int starmoney = 0; // what the player has to pay it with
    bool selected = false;
    Signal<> changed;
};

using DeployItemPtr = std::shared_ptr<DeployItemInfo>;
using DeployItems = std::vector<DeployItemPtr>;

/// The icon of the alliance's units.
inline constexpr char c_clanUnitsIcon[] = "UnitClanIcon";
