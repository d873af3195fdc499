/*
 * Loads the charges for traps and finds them by their own id or by building. Both indexes share
 * the same immutable charges, and each building's list is put in order of tier once all are read.
 * A charge's cost depends on the castle level, through a map whose keys are the levels from which
 * a cost holds.
 */
#include "game_logic/gamelib/TrapLib.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

using JsonHelper::ReadInt;

namespace Lib
{
TrapLib::Data::Data(const JsonValue& value)
{
    ReadInt(value, "boostId", boostId);
    ReadInt(value, "buildingId", buildingId);
    ReadInt(value, "tier", tier);
    ReadInt(value, "createTime", createTime);
    ReadInt(value, "capacity", capacity);
    ReadInt(value, "attack", attack);
    ReadInt(value, "range", range);
    JsonHelper::DoForVal(value, "cost", [this](const JsonValue& cost) { ReadCost(cost); });
}

void TrapLib::Data::ReadCost(const JsonValue& cost)
{
    if (const JsonValue* levels = JsonHelper::TryGetObject(cost, "TownHallLevel"))
    {
        JsonHelper::EnumerateObj(*levels, [this](const char* level, const JsonValue& resources) {
            // atoi gives 0 for text that is no number, so such a key shares the place of
            // "default", and the first one read stays.
            const int key = std::string_view(level) == "default" ? 0 : std::atoi(level);
            if (const auto [entry, isNew] = costByTHLevel.try_emplace(key); isNew)
                utils::gift::ReadResourceMap(resources, entry->second);
        });
    }
    else
        utils::gift::ReadResourceMap(cost, costByTHLevel[0]);
    QX_ASSERT(costByTHLevel.contains(0),
              "Charge(%d) cost is empty. Make shure that \"TownHallLevel\" has \"default\" value.", boostId);
}

const ResourceMap& TrapLib::Data::GetCostForTHLevel(int level) const
{
    static const ResourceMap c_nothing;
    if (!QX_ASSERT(!costByTHLevel.empty(), "empty trap charge(%d) cost", boostId))
        return c_nothing;
    const auto above = costByTHLevel.upper_bound(level);
    // With keys 0, 5 and 8, level 6 finds 8 above it and steps back to 5. With only 5 and 8, level
    // 3 has nothing to step back to and takes the cost of 5.
    return above == costByTHLevel.begin() ? above->second : std::prev(above)->second;
}

void TrapLib::LoadFromJson(const JsonValue& root)
{
    m_charges.clear();
    m_chargesByBuilding.clear();
    JsonHelper::EnumerateArr(root, "boostTrapCharge", [this](uint64_t, const JsonValue& value) {
        int32_t id = 0;
        if (!ReadInt(value, "boostId", id))
            return;
        const auto charge = std::make_shared<const Data>(value);
        m_charges.try_emplace(id, charge);
        m_chargesByBuilding[charge->buildingId].push_back(charge);
    });
    // The stable sort keeps charges of equal tier in the order of the data.
    for (auto& [building, charges] : m_chargesByBuilding)
        std::stable_sort(charges.begin(), charges.end(),
                         [](const auto& left, const auto& right) { return left->tier < right->tier; });
}

const TrapLib::Data* TrapLib::GetChargeType(int boostId) const
{
    // The library keeps ownership; the pointer may end with the next load.
    return utils::FindOrDefault(m_charges, boostId).get();
}

const TrapLib::Charges* TrapLib::GetChargesForBuilding(int buildingId) const
{
    return utils::Find(m_chargesByBuilding, buildingId);
}
} // namespace Lib
