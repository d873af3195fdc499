/*
 * Loads the resource types and the price lists, and builds a fixed set of shop packs that doesn't
 * depend on the config. Loading starts by emptying the tables, so nothing from an earlier load
 * remains. The lookups that return references fall back to static empty objects, which keeps the
 * result valid even for an unknown id. Decors are linked to resources through the group and usage
 * of a type.
 */
#include "game_logic/gamelib/economy/ResourceLib.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"

#include <algorithm>

namespace Lib
{
void ResourceLib::LoadFromJson(const JsonValue& root)
{
    m_types.clear();
    JsonHelper::EnumerateArr(root, "resource", [this](uint64_t, const JsonValue& value) { ReadType(value); });
    // Has to follow the reading, because it overrides whatever group the config gave. It also
    // creates the entry if the config has none.
    m_types[c_resourceStarMoney].group = RewardSubtype::Starmoney;
    MakePacks();

    const JsonValue& rule = JsonHelper::GetValue(root, "rule");
    m_crystalCoefficients.clear();
    m_amountCoefficients.clear();
    JsonHelper::ReadNumbers(rule, "resourcesCrystalCoefficient", m_crystalCoefficients);
    JsonHelper::ReadNumbers(rule, "resourcesAmountCoefficient", m_amountCoefficients);
}

void ResourceLib::ReadType(const JsonValue& value)
{
    int32_t id = 0;
    if (!JsonHelper::ReadInt(value, "id", id))
        return;
    ResourceType& type = m_types[id];
    JsonHelper::ReadInt(value, "cap", type.cap);
    JsonHelper::ReadInt(value, "usage", type.usage);
    int32_t group = -1;
    JsonHelper::ReadInt(value, "group", group);
    // The range is checked before the cast, so a missing group (-1) or an unknown one leaves the
    // type's group as it was.
    if (group >= int(RewardSubtype::MIN) && group <= int(RewardSubtype::MAX))
        type.group = RewardSubtype(group);
}

// Makes three packs for each of three resources, with ids from 0 to 8 in that order. The second
// one for resource 2 gets id 4, index 1 and the name "bread_2".
void ResourceLib::MakePacks()
{
    static constexpr std::pair<int32_t, const char*> c_resources[] = {{1, "coins_"}, {2, "bread_"}, {26, "sand_"}};
    m_resourcePacks.clear();
    for (const auto& [resourceId, prefix] : c_resources)
    {
        for (int32_t index = 0; index < 3; ++index)
            m_resourcePacks.push_back(
                {int32_t(m_resourcePacks.size()), index, resourceId, prefix + std::to_string(index + 1)});
    }
}

const ResourceType& ResourceLib::GetResourceType(int32_t id) const
{
    static const ResourceType c_unknown;
    const auto found = m_types.find(id);
    // The assert also yields its condition, so the iterator is only followed when the type was
    // found.
    return QX_ASSERT(found != m_types.end(), "No such resource id %d", id) ? found->second : c_unknown;
}

// Usage means a building type only for the group BuildingResource; for other groups it is ignored
// here.
int32_t ResourceLib::GetDecorIdByResourceId(int32_t id) const
{
    const auto found = m_types.find(id);
    const bool standsForDecor = found != m_types.end() && found->second.group == RewardSubtype::BuildingResource;
    return standsForDecor ? found->second.usage : -1;
}

int32_t ResourceLib::GetResourceIdByDecorId(int32_t typeId) const
{
    // The map is ordered by id, so the lowest matching id is returned.
    for (const auto& [id, type] : m_types)
    {
        if (type.group == RewardSubtype::BuildingResource && type.usage == typeId)
            return id;
    }
    return 0;
}

const ResourcePack& ResourceLib::GetResourcePack(int32_t id) const
{
    static const ResourcePack c_none;
    const auto it = std::find_if(m_resourcePacks.begin(), m_resourcePacks.end(),
                                 [id](const ResourcePack& pack) { return pack.id == id; });
    return QX_ASSERT(it != m_resourcePacks.end(), "Resource pack id %d not found", id) ? *it : c_none;
}
} // namespace Lib
