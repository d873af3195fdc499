#pragma once

#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

namespace Lib
{
namespace Skill
{
// schemas/skills_generated.h
struct Info;
struct Level;
struct Skills;
struct Type;
} // namespace Skill

/// The skills of heroes, and the icons and skins that abilities give to units.
class HeroSkillLib
{
public:
    /// What shows of a unit's abilities.
    struct UnitAbilityVisual
    {
        bool hasIcon = false;
        int32_t skin = 0; // 0: none
        // Looked for only when no skill gives both.
        int32_t diamondId = 0;      // -1: there is none
        int32_t diamondAbility = 0; // the skill that it brings
    };

    HeroSkillLib();

    // Null, 0 or false after a report when there is no such skill or level. Levels count from 1.

    const Skill::Info* GetSkillInfo(int skill) const;
    const Skill::Type* GetSkillType(int skill) const;
    const Skill::Level* GetSkillLevel(int skill, unsigned level) const;
    int GetMaxSkillLevel(int skill) const;
    bool IsAnimated(int skill) const;
    int GetHeroForSkill(int skill) const;
    bool IsFirstSkill(int skill) const;
    /// The tier of the skill's hero.
    int GetSkillTier(int skill) const;

    /// Skills and their kinds, by kind.
    std::vector<std::pair<int, int>> GetSkillListForHero(int hero) const;

    // Without a level, that of the player's units counts.

    const UnitAbilityVisual& GetAbilityVisualForUnit(int unit, int level) const;
    bool HasSkillIcon(int unit, int level) const { return GetAbilityVisualForUnit(unit, level).hasIcon; }
    bool HasSkillIcon(int unit) const;
    int GetUnitSkin(int unit, int level) const;
    int GetUnitSkin(int unit) const;

private:
    UnitAbilityVisual FindVisual(int unit, int level) const;

    FlatRoot<Skill::Skills> m_file;
    mutable std::map<std::pair<int, int>, UnitAbilityVisual> m_visuals; // by unit and level
};
} // namespace Lib

inline const Lib::HeroSkillLib& HeroSkillTable()
{
    return *Lib::Loc::Get<Lib::HeroSkillLib>();
}
