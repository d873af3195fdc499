#pragma once

#include "dialogs/vorlaith/treasures/ArtefactFilter.h"

#include <array>
#include <unordered_map>
#include <vector>

/// All artefacts that the player has or can make, counted by category, and the rows of the list for his choice: a title
/// for each kind of bonus, then up to five artefacts side by side.
class ArtefactFilterDataSource
{
public:
    static constexpr size_t c_columns = 5;

    struct Amounts
    {
        int active = 0;
        int total = 0;
    };

    struct Row
    {
        int boostTemplateId = 0;
        bool isTitle = false;
        bool hasInactive = false;                    // an artefact in the row shows a price
        std::vector<const ArtefactData*> items = {}; // none in a title
    };

    /// Reads the rules, and what the player has.
    void Init();
    void ApplyFilters(const ArtefactTabSavedFilters& filters);
    /// Marks an artefact as owned. False when it isn't listed, or was owned already. ApplyFilters has to follow, for
    /// the rows.
    bool SetArtefactActive(int id);

    const std::vector<Row>& GetRows() const { return m_rows; }
    /// Counts all artefacts of a category, whatever the filters.
    Amounts GetCategoryInfo(ArtefactFilterCategory category) const { return m_categories[size_t(category)]; }
    /// Counts the listed artefacts of a kind of bonus.
    Amounts GetBoostAmount(int boostTemplateId) const;
    bool HasInactive() const { return m_hasInactive; }

private:
    void Count();

    std::unordered_map<int32_t, ArtefactData> m_artefacts;
    std::array<Amounts, c_artefactCategoryCount> m_categories;
    bool m_hasInactive = false;
    std::vector<Row> m_rows;
    std::unordered_map<int32_t, Amounts> m_boosts; // by template
};
