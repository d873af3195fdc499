#include "consumables/ConsumablesLib.h"

#include "common/utils/Assert.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "utils/RequirementUtils.h"

#include "schemas/consumables_generated.h"

namespace Lib
{
Consumables::Consumables() : m_file("flat/consumables.fl", "consumables", nullptr, false) {}

const Consumable::Type* Consumables::GetType(int typeId) const
{
    return QX_ASSERT(typeId > 0, "typeId(%i) should be > 0", typeId) ? AtLevel(GetAllTypes(), typeId) : nullptr;
}

const flatbuffers::Vector<const Consumable::Type*>* Consumables::GetAllTypes() const
{
    return Init() ? m_file.Get()->types() : nullptr;
}

const flatbuffers::Vector<int32_t>* Consumables::GetSortOrder() const
{
    return Init() ? m_file.Get()->sortOrder() : nullptr;
}

bool Consumables::IsAvailable() const
{
    return Init() && utils::requirements::MeetsRequirements(m_file.Get()->requirements());
}
} // namespace Lib
