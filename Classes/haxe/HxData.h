#pragma once

#include <cstdint>
#include <string>

/// What the battle simulation says about itself: the version of its rules, and the bits of the flag words of boosts.
struct HxData
{
    /// Whether a battle that was fought under these numbers can still be replayed.
    bool CanReplay(int32_t major, int32_t minor) const { return major == majorVersion && minor <= minorVersion; }

    std::string battleVersion = "6565f1e1735b683abf7de0dd8bd930dc95a2909c"; // goes to the server with each start

    int32_t afBoostBuilding = INT32_MIN;
    int32_t afBoostHealth = 0x40000000;
    int32_t afBoostAttack = 0x20000000;
    int32_t cfDataMask = 0xFFF; // where a custom boost carries its value
    int32_t cfBonusResources = 0x10000;

    // Whom a boost affects: buildings, spells, units.
    int32_t afbWall = 0x10000;
    int32_t afbDefense = 0x20000;
    int32_t afbStorage = 0x40000;
    int32_t afSpell = 1;
    int32_t afuFactionLife = 2;
    int32_t afuFactionChaos = 4;
    int32_t afuFactionSand = 8;
    int32_t afuMovementAir = 0x10;
    int32_t afuMovementGround = 0x20;
    int32_t afuRanged = 0x40;
    int32_t afuMelee = 0x80;
    int32_t afuHero = 0x100;

    int32_t afBoostDefensive = 0x10000000;
    int32_t afBoostCustom = 0x08000000;

    // The simulation never sends these two.
    int32_t afbTrap = 0x80000;
    int32_t afbNotTrap = 0x100000;

    int32_t majorVersion = 6;
    int32_t minorVersion = 1;
};
