#pragma once

#include <cstdint>
#include <map>

#include "server/data/GameData.h"
#include "server/state/Player.h"

namespace server
{

/// What a boost raises. The bits are those of its kinds, which the battle simulation defines.
enum class Stat : uint32_t
{
    Attack = 1u << 29,
    Health = 1u << 30,
};

/// All that the player has of one template of boosts.
struct HeldBoost
{
    uint32_t kinds = 0;
    double gain = 0; // 0.05 is five percent
};

/// By template id, which is how the game finds a boost's picture and text.
using HeldBoosts = std::map<int, HeldBoost>;

/// How much stronger a player's units, spells and buildings are in battle: by running boosts, perks, artefacts, relics
/// and diamonds. Gains add up.
class Strengths
{
public:
    /// Strengths without any boosts: robbers and lent units are as the library has them.
    explicit Strengths(const GameData& data) : m_data(&data) {}
    Strengths(const GameData& data, const Player& player, int64_t now);

    /// The boosts that act on a unit, spell or building. Diamonds aren't among them: the game adds those by itself.
    HeldBoosts On(const UnitType& unit) const;
    HeldBoosts On(const SpellType& spell) const;
    HeldBoosts On(const BuildingType& building) const;

    double Factor(const UnitType& unit, Stat stat) const
    {
        return Factor(On(unit), stat) + Diamonds(true, unit.id, stat);
    }
    double Factor(const SpellType& spell, Stat stat) const { return Factor(On(spell), stat); }
    double Factor(const BuildingType& building, Stat stat) const
    {
        return Factor(On(building), stat) + Diamonds(false, building.id, stat);
    }

    /// The skills that diamonds give a unit, as levels by id.
    std::map<int, int> Skills(const UnitType& unit) const;

    /// The gains of all boosts of the army, or of the village: what a battle compares.
    double Power(bool ofVillage) const;

private:
    static double Factor(const HeldBoosts& boosts, Stat stat);
    double Diamonds(bool isUnit, int target, Stat stat) const;

    const GameData* m_data;
    HeldBoosts m_boosts;
    std::map<int, int> m_diamonds; // levels by id
};

/// Whether a boost that the player holds acts in his next attack.
bool ActsInBattle(const GameData& data, const Boost& boost, int64_t now);

/// What the player's perks add to each purchase of premium currency; 0.05 is five percent.
double PremiumPerk(const GameData& data, const Player& player);

} // namespace server
