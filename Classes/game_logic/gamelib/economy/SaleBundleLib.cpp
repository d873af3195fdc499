/*
 * Loads the sale bundles, the big bundles and the options for showing them, and then serves them
 * to the views. Both kinds of bundles are shared objects in maps, by id and by type name. The view
 * options come from "rule": defaults are set first and then overwritten by what the config has.
 * Some getters choose at random from a configured list, so two calls can differ; a caller that
 * needs one steady look must keep the result. The color index is made for this: it is drawn once
 * and then turned into a color by a second call.
 */
#include "game_logic/gamelib/economy/SaleBundleLib.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Random.h"
#include "common/utils/scene/TextStyle.h"
#include "game_logic/perks/GuiAction.h"

#include "schemas/rewards_generated.h"

#include <algorithm>

using JsonHelper::EnumerateArr;
using JsonHelper::GetValue;
using JsonHelper::ReadInt;
using JsonHelper::ReadString;

namespace Lib
{
namespace
{
// A key of its own for premium currency. It is a resource by type and would otherwise share the
// group of all other resources.
constexpr int32_t c_premiumOrder = -1;

// The order matters: the subtype is derived from the type and the id, so both must be read before
// it. Only a random reward names its subtype in the config, since there it can't be derived.
void ReadViewGift(const JsonValue& options, const char* name, Gift& gift)
{
    const JsonValue& value = JsonHelper::GetObject(options, name);
    std::string text;
    if (ReadString(value, "type", text))
        gift.type = Gift::GetTypeFromString(text);
    ReadInt(value, "id", gift.id);
    if (gift.type != RewardType::Random)
        gift.subtype = utils::gift::GetRewardSubtype(gift.type, gift.id);
    else if (ReadString(value, "subType", text))
        gift.subtype = utils::gift::RewardSubtypeFromStr(text);
}

/// A point without x stays as it was.
void ReadPoint(const JsonValue& value, float& x, float& y)
{
    // y is read only after x was found, so a point with y alone changes neither.
    if (ReadInt(value, "x", x))
        ReadInt(value, "y", y);
}

// The count must be above 0; the callers deal with empty lists themselves.
int ChooseIndex(size_t count)
{
    return RandRange(0, int(count));
}

// Both colors are required, as reading a value with just one would leave the other at its former
// color.
bool HasColors(const JsonValue& value)
{
    return JsonHelper::HasValue(value, "colorBg") && JsonHelper::HasValue(value, "colorScroll");
}
} // namespace

void BundleData::FromJson(const JsonValue& value)
{
    ReadInt(value, "id", id);
    ReadInt(value, "billingId", billingId);
    ReadInt(value, "duration", duration);
    ReadInt(value, "stopTimer", stopTimer);
    JsonHelper::DoForVal(value, "viewOptions", [this](const JsonValue& options) {
        ReadViewGift(options, "first", firstViewGift);
        ReadViewGift(options, "second", secondViewGift);
        ReadInt(options, "bonusPercent", bonusPercent);
    });
}

void BigBundleConfig::FromJson(const JsonValue& value)
{
    JsonHelper::DoForVal(value, "viewOptions", [this](const JsonValue& options) {
        ReadString(options, "title", title);
        ReadString(options, "header", header);
        ReadString(options, "promoHeader", promoHeader);
        ReadString(options, "image", image);
        ReadString(options, "presentationTag", presentationTag);
        ReadString(options, "presentationHeader", presentationHeader);
        ReadInt(options, "profit", profit);
        ActionFabricBase fabric;
        follow = GuiAction::LoadFromJson(options, "follow", &fabric);
        ReadOrders(options);
    });
}

// Fills the sort orders by reward type. An element either sets the order common to the whole group
// or gives one order to a list of ids; "common" wins if it has both. With common 5 and then order
// 1 for ids 7 and 8, those two get 1 and any other id of the type gets 5.
void BigBundleConfig::ReadOrders(const JsonValue& options)
{
    JsonHelper::EnumerateObj(options, "orders", [this](const char* name, const JsonValue& value) {
        // Premium currency is recognised by name before the name is converted to a type, and goes
        // to its own group.
        BundleOrderType& group =
            orders[Gift::IsStarmoney(name) ? c_premiumOrder : int32_t(Gift::GetTypeFromString(name))];
        EnumerateArr(value, [&](uint64_t, const JsonValue& element) {
            int32_t order = 0;
            if (ReadInt(element, "common", group.common) || !ReadInt(element, "order", order))
                return;
            EnumerateArr(element, "id",
                         [&](uint64_t, const JsonValue& id) { group.orders[ReadInt<int32_t>(id)] = order; });
        });
    });
}

// Looks for the order of the id first, then for the common one of its group. A type without a
// group gets the highest order. The choice of key must match the one made in ReadOrders.
int32_t BigBundleConfig::GetOrder(RewardType type, int id) const
{
    const bool isPremium = type == RewardType::Resource && id == c_resourceStarMoney;
    const BundleOrderType* group = utils::Find(orders, isPremium ? c_premiumOrder : int32_t(type));
    if (!group)
        return SaleBundleLib::c_maxOrder;
    const int32_t* own = utils::Find(group->orders, id);
    return own ? *own : group->common;
}

// Each color is read on its own and stays as it was when missing, so callers check for both
// beforehand.
void BundleColor::FromJson(const JsonValue& value)
{
    std::string text;
    if (ReadString(value, "colorBg", text))
        background = GetColorValue(text);
    if (ReadString(value, "colorScroll", text))
        scroll = GetColorValue(text);
}

void SaleBundleLib::LoadFromJson(const JsonValue& root)
{
    EnumerateArr(root, "bundle", [this](uint64_t, const JsonValue& value) {
        int32_t id = 0;
        if (!ReadInt(value, "id", id))
            return;
        // An existing bundle is refilled in place, so those who hold it see the new values, and
        // members missing from the new data keep the old ones.
        auto& bundle = m_bundles[id];
        if (!bundle)
            bundle = std::make_shared<BundleData>();
        bundle->FromJson(value);
    });
    // Unlike the bundles above, these are made anew on each load; a pointer taken earlier keeps
    // the old data alive. Within one load, entries of the same type are merged into one object.
    m_bigBundles.clear();
    EnumerateArr(root, "bigBundle", [this](uint64_t, const JsonValue& value) {
        std::string name;
        if (!ReadString(value, "type", name))
            return;
        auto& bundle = m_bigBundles[name];
        if (!bundle)
            bundle = std::make_shared<BigBundleConfig>();
        bundle->FromJson(value);
    });

    m_beneficium.clear();
    // These values must be set before "rule" is read, because the readers below change only what
    // the config names. Otherwise an option dropped from the config would keep its value from an
    // earlier load.
    m_bundleColor = {{64, 170, 170}, {255, 0, 0}};
    m_portalRect = {33, -2, 8, 4};
    m_portalZoom = 0.6f;
    m_rewardCartPosition = {30, -5};
    m_bundleLockTime = 600;
    m_purchaseResponseTimeout = 30;
    JsonHelper::DoForVal(root, "rule", [this](const JsonValue& rule) {
        JsonHelper::DoForVal(rule, "bundlesViewOptions", [this](const JsonValue& value) { ReadViewOptions(value); });
        std::vector<Gift> capacities;
        ReadRewardData(rule, "bundlesSummaryMaxRewards", capacities, true);
        // The list is completed first and then swapped in as a whole, so a list that is still held
        // elsewhere doesn't change. Without "rule" the pointer stays as it was, which is null
        // before the first load.
        m_rewardCart = std::make_shared<const std::vector<Gift>>(std::move(capacities));
    });
}

void SaleBundleLib::ReadViewOptions(const JsonValue& options)
{
    JsonHelper::ReadNumbers(options, "beneficium", m_beneficium);
    JsonHelper::ReadNumbers(options, "titulus", m_titulus);
    JsonHelper::EnumerateObj(options, "ordino", [this](const char* name, const JsonValue& rank) {
        m_ordino.emplace_back(name, ReadInt<int32_t>(rank));
    });
    // Sorts by rank, lowest first. A stable sort keeps names of equal rank in the order they were
    // read: ranks 2, 1, 2 for a, b, c give b, a, c.
    std::stable_sort(m_ordino.begin(), m_ordino.end(),
                     [](const auto& left, const auto& right) { return left.second < right.second; });

    if (HasColors(options))
        m_bundleColor.FromJson(options);
    EnumerateArr(options, "colorsBig", [this](uint64_t, const JsonValue& colors) {
        // An incomplete pair is reported and left out before a slot is added, so the later colors
        // move up and their indexes shift.
        if (QX_ASSERT(HasColors(colors), "Lib::SaleBundleLib::LoadFromJson. Incorrect big bundle color value"))
            m_bigBundleColors.emplace_back().FromJson(colors);
    });

    JsonHelper::DoForVal(options, "portalSettings", [this](const JsonValue& portal) {
        ReadPoint(GetValue(portal, "portalPos"), m_portalRect.x, m_portalRect.y);
        // The spreading is given as x and y too, but it fills the width and height of the
        // rectangle.
        ReadPoint(GetValue(portal, "portalSpreading"), m_portalRect.width, m_portalRect.height);
        ReadInt(portal, "zoom", m_portalZoom);
        // Keeps the zoom between 0 and 1 whatever the config says: 1.5 becomes 1.
        m_portalZoom = std::clamp(m_portalZoom, 0.0f, 1.0f);
    });
    ReadPoint(GetValue(options, "rewardCartPos"), m_rewardCartPosition.x, m_rewardCartPosition.y);
    ReadInt(options, "bundleLockTime", m_bundleLockTime);
    ReadInt(options, "bundlePurchaseResponseTimeout", m_purchaseResponseTimeout);
}

std::shared_ptr<const BundleData> SaleBundleLib::GetBundle(int id) const
{
    return utils::FindOrDefault(m_bundles, id);
}

std::shared_ptr<const BigBundleConfig> SaleBundleLib::GetBigBundle(const std::string& name) const
{
    return utils::FindOrDefault(m_bigBundles, name);
}

// Draws anew on each call; with an empty list the fixed number is returned.
int SaleBundleLib::GetBigBeneficium() const
{
    return m_beneficium.empty() ? 315 : m_beneficium[size_t(ChooseIndex(m_beneficium.size()))];
}

int SaleBundleLib::GetBigTitulusId() const
{
    return m_titulus.empty() ? 1 : m_titulus[size_t(ChooseIndex(m_titulus.size()))];
}

// The 1 for an empty list is no valid position, but GetBigBundleColor checks for the empty list
// and returns the common color then.
int SaleBundleLib::GetBigBundleColorIndex() const
{
    return m_bigBundleColors.empty() ? 1 : ChooseIndex(m_bigBundleColors.size());
}

// The index wraps around, so one drawn from a longer list still works: with 3 colors, 4 gives the
// color at 1. A negative index gives the common color. The result refers to the library's own
// storage, so copy it if it must outlast a reload.
const BundleColor& SaleBundleLib::GetBigBundleColor(int index) const
{
    const bool hasOwn = index >= 0 && !m_bigBundleColors.empty();
    return hasOwn ? m_bigBundleColors[size_t(index) % m_bigBundleColors.size()] : m_bundleColor;
}

// Compares whole gifts with their own equality, while the overload below looks at type and id
// alone. Both answer false while no list has been loaded.
bool SaleBundleLib::IsRewardCartResource(const Gift& gift) const
{
    return m_rewardCart && std::find(m_rewardCart->begin(), m_rewardCart->end(), gift) != m_rewardCart->end();
}

bool SaleBundleLib::IsRewardCartResource(RewardType type, int32_t id) const
{
    return m_rewardCart && std::any_of(m_rewardCart->begin(), m_rewardCart->end(),
                                       [=](const Gift& gift) { return gift.type == type && gift.id == id; });
}
} // namespace Lib
