#include "game_logic/army/ResearchSubject.h"

#include "common/utils/MasterSLocator.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "schemas/buildings_generated.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"
#include "utils/Localization.h"

#include <algorithm>

std::string ResearchSubject::GetName() const
{
    return tr((IsSpell() ? "T_SPELL_" : "T_UNIT_") + std::to_string(id));
}

int ResearchSubject::GetLevel() const
{
    return IsSpell() ? Spells().GetSpellLevel(id) : Units().GetLevel(id);
}

bool ResearchSubject::IsAtMaxLevel() const
{
    return GetLevel() >= (IsSpell() ? Spells().GetMaxLevel(id) : Units().GetMaxLevel(id));
}

bool ResearchSubject::IsAvailable() const
{
    return GetLevel() < (IsSpell() ? Spells().GetMaxAvailableLevel(id) : Units().GetMaxAvailableLevel(id));
}

ResourceMap ResearchSubject::GetCost() const
{
    return IsSpell() ? Spells().GetResearchCost(id) : Units().GetResearchCost(id);
}

int64_t ResearchSubject::GetTime() const
{
    return IsSpell() ? Spells().GetResearchTime(id) : Units().GetResearchTime(id);
}

int ResearchSubject::GetRequiredLevelOf(int buildingType) const
{
    for (const Lib::Buildings::Level* level : Lib::Each(BuildingTable().GetBuildingLevels(buildingType)))
        for (const Lib::Buildings::Unlock* unlock : Lib::Each(IsSpell() ? level->spellUnlocks() : level->unitUnlocks()))
            if (unlock->id() == id && unlock->level() > GetLevel())
                return level->level();
    return 0;
}

const ResearchInfo* FindRunningResearch(int buildingId)
{
    const ResearchManager& research = *Sl::Get<ResearchManager>();
    return research.GetTimeLeft(buildingId) > 0 ? research.GetResearchInfo(buildingId) : nullptr;
}

int GetResearchTime(ResearchType type, int id, int level)
{
    const ResearchSubject subject{type, id};
    level = std::max(level ? level : subject.GetLevel(), 1);
    const auto timeOf = [](const auto* record) { return record ? int(record->researchTime()) : 0; };
    return subject.IsSpell() ? timeOf(SpellTable().GetSpellLevel(id, level))
                             : timeOf(UnitTable().GetUnitLevel(id, level));
}
