#pragma once

#include "game_logic/economy/Gift.h"

#include "schemas/rewards_generated.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Lib
{
struct ResourceType
{
    int64_t cap = 0;
    RewardSubtype group = RewardSubtype::Resource; // what rewards of it count as
    int32_t usage = 0;                             // of a resource that stands for a decor: the decor's building type
};

/// A fill-up of one resource that the shop sells.
struct ResourcePack
{
    int32_t id = 0;
    int32_t index = 3; // 0 to 2: for a tenth, a half, all of the store
    int32_t resourceId = -1;
    std::string name;
};

/// The resources, their packs, and their price in premium currency.
class ResourceLib
{
public:
    void LoadFromJson(const JsonValue& root);

    const std::map<int32_t, ResourceType>& GetResourceTypes() const { return m_types; }
    /// A plain resource after a report when there is none.
    const ResourceType& GetResourceType(int32_t id) const;
    /// The building type that the resource stands for, or -1.
    int32_t GetDecorIdByResourceId(int32_t id) const;
    /// The first resource that stands for the building type, or 0.
    int32_t GetResourceIdByDecorId(int32_t typeId) const;

    const std::vector<ResourcePack>& GetResourcePacks() const { return m_resourcePacks; }
    /// An empty pack after a report when there is none.
    const ResourcePack& GetResourcePack(int32_t id) const;

    /// Prices in premium currency, each for the amount at the same position of the second list, which ascends.
    const std::vector<int64_t>& GetResourcesCrystalCoefficient() const { return m_crystalCoefficients; }
    const std::vector<int64_t>& GetResourcesAmountCoefficient() const { return m_amountCoefficients; }

private:
    void ReadType(const JsonValue& value);
    void MakePacks();

    std::map<int32_t, ResourceType> m_types;
    std::vector<ResourcePack> m_resourcePacks;
    std::vector<int64_t> m_crystalCoefficients;
    std::vector<int64_t> m_amountCoefficients;
};
} // namespace Lib
