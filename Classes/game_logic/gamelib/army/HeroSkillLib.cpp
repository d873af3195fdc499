/*
 * Answers questions about skills from a flat data file, and works out which icon and skin a unit
 * shows. The queries for a single skill go through GetSkillInfo, which reports an unknown skill,
 * and they turn its null into null, 0 or false. A unit's look is put together by FindVisual, from
 * the abilities of its level, then from skills marked as unitVisual, then from a diamond, and is
 * cached by unit and level. The tier of a skill and the abilities of a unit come from UnitTable,
 * the player's levels and diamonds from GetPlayerView.
 */
#include "game_logic/gamelib/army/HeroSkillLib.h"

#include "common/utils/Assert.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/PlayerView.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"

#include "schemas/skills_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>

namespace Lib
{
namespace
{
constexpr int c_firstSkillKinds = 11; // kinds below are first skills

// A missing level or upgrade also gives 0, so GetSkillListForHero sorts such a skill as kind 0
// instead of dropping it.
int KindOf(const Skill::Level* level)
{
    return level && level->upgrade() ? level->upgrade()->kind() : 0;
}

/// Takes what a skill shows. True when nothing is left to look for.
bool AddVisual(HeroSkillLib::UnitAbilityVisual& visual, const Skill::Type& type)
{
    // A later skin replaces an earlier one, while an icon once found stays. Skin 3 without an
    // icon, followed by an icon without a skin, gives both and ends the search.
    if (type.skin() != 0)
        visual.skin = type.skin();
    visual.hasIcon |= type.hasIcon();
    return visual.hasIcon && visual.skin > 0;
}
} // namespace

HeroSkillLib::HeroSkillLib() : m_file("flat/skills.fl", "skillData") {}

const Skill::Info* HeroSkillLib::GetSkillInfo(int skill) const
{
    const Skill::Skills* file = m_file.Get();
    if (!file)
        return nullptr;
    const Skill::Info* info = FindSorted(file->skills(), skill, &Skill::Info::id);
    QX_ASSERT(info, "HeroSkillLib: no flat data for skill %i", skill);
    return info;
}

const Skill::Type* HeroSkillLib::GetSkillType(int skill) const
{
    const Skill::Info* info = GetSkillInfo(skill);
    return info ? info->type() : nullptr;
}

const Skill::Level* HeroSkillLib::GetSkillLevel(int skill, unsigned level) const
{
    const Skill::Info* info = GetSkillInfo(skill);
    if (!info)
        return nullptr;
    const Skill::Level* record = AtLevel(info->levels(), int(level));
    QX_ASSERT(record, "HeroSkillLib: no flat data levels for skill %i level %i", skill, int(level));
    return record;
}

int HeroSkillLib::GetMaxSkillLevel(int skill) const
{
    const Skill::Info* info = GetSkillInfo(skill);
    // Levels count from 1, so the number of records is also the highest level.
    return info && info->levels() ? int(info->levels()->size()) : 0;
}

bool HeroSkillLib::IsAnimated(int skill) const
{
    const Skill::Type* type = GetSkillType(skill);
    return type && type->animated();
}

int HeroSkillLib::GetHeroForSkill(int skill) const
{
    const Skill::Type* type = GetSkillType(skill);
    return type ? type->heroId() : 0;
}

bool HeroSkillLib::IsFirstSkill(int skill) const
{
    // KindOf won't do here: its 0 for missing data is below the limit and would pass for a first
    // skill, while missing data has to give false.
    const Skill::Level* level = GetSkillLevel(skill, 1);
    return level && level->upgrade() && level->upgrade()->kind() < c_firstSkillKinds;
}

int HeroSkillLib::GetSkillTier(int skill) const
{
    const Skill::Type* type = GetSkillType(skill);
    // The tier is kept with the hero's unit type, not with the skill. A gap on the way from skill
    // to hero data is reported and gives 0.
    const Units::Type* hero = type ? UnitTable().GetUnitType(type->heroId()) : nullptr;
    return QX_ASSERT(hero && hero->hero(), "Skill(%d) tier not found", skill) ? hero->hero()->tier() : 0;
}

std::vector<std::pair<int, int>> HeroSkillLib::GetSkillListForHero(int hero) const
{
    std::vector<std::pair<int, int>> skills;
    const Skill::Skills* file = m_file.Get();
    if (!file)
        return skills;
    for (const Skill::Info* info : *file->skills())
    {
        // Skills with unitVisual stay out of the list; FindVisual reads the unit's look from them.
        if (info->type() && info->type()->heroId() == hero && !info->type()->unitVisual())
            skills.emplace_back(info->id(), KindOf(AtLevel(info->levels(), 1)));
    }
    // Stable, so that skills of the same kind keep their order in the file.
    std::stable_sort(skills.begin(), skills.end(),
                     [](const auto& left, const auto& right) { return left.second < right.second; });
    return skills;
}

const HeroSkillLib::UnitAbilityVisual& HeroSkillLib::GetAbilityVisualForUnit(int unit, int level) const
{
    // Levels below 1 share the entry of level 1.
    const std::pair key(unit, std::max(level, 1));
    auto found = m_visuals.find(key);
    // Adding to a std::map doesn't move its other entries, so references handed out earlier stay
    // valid.
    if (found == m_visuals.end())
        found = m_visuals.emplace(key, FindVisual(key.first, key.second)).first;
    return found->second;
}

HeroSkillLib::UnitAbilityVisual HeroSkillLib::FindVisual(int unit, int level) const
{
    UnitAbilityVisual visual;
    const Units::Level* record = UnitTable().GetUnitLevel(unit, level);
    if (record && record->abilities())
    {
        for (const Units::LevelAbility* ability : *record->abilities())
        {
            const Skill::Type* type = GetSkillType(ability->id());
            if (type && AddVisual(visual, *type))
                return visual;
        }
    }
    // Fills in what the abilities left open. The visual keeps what it has, so a skin found above
    // can be joined by an icon from here.
    if (const Skill::Skills* file = m_file.Get())
    {
        for (const Skill::Info* info : *file->skills())
        {
            const Skill::Type* type = info->type();
            if (type && type->heroId() == unit && type->unitVisual() && AddVisual(visual, *type))
                return visual;
        }
    }
    // Reached only while the icon or the skin is still missing. The diamond goes in by its ids
    // alone; it never sets hasIcon or skin.
    visual.diamondId = GetPlayerView().GetAbilityDiamond(unit);
    if (visual.diamondId > 0)
        visual.diamondAbility = DiamondTable().GetAbilityId(visual.diamondId);
    return visual;
}

bool HeroSkillLib::HasSkillIcon(int unit) const
{
    return HasSkillIcon(unit, GetPlayerView().GetUnitLevel(unit));
}

int HeroSkillLib::GetUnitSkin(int unit, int level) const
{
    const UnitAbilityVisual& visual = GetAbilityVisualForUnit(unit, level);
    if (visual.skin > 0)
        return visual.skin;
    // The diamond's level is asked for on each call and isn't part of the cached visual, so the
    // skin shows as soon as the level reaches 1.
    if (visual.diamondAbility <= 0 || GetPlayerView().GetDiamondLevel(visual.diamondId) < 1)
        return 0;
    const Skill::Type* ability = GetSkillType(visual.diamondAbility);
    return ability ? ability->skin() : 0;
}

int HeroSkillLib::GetUnitSkin(int unit) const
{
    return GetUnitSkin(unit, GetPlayerView().GetUnitLevel(unit));
}
} // namespace Lib
