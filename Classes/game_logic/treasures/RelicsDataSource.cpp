/*
 * Builds a sorted list of relics and titles, then cuts it into rows of up to three. Update runs
 * each library relic through Describe, adds the titles, sorts, and only then fills m_triads, whose
 * pointers lead into m_data and would go stale if it grew or were sorted afterwards.
 */
#include "game_logic/treasures/RelicsDataSource.h"

#include "game_logic/economy/ResourceManager.h"
#include "game_logic/treasures/ArtefactsManager.h"

#include <algorithm>
#include <tuple>

namespace
{
using Data = RelicsDataSource::Data;
using Kind = RelicsDataSource::Kind;

/// A level's shards count from the first one on: those of the present level don't help any more.
Data Describe(const RelicInfo& relic, int level)
{
    Data data{.id = relic.id, .rarity = relic.relicType, .level = level};
    const RelicInfo::Level* next = relic.GetLevel(level + 1);
    if (!next)
        return data;
    const RelicInfo::Level* current = relic.GetLevel(level);
    const int64_t used = current ? current->shardCost : 0;
    data.isMaxLevel = false;
    // If the present level costs 10 shards, the next one 30, and 25 are held, the result is 15 of
    // 20.
    data.have = std::max<int64_t>(Resources().GetResource(relic.shardResourceId) - used, 0);
    data.need = next->shardCost - used;
    data.cost = next->researchCost.amount;
    return data;
}

bool IsAmongYours(const Data& data)
{
    return data.kind == Kind::Relic ? data.level > 0 || data.IsReady() : data.kind == Kind::YourRelics;
}
} // namespace

void RelicsDataSource::Update(const ArtefactsManager& artefacts)
{
    m_data.clear();
    m_triads.clear();
    for (const auto& [id, relic] : artefacts.GetRelicsLib())
    {
        const RelicData* owned = artefacts.GetRelicById(id);
        m_data.push_back(Describe(relic, owned ? owned->level : 0));
    }
    const auto yours = std::ranges::count_if(m_data, IsAmongYours);
    if (yours > 0 || m_data.empty())
        m_data.push_back({.kind = Kind::YourRelics});
    if (yours < std::ranges::count(m_data, Kind::Relic, &Data::kind))
        m_data.push_back({.kind = Kind::OtherRelics});

    const auto order = [](const Data& data) {
        // False sorts before true: the player's part comes first, each title leads its part, and
        // relics ready to be put together stand before those already owned.
        return std::tuple(!IsAmongYours(data), data.kind == Kind::Relic, data.level > 0, data.rarity);
    };
    std::ranges::stable_sort(m_data, {}, order);

    for (const Data& data : m_data)
    {
        Triad* row = m_triads.empty() ? nullptr : &m_triads.back();
        // A change of kind or a full row starts a new one, so a title and four relics give rows of
        // one, three and one.
        const bool fits = row && !row->back() && row->front()->kind == data.kind;
        if (!fits)
            row = &m_triads.emplace_back(Triad{});
        *std::ranges::find(*row, nullptr) = &data;
    }
}

const Data* RelicsDataSource::GetDataById(int relicId) const
{
    const auto found = std::ranges::find(m_data, relicId, &Data::id);
    // Titles have id 0, which the test for a positive id keeps out.
    return found != m_data.end() && relicId > 0 ? &*found : nullptr;
}
