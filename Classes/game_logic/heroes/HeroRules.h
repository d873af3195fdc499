#pragma once

#include "game_logic/economy/Gift.h"

#include <optional>

/// What the design data says about heroes and their skills.
namespace HeroRules
{
/// Whether the unit type is an event's hero, or else one of the tavern. False for what is no hero at all.
bool IsOfKind(int unitId, bool eventHero);

struct SkillPrice
{
    CostPair cost;
    int heroLevel = 0; // that it takes
};

/// Of reaching a level; nothing when the skill has no such level.
std::optional<SkillPrice> GetSkillPrice(int skillId, int level);
} // namespace HeroRules
