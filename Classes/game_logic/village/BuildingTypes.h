#pragma once

/// The building types that the game knows by their ids.
namespace BuildingTypes
{
constexpr int c_castle = 1;
constexpr int c_barracks = 6;
constexpr int c_forge = 9; // researches units
constexpr int c_wall = 11;
constexpr int c_clanHouse = 17;
constexpr int c_tavern = 19;
constexpr int c_spellHouse = 20;
constexpr int c_secondBarracks = 33;
constexpr int c_artefactsHouse = 37;
constexpr int c_citadel = 147;
/// From here on: what stands beside every village and can't be moved.
constexpr int c_firstLandmark = 1000;
} // namespace BuildingTypes
