/*
 * Chooses how many particles a collected farm sends out. Loading may replace the table of counts;
 * a question then turns the collected amount into a share of the building's capacity and the share
 * into a place in that table.
 */
#include "game_logic/gamelib/StorageViewLib.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/ResourceCollectinInfo.h"
#include "game_logic/village/map/Map.h"

#include "schemas/buildings_generated.h"

namespace Lib
{
void StorageViewLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& settings = JsonHelper::GetValue(JsonHelper::GetValue(root, "rule"), "StorageViewSettings");
    JsonHelper::ReadInt(settings, "FarmParticleSpeed", m_farmParticleSpeed);

    std::vector<int> counts;
    JsonHelper::EnumerateArr(settings, "ParticleCount", [&](uint64_t, const JsonValue& count) {
        counts.push_back(JsonHelper::ReadInt<int>(count));
    });
    // Both lookups need at least one entry, so an empty list leaves the old table.
    if (!counts.empty())
        m_particleCounts = std::move(counts);
}

int StorageViewLib::GetFarmParticleCount(int64_t amount, int64_t capacity) const
{
    // No capacity, or an amount that reaches it, counts as full.
    const double share = amount < capacity && capacity != 0 ? double(amount) / double(capacity) : 1;
    // With the nine default counts, 50 of 100 gives 0.5 * 8 = 4 and so 5 particles; the last entry
    // needs a full share.
    return m_particleCounts[size_t(std::clamp(share, 0.0, 1.0) * double(m_particleCounts.size() - 1))];
}

int StorageViewLib::GetFarmParticleCount(const ResourceCollectinInfo& collected) const
{
    const std::shared_ptr<GameCore::Map> map = gc()->GetHomeMap();
    const auto building = map ? map->GetBuildingByServerId(collected.buildingId) : nullptr;
    const Buildings::Level* level =
        building ? BuildingTable().GetNearestBuildingLevel(building->GetTypeId(), building->GetLevel()) : nullptr;
    if (!level)
        return 0;
    const Buildings::ResourceProduction* production = level->production();
    // No share can be worked out here, so the count for a full farm is used.
    if (!production || production->resource() != collected.resourceId)
        return m_particleCounts.back();
    return GetFarmParticleCount(collected.amount, production->capacity());
}
} // namespace Lib
