#pragma once

#include "engine/base/Geometry.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

class GuiAction;

namespace Lib
{
/// An offer that is there for a while.
struct BundleData
{
    int32_t id = 0;
    int32_t billingId = 0; // of the store lot that sells it
    int64_t duration = 0;  // seconds, like the next
    int64_t stopTimer = 0; // by which it ends earlier
    Gift firstViewGift;    // what the offer shows; their amounts are not read
    Gift secondViewGift;
    int32_t bonusPercent = 0;

    void FromJson(const JsonValue& value);
};

/// In which order a big bundle shows the rewards of one type; lower numbers come first.
struct BundleOrderType
{
    int32_t common = 999; // of ids that aren't listed
    std::map<int32_t, int32_t> orders;
};

/// An offer with a face of its own.
struct BigBundleConfig
{
    std::string title;
    std::string header;
    std::string promoHeader;
    std::string image;
    std::string presentationTag;
    std::string presentationHeader;
    int32_t profit = -1;
    std::shared_ptr<GuiAction> follow;
    std::map<int32_t, BundleOrderType> orders; // by reward type; -1: the premium currency

    void FromJson(const JsonValue& value);
    int32_t GetOrder(RewardType type, int id) const;
    bool HasOrders() const { return !orders.empty(); }

private:
    void ReadOrders(const JsonValue& options);
};

struct BundleColor
{
    engine::Color3B background;
    engine::Color3B scroll;

    void FromJson(const JsonValue& value);
};

/// The sale bundles, and how offers look.
class SaleBundleLib
{
public:
    static constexpr int32_t c_maxOrder = 999; // of rewards whose type has no order

    void LoadFromJson(const JsonValue& root);

    /// Empty when there is none, like the next.
    std::shared_ptr<const BundleData> GetBundle(int id) const;
    std::shared_ptr<const BigBundleConfig> GetBigBundle(const std::string& name) const;

    // The looks, chosen at random, of big bundles that have none of their own.

    int GetBigBeneficium() const;
    int GetBigTitulusId() const;
    int GetBigBundleColorIndex() const;
    /// The colours at an index, which may be beyond the list. Below 0: those of all other bundles.
    const BundleColor& GetBigBundleColor(int index) const;
    const BundleColor& GetBundleColor() const { return m_bundleColor; }
    /// Kinds of rewards with their ranks, by rank.
    const std::vector<std::pair<std::string, int32_t>>& GetOrdino() const { return m_ordino; }

    /// Where bought units appear on the map, in cells.
    engine::Rect GetPortalRect() const { return m_portalRect; }
    float GetPortalZoom() const { return m_portalZoom; }
    /// The cart that collects rewards, in cells, and the most that it takes of each; empty without design data.
    engine::Vec2 GetRewardCartPosition() const { return m_rewardCartPosition; }
    std::shared_ptr<const std::vector<Gift>> GetRewardCartCapacityVector() const { return m_rewardCart; }
    bool IsRewardCartResource(const Gift& gift) const;
    bool IsRewardCartResource(RewardType type, int32_t id) const;
    /// Seconds, like the next.
    int32_t GetBundleLockTime() const { return m_bundleLockTime; }
    int32_t GetPurchaseResponseTimeout() const { return m_purchaseResponseTimeout; }

private:
    void ReadViewOptions(const JsonValue& options);

    std::map<int32_t, std::shared_ptr<BundleData>> m_bundles;
    std::map<std::string, std::shared_ptr<BigBundleConfig>> m_bigBundles;
    std::vector<int32_t> m_beneficium;
    std::vector<int32_t> m_titulus;
    std::vector<std::pair<std::string, int32_t>> m_ordino;
    BundleColor m_bundleColor;
    std::vector<BundleColor> m_bigBundleColors;
    engine::Rect m_portalRect;
    float m_portalZoom = 0;
    std::shared_ptr<const std::vector<Gift>> m_rewardCart;
    engine::Vec2 m_rewardCartPosition;
    int32_t m_bundleLockTime = 0;
    int32_t m_purchaseResponseTimeout = 0;
};
} // namespace Lib

inline const Lib::SaleBundleLib& SaleBundleTable()
{
    return *Lib::Loc::Get<Lib::SaleBundleLib>();
}
