#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <map>

/// A hero that the player owns.
struct HeroInfo
{
    int32_t id = 0;                 // his unit type
    int64_t availableTimestamp = 0; // injured until this moment of server time
    int32_t level = 1;
    std::map<int32_t, int32_t> abilities; // levels by skill

    HeroInfo() = default;
    explicit HeroInfo(int32_t heroId) : id(heroId) {}
    explicit HeroInfo(const JsonValue& value) { FromJson(value); }

    /// Replaces the abilities; other missing members leave their fields alone.
    void FromJson(const JsonValue& value);
};

/// One offer of the tavern's shop.
struct HeroShopSlot
{
    int32_t id = 0;
    int32_t libId = 0;        // see Lib::HeroShopItem
    int32_t boughtAmount = 0; // chooses the price
    bool isSoldOut = false;
    bool isPurchasePending = false; // until the server sends the slots anew

    void FromJson(const JsonValue& value);
};
