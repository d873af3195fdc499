#pragma once

#include "common/utils/Json.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <vector>

struct ResourceCollectinInfo;

namespace Lib
{
/// How many particles fly out of a farm that is collected, and how fast.
class StorageViewLib
{
public:
    void LoadFromJson(const JsonValue& root);

    /// Seconds between two emissions.
    float GetFarmParticleSpeed() const { return m_farmParticleSpeed; }
    /// How many particles fly when so much of the capacity is collected.
    int GetFarmParticleCount(int64_t amount, int64_t capacity) const;
    /// 0 for a building that isn't in the home village.
    int GetFarmParticleCount(const ResourceCollectinInfo& collected) const;

private:
    std::vector<int> m_particleCounts{10, 2, 3, 4, 5, 6, 7, 8, 9}; // never empty
    float m_farmParticleSpeed = 0.05f;
};
} // namespace Lib

inline const Lib::StorageViewLib& StorageViewTable()
{
    return *Lib::Loc::Get<Lib::StorageViewLib>();
}
