#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "server/data/GameData.h"
#include "server/rules/Strengths.h"

namespace server
{

// The version of the battle rules that new battles are fought by, and replays belong to. The minor number never falls.
constexpr int c_majorRules = 6;
constexpr int c_minorRules = 4;

/// Whether destroying the building counts for the attacker. Scenery, walls and traps don't.
bool CountsInBattle(const BuildingType& type);
bool IsTrap(const BuildingType& type);

/// Writes what the battle simulation is told: plain lines of a word and whole numbers. Its class Config lists them.
class BattleText
{
public:
    BattleText(const GameData& data, std::string_view type, int seconds);

    /// What the attacker wins or loses, and what the defender has to lose.
    void Score(int64_t won, int64_t lost, int64_t held) { Line("score", {won, lost, held}); }

    /// The village with what each building holds of the loot.
    void Village(const std::vector<Building>& buildings, const Amounts& loot);
    /// Writes a player's village, as strong as his boosts and diamonds make it.
    void VillageOf(const Player& player, const Amounts& loot, int64_t now);

    /// Skills are levels by id; a unit has those of its own level anyway.
    void Unit(std::string_view kind, int typeId, int level, int count, int army, std::map<int, int> skills = {});
    void Spell(int typeId, int level, int count, int army, int price);
    void Cost(const Amounts& cost);
    void Star(int star, const Amounts& brings);

    /// Writes the player's heroes that are well. They, and the units and spells written after them, are as strong as
    /// his boosts and diamonds make them.
    void HeroesOf(const Player& player, int64_t now);
    /// Both armies, the heroes that are well, and the alliance's help, as strong as his boosts and diamonds make them.
    void ArmiesOf(const Player& player, int64_t now);

    const std::string& Text() const { return m_text; }

private:
    void Line(std::string_view word, std::initializer_list<int64_t> numbers);
    /// Damage a second may have a fraction, or small bonuses and slow shots would be rounded away.
    void Attack(int64_t range, double damage, double loadingTime, double splash, int reaches = 2);
    void Defence(const Building& building, const BuildingType& type, const BuildingLevel& level);
    void Skill(int id, const SkillPower& power);
    void Effects(const std::vector<BattleEffect>& effects);

    const GameData& m_data;
    Strengths m_attacker;
    Strengths m_defender;
    std::string m_text;
};

} // namespace server
