#include "server/players/Prepared.h"

#include <algorithm>

#include "server/rules/Means.h"

namespace server
{

namespace
{

/// A hero as far as the tavern teaches him, or a beginner of the second level. Each skill is as high as he is allowed.
Hero MakeHero(const GameData& data, const UnitType& type, int level)
{
    Hero hero{.id = type.id, .level = level};
    for (const auto& [skillId, skill] : data.skills)
    {
        if (skill.heroId != type.id || skill.unitVisual)
            continue;
        const auto allowed =
            std::ranges::count_if(skill.powers, [&](const SkillPower& power) { return power.kind <= level; });
        hero.abilities[skillId] = static_cast<int>(allowed);
    }
    return hero;
}

/// The largest has all of them, the others the first one, who can rise. There are no stones beyond what that takes.
void AddHeroes(Turn& turn, Growth growth)
{
    constexpr int c_firstGroup = 11, c_lastGroup = 13; // of stones
    const GameData& data = turn.game.data;
    Player& player = turn.player;
    for (const Json& resource : Items(data.library, "resource"))
        if (const int64_t group = Int(resource, "group"); group >= c_firstGroup && group <= c_lastGroup)
            player.resources.erase(static_cast<int>(Int(resource, "id")));
    const auto hold = [&](const Amounts& stones) {
        for (const auto& [id, amount] : stones)
            player.resources[id] = std::max(player.resources[id], amount);
    };
    for (const auto& [id, top] : MeansOf(data, player).unitLevels)
    {
        const UnitType* type = data.Unit(id);
        if (!type || !type->isHero || (growth != Growth::Largest && !player.heroes.empty()))
            continue;
        const int most = std::min(top, static_cast<int>(type->levels.size()));
        const Hero& hero =
            player.heroes.emplace_back(MakeHero(data, *type, growth == Growth::Largest ? most : std::min(most, 2)));
        hold(type->Level(std::min(hero.level + 1, static_cast<int>(type->levels.size())))->heroCost);
        for (const auto& [skillId, level] : hero.abilities)
            if (level > 0)
                hold(data.skills.at(skillId).levels[static_cast<size_t>(level) - 1]);
    }
}

const Preparation c_heroes("heroes", AddHeroes);

} // namespace

} // namespace server
