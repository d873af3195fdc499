#include "game_logic/army/Army.h"

#include "common/utils/Find.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"

#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>
#include <cmath>

const ArmyItemInfo& ArmyTypeInfo::Get(int typeId) const
{
    return utils::FindOrDefault(m_items, typeId);
}

bool ArmyTypeInfo::Set(int typeId, const ArmyItemInfo& item)
{
    const ArmyItemInfo before = Get(typeId);
    if (item.count <= 0 && item.missing <= 0)
    {
        m_items.erase(typeId);
        std::erase(m_order, typeId);
    }
    else if (m_items.insert_or_assign(typeId, item).second)
        m_order.push_back(typeId);
    m_capacities.reset();

    const bool listsChanged = (before.count > 0) != (item.count > 0) || (before.missing > 0) != (item.missing > 0);
    if (listsChanged)
        Fill();
    return listsChanged;
}

void ArmyTypeInfo::Fill()
{
    m_present.clear();
    m_replenish.clear();
    for (const int typeId : m_order)
    {
        if (Get(typeId).count > 0)
            m_present.push_back(typeId);
        if (Get(typeId).missing > 0)
            m_replenish.push_back(typeId);
    }
}

int ArmyTypeInfo::GetCapacity(int typeId, bool isSpell)
{
    if (isSpell)
    {
        const Lib::Spell::Type* spell = SpellTable().GetSpellType(typeId);
        return spell ? int(spell->capacity()) : 0;
    }
    const Lib::Units::Type* unit = UnitTable().GetUnitType(typeId);
    return unit ? unit->slots() : 0;
}

const ArmyTypeInfo::Capacities& ArmyTypeInfo::GetCapacities() const
{
    if (m_capacities)
        return *m_capacities;
    Capacities sums;
    for (const int typeId : m_present)
    {
        const int slots = GetCapacity(typeId, m_isSpell);
        sums.current += Get(typeId).count * slots;
        sums.ready += Get(typeId).ready * slots;
    }
    return m_capacities.emplace(sums);
}

int ArmyTypeInfo::GetTrainingTime(int typeId, bool isSpell)
{
    return isSpell ? int(Spells().GetCraftingTime(typeId)) : Units().GetHireTime(typeId, true);
}

int ArmyTypeInfo::GetQueueTime() const
{
    int seconds = 0;
    for (const int typeId : m_present)
    {
        if (const int waiting = Get(typeId).Queued() - (typeId == active.typeId); waiting > 0)
            seconds += waiting * GetTrainingTime(typeId, m_isSpell);
    }
    return seconds;
}

int ArmyTypeInfo::GetReplenishTime() const
{
    int seconds = 0;
    for (const int typeId : m_replenish)
        seconds += Get(typeId).missing * GetTrainingTime(typeId, m_isSpell);
    return seconds;
}

ArmyState Army::GetState() const
{
    if (units.active.typeId <= 0 && spells.active.typeId <= 0)
        return ArmyState::Idle;
    return units.active.endTs > 0 || spells.active.endTs > 0 ? ArmyState::Training : ArmyState::Waiting;
}

// In single precision, as the server counts.
int64_t TrainingBoost::GetDuration(int64_t work, int64_t start) const
{
    if (start < 1 || end <= start)
        return work;
    const int64_t rest = end - start;
    if (const auto boostedWork = int64_t(float(rest) / modifier); rest < work && boostedWork < work)
        return rest + work - boostedWork;
    return int64_t(std::ceil(modifier * float(work)));
}

int64_t TrainingBoost::GetWork(int64_t from, int64_t to) const
{
    const int64_t boosted = std::max<int64_t>(std::min(to, end) - from, 0);
    return to - from - boosted + int64_t(float(boosted) / modifier);
}
