#pragma once

#include <array>
#include <cstdint>
#include <vector>

class ArtefactsManager;
struct RelicInfo;

/// All relics in the order in which the player sees them: what he has or can put together now, then the others, each
/// part below its title and by rarity.
class RelicsDataSource
{
public:
    enum class Kind : int32_t
    {
        Relic,
        YourRelics, // titles
        OtherRelics
    };

    struct Data
    {
        int32_t id = 0;
        int32_t rarity = 1;     // a Lib::RelicChest::Rarity
        int32_t level = 0;      // 0: still in shards
        bool isMaxLevel = true; // there is no next level
        int64_t have = 0;       // shards towards the next level
        int64_t need = 0;
        int64_t cost = 0; // its price in gold
        Kind kind = Kind::Relic;

        /// The player has the shards for the next level.
        bool IsReady() const { return !isMaxLevel && need > 0 && have >= need; }
    };

    /// What stands side by side: a title alone, or up to three relics. Null where there is none.
    using Triad = std::array<const Data*, 3>;

    /// Makes the list anew. What was handed out before is gone then.
    void Update(const ArtefactsManager& artefacts);

    const std::vector<Data>& GetData() const { return m_data; }
    const std::vector<Triad>& GetTriads() const { return m_triads; }
    /// Null when there is none.
    const Data* GetDataById(int relicId) const;

private:
    std::vector<Data> m_data;
    std::vector<Triad> m_triads;
};
