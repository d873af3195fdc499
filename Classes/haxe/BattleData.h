#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string_view>
#include <vector>

namespace Battle
{
enum class BattleType : int32_t
{
    Unknown,
    Pvp,
    Revenge,
    Mission,
    Bastion,
    Crusade
};

BattleType BattleTypeFromString(std::string_view name);

/// A rectangle of cells; the ends are the first column and row plus its size.
struct Region
{
    static Region FromSize(int32_t col, int32_t row, int32_t width, int32_t height);

    /// All four edges belong to it.
    bool Contains(float x, float y) const { return x >= col && x <= colEnd && y >= row && y <= rowEnd; }
    bool operator==(const Region&) const = default;

    int32_t col = 0;
    int32_t row = 0;
    int32_t colEnd = 0;
    int32_t rowEnd = 0;
};

/// How much stronger and richer a side's boosts make it, for display.
struct VisualBoost
{
    float power = 0;
    float resource = 0;
};

/// Amounts by id: of resources (0 is the premium currency) or spells.
using Amounts = std::map<int32_t, int32_t>;

/// Adds to an entry, which starts at 0. The sum stays within its type whatever a simulation sends.
void AddAmount(int32_t& sum, int32_t amount);

/// What the simulation made of a battle's configuration.
struct BattleData
{
    static constexpr int32_t c_columns = 62;

    /// Adds what the stars bring to both lists of resources.
    void AddStarsResource(int32_t id, int32_t amount);
    /// Sets the premium currency in both lists of resources. Does nothing for an amount below 1.
    void SetStarmoney(int32_t amount);

    std::vector<Region> regions;     // where the map has decor
    Amounts initialResources;        // at stake
    Amounts baseResources;           // the same without boosts
    std::set<int32_t> blockingCells; // column + row * c_columns: nobody is deployed there
    VisualBoost attackerVisualBoost;
    VisualBoost defenderVisualBoost;
    BattleType type = BattleType::Unknown;
};
} // namespace Battle
