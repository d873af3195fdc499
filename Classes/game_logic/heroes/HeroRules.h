#pragma once

#include "game_logic/economy/Gift.h"

#include <optional>

/// What the design data says about heroes and their skills.
namespace HeroRules
{
/// Whether the unit type is a hero of the kind asked for: an event's or the tavern's. False for what is no hero.
bool IsOfKind(int unitId, bool eventHero);

struct SkillPrice
{
    CostPair cost;
    int heroLevel = 0; // that it takes
};

/// The price of raising a skill to a level; nothing when the skill has no such level.
std::optional<SkillPrice> GetSkillPrice(int skillId, int level);
} // namespace HeroRules
