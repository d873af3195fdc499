/*
 * Turns the rules of an artefact into the few numbers that the list shows, and decides whether the
 * player's stored choice lets it through. One table of boost templates gives both the category of
 * an artefact and its place among the sections, so reordering the table reorders the list. The
 * choice is a single integer, category and filters together, read at construction and written back
 * by both setters.
 */
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/scene/ShaderUtils.h"
#include "engine/files/Store.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/treasures/ArtefactsManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
using enum ArtefactFilterCategory;

// This key finds what devices have stored already, so its spelling has to stay; a missing value
// reads as 0.
constexpr const char* c_storeKey = "artfactFilters";
constexpr int32_t c_categoryMask = 15;

// What boosts give, by their templates, in the order of the list.
constexpr std::pair<int, ArtefactFilterCategory> c_boostTemplateCategories[] = {
    {7, Attack},   {8, Attack},   {4, Defence},   {1, Defence},   {2, Defence},   {3, Defence},   {5, Defence},
    {6, Defence},  {18, Defence}, {29, Economic}, {30, Economic}, {31, Economic}, {32, Economic}, {19, Robbery},
    {20, Robbery}, {21, Robbery}, {22, Robbery},  {25, ResDef},   {26, ResDef},   {27, ResDef},   {28, ResDef},
    {10, Order},   {12, Order},   {9, Chaos},     {11, Chaos},    {17, Sand},     {16, Sand},
};

// Indexed by the value of the category, so the order has to follow the enum: first the end of the
// locale key, then the name of the picture.
constexpr std::pair<const char*, const char*> c_categoryNames[] = {
    {"ALL", "All"},       {"ATT", "Attack"},  {"DEF", "Defence"}, {"ECO", "Economic"}, {"ROB", "Robbery"},
    {"ROBDEF", "ResDef"}, {"ORDER", "Order"}, {"CHAOS", "Chaos"}, {"SAND", "Sand"}};

// For an unknown template it returns the end of the table, which must not be dereferenced.
const auto* FindTemplate(int boostTemplateId)
{
    return std::ranges::find(c_boostTemplateCategories, boostTemplateId,
                             &std::pair<int, ArtefactFilterCategory>::first);
}
} // namespace

bool ArtefactData::InitWithArtefact(const ArtefactInfo& artefact, bool isActive)
{
    id = artefact.id;
    active = isActive;
    cost = artefact.cost.HasCost() ? int32_t(artefact.cost.amount) : 0;
    const Lib::Boost* boost = artefact.boosts.size() == 1 ? BoostTable().GetBoost(artefact.boosts.front()) : nullptr;
    if (!boost)
        return false;
    boostTemplateId = boost->templateId;
    // A modifier of 1.17 gives 117 - 100 = 17; 0.9 gives 90 - 100 = -10, kept as 10 with the
    // negative flag. Rounding comes first, as a product just below 117 would otherwise be cut to
    // 116.
    const auto change = int32_t(std::lround(boost->modifierValue * 100) - 100);
    percent = std::abs(change);
    negative = change < 0;
    return active || artefact.cost.HasCost();
}

ArtefactFilterCategory ArtefactData::GetCategory() const
{
    const auto* found = FindTemplate(boostTemplateId);
    return found != std::end(c_boostTemplateCategories) ? found->second : All;
}

ArtefactTabSavedFilters::ArtefactTabSavedFilters() : m_flags(engine::store::get(c_storeKey, 0)) {}

void ArtefactTabSavedFilters::Save() const
{
    engine::store::set(c_storeKey, m_flags);
}

void ArtefactTabSavedFilters::SetChecked(ArtefactFilter filter, bool checked)
{
    m_flags = checked ? m_flags | filter : m_flags & ~filter;
    Save();
}

ArtefactFilterCategory ArtefactTabSavedFilters::GetCategory() const
{
    // Four bits can hold 0 to 15 but the categories end at 8, so a stored 9 or more counts as All.
    const int32_t category = m_flags & c_categoryMask;
    return category < c_artefactCategoryCount ? ArtefactFilterCategory(category) : All;
}

void ArtefactTabSavedFilters::SetCategory(ArtefactFilterCategory category)
{
    // With Percent10 and Defence stored (32 + 2 = 34), choosing Sand gives 32 + 8 = 40: the
    // filters stay.
    m_flags = (m_flags & ~c_categoryMask) | int32_t(category);
    Save();
}

bool ArtefactTabSavedFilters::Check(const ArtefactData& artefact) const
{
    return (artefact.active || !IsChecked(OnlyActive)) && CheckPercent(artefact.percent) &&
           (GetCategory() == All || GetCategory() == artefact.GetCategory());
}

/// With none of them checked every size passes.
bool ArtefactTabSavedFilters::CheckPercent(int percent) const
{
    constexpr std::pair<ArtefactFilter, int> c_sizes[] = {{Percent5, 5}, {Percent10, 10}, {Percent17, 17}};
    const auto isChecked = [this](const auto& size) { return IsChecked(size.first); };
    // The match is exact: 12 percent passes only while no size is checked.
    return std::ranges::none_of(c_sizes, isChecked) ||
           std::ranges::any_of(c_sizes, [&](const auto& size) { return isChecked(size) && size.second == percent; });
}

int ArtefactTabSavedFilters::GetSortingOrder(int boostTemplateId)
{
    // Template 7 gives 0 and template 4 gives 2; an unknown one gives 27, the length of the table.
    return int(FindTemplate(boostTemplateId) - c_boostTemplateCategories);
}

namespace utils::ArtefactFilter
{
std::string GetBoostTitle(int boostTemplateId)
{
    return "T_ARTEFACT_CATEGORY_TITLE_" + std::to_string(boostTemplateId);
}

std::string GetCategoryTitle(ArtefactFilterCategory category)
{
    return std::string("T_ARTEFACT_CATEGORY_TITLE_") + c_categoryNames[int(category)].first;
}

std::string GetCategoryIconName(ArtefactFilterCategory category)
{
    return std::string("ArtefactFilter/") + c_categoryNames[int(category)].second + ".png";
}

std::string GetArtefactIconName(int id)
{
    for (const char* list : {"artefacts0_pkm.sfli", "artefacts1_pkm.sfli"})
        SFLI::FrameLoader::Instance().LoadFile(list);
    return "artefact_icon_" + std::to_string(id) + ".png";
}

void RenderDisabled(engine::Node* node, bool isPicture)
{
    if (isPicture)
        renderDesaturateToColor(node, {1, 1, 1, 1}, 0.3f);
    else
        renderDesaturateToColor(node, {1, 0.9f, 0.67f, 1}, 0.2f);
}
} // namespace utils::ArtefactFilter
