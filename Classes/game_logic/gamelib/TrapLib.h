#pragma once

#include "game_logic/economy/Gift.h"

#include <cstdint>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

namespace Lib
{
/// The charges that the player makes for traps.
class TrapLib
{
public:
    struct Data
    {
        int32_t boostId = 0; // the charge's own id
        int32_t buildingId = 0;
        int32_t tier = 0;
        int32_t createTime = 0; // seconds
        int32_t capacity = 0;
        float attack = 0;
        int32_t range = 0;
        std::map<int32_t, ResourceMap> costByTHLevel; // from which castle on; 0 for all below

        explicit Data(const JsonValue& value);
        /// The cost for a player with this castle level. No resources, after a report, when the design data names none.
        const ResourceMap& GetCostForTHLevel(int level) const;

    private:
        void ReadCost(const JsonValue& cost);
    };

    using Charges = std::vector<std::shared_ptr<const Data>>;

    void LoadFromJson(const JsonValue& root);

    /// Null when there is none, like the next.
    const Data* GetChargeType(int boostId) const;
    /// The charges that fit a trap, by tier.
    const Charges* GetChargesForBuilding(int buildingId) const;
    const std::unordered_map<int32_t, std::shared_ptr<const Data>>& GetCharges() const { return m_charges; }
    const std::map<int32_t, Charges>& GetChargesForBuildings() const { return m_chargesByBuilding; }

private:
    std::unordered_map<int32_t, std::shared_ptr<const Data>> m_charges;
    std::map<int32_t, Charges> m_chargesByBuilding;
};
} // namespace Lib
