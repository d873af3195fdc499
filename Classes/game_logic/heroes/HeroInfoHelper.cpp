/*
 * Builds the display records of heroes: levels, top levels and the costs of the current and the
 * next step, for the hero and two of his skills. The data comes from the hero manager, the unit
 * manager and the skill rules. Helpers read the finished records from the hero manager's cache,
 * and their constructor and destructor keep its count of users.
 */
#include "game_logic/heroes/HeroInfoHelper.h"

#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/heroes/HeroManager.h"

#include "schemas/skills_generated.h"

namespace
{
constexpr CostPair c_nothingPaid{-1, 0};

/// Null after a report when the rules lack it.
const Lib::Skill::LevelInfo* FindSkillStep(int skillId, int level)
{
    const Lib::Skill::Level* record = HeroSkillTable().GetSkillLevel(skillId, unsigned(level));
    const Lib::Skill::LevelInfo* step = record ? record->upgrade() : nullptr;
    QX_ASSERT(step, "Cant find skill (%d) level (%d)", skillId, level);
    return step;
}

CostPair CostOf(const Lib::Skill::LevelInfo* step)
{
    return step ? CostPair{step->upgradeResourceId(), step->upgradeAmount()} : c_nothingPaid;
}
} // namespace

void HeroInfoHelper::HeroSkillInfo::CollectInfo(int skill, int heroId, bool owned)
{
    skillId = skill;
    level = owned ? Heroes().GetHeroSkillLevel(heroId, skill) : 0;
    maxLevel = HeroSkillTable().GetMaxSkillLevel(skill);
    // Level 0 has no step behind it. A level above the top is cut down to it, so that the lookup
    // finds a record.
    currentCost = level != 0 ? CostOf(FindSkillStep(skill, std::min(level, maxLevel))) : c_nothingPaid;

    // With a top level of 5, level 4 looks up 5, and so does level 5, which makes both costs equal
    // there.
    const Lib::Skill::LevelInfo* next = FindSkillStep(skill, std::min(level + 1, maxLevel));
    nextRequiredHeroLevel = next ? next->kind() : 0;
    nextCost = CostOf(next);
}

HeroInfoHelper::HeroInfo::HeroInfo(int heroId)
{
    const auto* heroes = Sl::Get<HeroManager>();
    const auto* units = Sl::Get<UnitManager>();
    const bool owned = heroes->IsUnlocked(heroId);
    level = owned ? heroes->GetLevel(heroId) : 0;
    maxLevel = units->GetMaxLevel(heroId);
    currentLevelCost =
        level != 0 ? units->GetHeroLevelRequiredResource(heroId, std::min(level, maxLevel)) : c_nothingPaid;
    // An unowned hero has level 0, so this is the cost of level 1.
    nextLevelCost = level < maxLevel ? units->GetHeroLevelRequiredResource(heroId, level + 1) : currentLevelCost;

    const auto skills = HeroSkillTable().GetSkillListForHero(heroId);
    // More than two skills are reported too, but the first two are still shown. With fewer, both
    // keep their defaults.
    QX_ASSERT(skills.size() == 2, "Incorrect non virtual skills amount(%d) for hero (%d)", int(skills.size()), heroId);
    if (skills.size() < 2)
        return;
    firstSkill.CollectInfo(skills[0].first, heroId, owned);
    secondSkill.CollectInfo(skills[1].first, heroId, owned);
}

HeroInfoHelper::HeroInfoHelper()
{
    // Copying is deleted, so each helper counts once here and at most once in the destructor.
    Heroes().IncHeroInfoHelperRef();
}

HeroInfoHelper::~HeroInfoHelper()
{
    if (auto* heroes = Sl::TryGet<HeroManager>()) // a view may outlive the game
        heroes->DecHeroInfoHelperRef();
}

const HeroInfoHelper::HeroInfo& HeroInfoHelper::GetHeroInfo(int heroId) const
{
    return Heroes().GetCachedHeroInfo(heroId);
}

Connectable<int>& HeroInfoHelper::GetHeroInfoChangedConnection() const
{
    return Heroes().GetHeroInfoChangedConnection();
}
