#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "server/data/GameData.h"
#include "server/state/Player.h"

namespace server
{

/// Writes what the battle simulation is told: plain lines of a word and whole numbers. Its class Config lists them.
class BattleText
{
public:
    BattleText(const GameData& data, std::string_view type, int seconds);

    void Score(int won, int lost) { Line("score", {won, lost}); }

    /// The village with what each building holds of the loot.
    void Village(const std::vector<Building>& buildings, const Amounts& loot);

    /// Skills are levels by id; a unit has those of its own level anyway.
    void Unit(std::string_view kind, int typeId, int level, int count, int army, std::map<int, int> skills = {});
    void Spell(int typeId, int level, int count, int army, int price);
    void Cost(const Amounts& cost);
    void Star(int star, const Amounts& brings);

    /// Both armies, the heroes that are well, and the alliance's help, as strong as the player's boosts make them.
    void ArmiesOf(const Player& player, int64_t now);

    const std::string& Text() const { return m_text; }

private:
    void Line(std::string_view word, std::initializer_list<int64_t> numbers);
    void Defence(const Building& building, const BuildingType& type, const BuildingLevel& level);
    void Skill(int id, const SkillPower& power);
    void Effects(const std::vector<BattleEffect>& effects);
    double Boosted(const UnitType& unit, std::string_view what) const;

    const GameData& m_data;
    std::vector<const Json*> m_boosts; // the attacker's, as the library has them
    std::string m_text;
};

/// Whether a boost that the player holds acts in his next attack.
bool ActsInBattle(const GameData& data, const Boost& boost, int64_t now);

} // namespace server
