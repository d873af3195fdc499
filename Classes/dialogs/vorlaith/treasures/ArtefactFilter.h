#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct ArtefactInfo;

namespace engine
{
class Node;
}

/// What the player may choose to see of his artefacts.
enum class ArtefactFilterCategory : int32_t
{
    All,
    Attack,
    Defence,
    Economic,
    Robbery,
    ResDef,
    Order,
    Chaos,
    Sand
};

constexpr int c_artefactCategoryCount = int(ArtefactFilterCategory::Sand) + 1;

/// How an artefact is presented.
struct ArtefactData
{
    int32_t id = 0;
    int32_t percent = 0; // what its boost adds or, when negative, takes
    int32_t cost = 0;    // runes
    bool active = false; // the player has it
    bool negative = false;
    int32_t boostTemplateId = 0;

    /// False when it can't be listed: it is neither owned nor for sale, or it has no boost or several.
    bool InitWithArtefact(const ArtefactInfo& artefact, bool isActive);
    ArtefactFilterCategory GetCategory() const;
};

/// Which artefacts the player has chosen to see. The choice is stored on the device.
class ArtefactTabSavedFilters
{
public:
    enum ArtefactFilter : int32_t
    {
        Percent5 = 16,
        Percent10 = 32,
        Percent17 = 64,
        OnlyActive = 128
    };

    ArtefactTabSavedFilters();

    bool IsChecked(ArtefactFilter filter) const { return (m_flags & filter) == filter; }
    void SetChecked(ArtefactFilter filter, bool checked);
    ArtefactFilterCategory GetCategory() const;
    void SetCategory(ArtefactFilterCategory category);

    bool Check(const ArtefactData& artefact) const;
    /// The place of what a boost gives among the sections of the list; unknown ones come last.
    static int GetSortingOrder(int boostTemplateId);

private:
    bool CheckPercent(int percent) const;
    void Save() const;

    int32_t m_flags; // the category in the lowest four bits, then the filters
};

namespace utils::ArtefactFilter
{
/// Titles are locale keys.
std::string GetBoostTitle(int boostTemplateId);
std::string GetCategoryTitle(ArtefactFilterCategory category);
std::string GetCategoryIconName(ArtefactFilterCategory category);
/// The picture of an artefact or a relic. Loads the sheets that hold it.
std::string GetArtefactIconName(int id);
/// Gives a node the look of what the player doesn't have. `isPicture`: paler, for the artefact itself.
void RenderDisabled(engine::Node* node, bool isPicture);
} // namespace utils::ArtefactFilter
