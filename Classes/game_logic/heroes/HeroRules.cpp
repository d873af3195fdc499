#include "game_logic/heroes/HeroRules.h"

#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/army/UnitLib.h"

#include "schemas/skills_generated.h"
#include "schemas/units_generated.h"

bool HeroRules::IsOfKind(int unitId, bool eventHero)
{
    const Lib::Units::Type* type = UnitTable().GetUnitType(unitId);
    return type && type->hero() && type->hero()->eventHero() == eventHero;
}

std::optional<HeroRules::SkillPrice> HeroRules::GetSkillPrice(int skillId, int level)
{
    const Lib::Skill::Info* skill = HeroSkillTable().GetSkillInfo(skillId);
    const Lib::Skill::Level* record = skill ? Lib::AtLevel(skill->levels(), level) : nullptr;
    const Lib::Skill::LevelInfo* price = record ? record->upgrade() : nullptr;
    if (!price)
        return std::nullopt;
    return SkillPrice{{price->upgradeResourceId(), price->upgradeAmount()}, price->kind()};
}
