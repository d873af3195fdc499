/*
 * Builds the rows of the list in two stages. Init copies what can be listed into a map and counts
 * it by category; ApplyFilters then picks, sorts and groups those copies into rows. The rows point
 * into the map, so after Init they must not be read until ApplyFilters has run.
 */
#include "dialogs/vorlaith/treasures/ArtefactFilterDataSource.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "game_logic/treasures/ArtefactsManager.h"

#include <algorithm>
#include <tuple>
#include <utility>

void ArtefactFilterDataSource::Init()
{
    m_artefacts.clear();
    const ArtefactsManager& artefacts = Artefacts();
    for (const auto& [id, rules] : artefacts.GetArtefactsLib())
    {
        const bool isOwned = artefacts.HasArtefact(id);
        // Left out before the assertion, which is then about broken rules alone: an artefact with
        // no boost or several.
        if (!isOwned && !rules.cost.HasCost())
            continue;
        ArtefactData data;
        if (QX_ASSERT(data.InitWithArtefact(rules, isOwned), "Roulette chest have broken artefact (id = %d)", id))
            m_artefacts.emplace(id, data);
    }
    Count();
}

void ArtefactFilterDataSource::Count()
{
    m_categories = {};
    m_hasInactive = false;
    const auto count = [](Amounts& amounts, const ArtefactData& artefact) {
        ++amounts.total;
        amounts.active += artefact.active;
    };
    for (const auto& [id, artefact] : m_artefacts)
    {
        m_hasInactive |= !artefact.active;
        count(m_categories[size_t(ArtefactFilterCategory::All)], artefact);
        // An artefact of an unknown kind has All as its category; without this test it would be
        // counted there twice.
        if (const ArtefactFilterCategory category = artefact.GetCategory(); category != ArtefactFilterCategory::All)
            count(m_categories[size_t(category)], artefact);
    }
}

void ArtefactFilterDataSource::ApplyFilters(const ArtefactTabSavedFilters& filters)
{
    std::vector<const ArtefactData*> chosen;
    for (const auto& [id, artefact] : m_artefacts)
        if (filters.Check(artefact))
            chosen.push_back(&artefact);
    std::ranges::sort(chosen, {}, [](const ArtefactData* artefact) {
        // Unknown templates share one sorting order, so the template id comes next, to keep each
        // kind together under its title. The minus signs put larger bonuses and prices first, and
        // the id settles ties, as the map has no fixed order.
        return std::tuple(ArtefactTabSavedFilters::GetSortingOrder(artefact->boostTemplateId),
                          artefact->boostTemplateId, -artefact->percent, -artefact->cost, artefact->id);
    });

    m_rows.clear();
    m_boosts.clear();
    for (const ArtefactData* artefact : chosen)
    {
        const int boost = artefact->boostTemplateId;
        if (m_rows.empty() || m_rows.back().boostTemplateId != boost)
            m_rows.push_back({.boostTemplateId = boost, .isTitle = true});
        // Seven artefacts of one kind make a title, a row of five and a row of two.
        if (m_rows.back().isTitle || m_rows.back().items.size() == c_columns)
            m_rows.push_back({.boostTemplateId = boost});
        m_rows.back().items.push_back(artefact);
        m_rows.back().hasInactive |= !artefact->active;
        ++m_boosts[boost].total;
        m_boosts[boost].active += artefact->active;
    }
}

ArtefactFilterDataSource::Amounts ArtefactFilterDataSource::GetBoostAmount(int boostTemplateId) const
{
    return utils::FindOrDefault(m_boosts, boostTemplateId);
}

bool ArtefactFilterDataSource::SetArtefactActive(int id)
{
    const auto artefact = m_artefacts.find(id);
    // The exchange marks the artefact while testing it, so a second call for the same id returns
    // false.
    if (artefact == m_artefacts.end() || std::exchange(artefact->second.active, true))
        return false;
    Count();
    return true;
}
