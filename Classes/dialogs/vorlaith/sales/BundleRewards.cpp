/*
 * Decides in which order the rewards of a bundle stand, and what title and picture each one gets.
 * Everything starts from KindOf, which sorts a gift into one of a few constant kinds; the kind
 * then supplies the rank, the text key and the picture name. Decor is a resource that stands for a
 * building, and is described by the boost that the building gives. The functions keep no state,
 * and read the design tables on each call.
 */
#include "dialogs/vorlaith/sales/BundleRewards.h"

#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "schemas/buildings_generated.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

namespace bundles
{
namespace
{
// Exists just as the constants below. KindOf returns references to them, which is why the code can
// tell kinds apart by address; a copy would break these comparisons.
struct Kind
{
    std::string_view name; // in the design data's order, and in the names of pictures
    const char* word;      // in the keys of its texts
    int rank;              // where the design data has no order
};

constexpr int c_unexpectedRank = 6;
constexpr Kind c_decor{"decor", nullptr, 2};
constexpr Kind c_premium{"starmoney", nullptr, 3};
constexpr Kind c_unit{"unit", "UNIT", 4};
constexpr Kind c_resource{"resource", "RESOURCE", 5};
constexpr Kind c_spell{"spell", "SPELL", c_unexpectedRank};
constexpr Kind c_artefact{"artefact", "ARTEFACT_NAME", c_unexpectedRank};
constexpr Kind c_unknown{"", nullptr, c_unexpectedRank};

const Kind& KindOf(const Gift& reward)
{
    switch (reward.type)
    {
    case Lib::RewardType::Unit:
        return c_unit;
    case Lib::RewardType::Artefact:
        return c_artefact;
    case Lib::RewardType::Spell:
        return c_spell;
    case Lib::RewardType::Resource:
        // The order of the tests matters: star money is itself a resource, and so is decor, so the
        // plain resource is what remains after both.
        return IsPremium(reward) ? c_premium : utils::gift::GetBuildingType(reward) ? c_decor : c_resource;
    default:
        QX_ASSERT(false, "Should never happen");
        return c_unknown;
    }
}

std::string TitleOf(const Gift& reward, bool first)
{
    const Kind& kind = KindOf(reward);
    if (&kind == &c_premium)
        return tr(first ? "T_BUNDLE_REWARD_TITLE_RUBY_FIRST" : "T_BUNDLE_REWARD_TITLE_RUBY");
    if (const Lib::Boost* boost = GetDecorBoost(reward))
        return DescribeBoost(*boost);
    // Reached by decor without a boost and by unknown kinds, which have no title.
    if (!kind.word)
        return {};
    const std::string stem = std::string(kind.word) + "_";
    const std::string id = std::to_string(reward.id);
    // For unit 6 on the large tile this is "T_BUNDLE_REWARD_TITLE_UNIT_FIRST_6". When the language
    // has no such text, the general "T_UNIT_6" is used.
    const std::string own = "T_BUNDLE_REWARD_TITLE_" + stem + (first ? "FIRST_" : "") + id;
    return tr(Localization::Current()->HasText(own) ? own : "T_" + stem + id);
}
} // namespace

bool IsPremium(const Gift& reward)
{
    return reward.type == Lib::RewardType::Resource && reward.id == c_resourceStarMoney;
}

int GetPriority(const Gift& reward)
{
    const Kind& kind = KindOf(reward);
    const auto& order = SaleBundleTable().GetOrdino();
    if (order.empty())
        return kind.rank;
    // The rank is the place in the list, counted from 1. In a list of four, the third kind gets 3,
    // and a kind that isn't listed gets 5, behind all the others.
    const auto found = std::ranges::find_if(order, [&](const auto& entry) { return entry.first == kind.name; });
    return int(found - order.begin()) + 1;
}

int GetPriority(const Gift& reward, const Gift& first, const Gift& second)
{
    const auto is = [&](const Gift& other) { return reward.type == other.type && reward.id == other.id; };
    // Ranks 1 and 2 are kept for the featured gifts, so the others move up by two: the best of
    // them gets 3. Amounts are not compared, just type and id.
    return is(first) ? 1 : is(second) ? 2 : GetPriority(reward) + 2;
}

std::string RewardTitleFromGift(const Gift& reward, bool first)
{
    const std::string title = TitleOf(reward, first);
    const long amount = long(reward.amount);
    // Just the title of the large tile has the amount filled in.
    return first ? utils::string::replace(replace3End(title, amount), "%param%", FormatGrouped(amount)) : title;
}

std::string RewardPictureNameFromGift(const Gift& reward, bool first)
{
    const Kind& kind = KindOf(reward);
    const std::string stem = first ? "bundle_icon_big_" : "bundle_icon_mid_";
    if (&kind == &c_premium)
        return stem + "ruby";
    if (&kind == &c_decor)
        return stem + "building_" + std::to_string(utils::gift::GetBuildingType(reward));
    if (&kind == &c_artefact || &kind == &c_unknown)
        return {};
    // For example "bundle_icon_mid_unit_6" for unit 6 on a smaller tile.
    return stem + std::string(kind.name) + "_" + std::to_string(reward.id);
}

const Lib::Boost* GetDecorBoost(const Gift& reward)
{
    const int typeId = utils::gift::GetBuildingType(reward);
    const auto* type = typeId ? BuildingTable().GetBuildingType(typeId) : nullptr;
    const auto* effects = type && type->attack() ? type->attack()->effects() : nullptr;
    // Just the first effect counts. A building without attack data or with an empty list of
    // effects gives null.
    return effects && effects->size() > 0 ? BoostTable().GetBoost(effects->Get(0)->boostId()) : nullptr;
}

std::string FormatBoost(const Lib::Boost& boost)
{
    const float percent = (boost.modifierValue - 1) * 100;
    // The modifier is a factor: 1.125 gives "+12.5% ". For 0.9 the result is -10, which brings its
    // own sign.
    return (percent > 0 ? "+" : "") + FormatDecimal(percent, 1) + "% ";
}

std::string DescribeBoost(const Lib::Boost& boost)
{
    return FormatBoost(boost) + tr("T_BOOST_" + std::to_string(boost.templateId));
}

std::string DescribeArtefactBoost(int artefactId)
{
    const ArtefactInfo* artefact = Artefacts().GetArtefactById(artefactId);
    const Lib::Boost* boost =
        artefact && !artefact->boosts.empty() ? BoostTable().GetBoost(artefact->boosts[0]) : nullptr;
    return boost ? DescribeBoost(*boost) : "";
}
} // namespace bundles
