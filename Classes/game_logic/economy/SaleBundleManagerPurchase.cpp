/*
 * Stores how offers look and carries out their purchase. Looks and the purchase lock share one
 * settings object per offer: ReadOption draws missing values once and keeps them, StoreOptions
 * changes some and leaves the rest. BuyBundle and BuyBigBundle gather what StartPurchase needs
 * into a Purchase, which notes and locks it before calling the store. OnPurchaseComplete settles
 * from that copy alone, because the lists may have changed in between.
 */
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "utils/JsonArgs.h"
#include "utils/StatManager.h"

#include <cstdlib>

using namespace JsonHelperWrite;

namespace
{
// These texts are keys in the stored settings of players. With another text the old value is no
// longer found, and ReadOption draws a new one.
constexpr const char* c_beneficium = "beneficium";
constexpr const char* c_titleId = "titleId";
constexpr const char* c_decorIndex = "decorIndex";
constexpr const char* c_colorIndex = "bundleColorIndex";
constexpr const char* c_unlockTimestamp = "bundleUnlockTimestamp";

using Options = std::vector<std::pair<const char*, int64_t>>;

Options DrawOptions()
{
    // The index is a raw random number, not reduced to a range here. An unlock time of 0 means
    // that no purchase locks the offer.
    return {{c_decorIndex, std::rand()}, {c_unlockTimestamp, 0}};
}

Options DrawBigOptions()
{
    return {{c_beneficium, SaleBundleTable().GetBigBeneficium()},
            {c_titleId, SaleBundleTable().GetBigTitulusId()},
            {c_decorIndex, std::rand()},
            {c_colorIndex, SaleBundleTable().GetBigBundleColorIndex()},
            {c_unlockTimestamp, 0}};
}

/// Sets options of one bundle and keeps its others.
void StoreOptions(const char* setting, const std::string& member, const Options& options)
{
    // Works on a copy of the whole setting, since SetSetting replaces it as one. Starting from an
    // empty object would lose the looks of the other offers.
    JVal all(rapidjson::kObjectType);
    if (IsObject(UserSettings().GetJsonSetting(setting)))
        Copy(all, UserSettings().GetJsonSetting(setting));
    if (!TryGetObject(all, member))
        SetField(all, member, Args());
    for (const auto& [name, value] : options)
        SetInt(*TryGetObject(all, member), name, value);
    UserSettings().SetSetting(setting, all);
}

/// When it isn't stored yet, all that are missing are drawn and stored.
int64_t ReadOption(const char* setting, const std::string& member, const char* option, Options (*draw)())
{
    // Points into the settings, so it must not be used after StoreOptions has replaced them.
    const JVal& stored = GetValue(UserSettings().GetJsonSetting(setting), member);
    int64_t value = 0;
    if (ReadInt(GetValue(stored, option), value))
        return value;

    Options options = draw();
    // Values that are stored already win over the drawn ones. Without this, asking for one missing
    // option would change the looks the player has seen and clear a running lock.
    for (auto& [name, drawn] : options)
    {
        ReadInt(GetValue(stored, name), drawn);
        // Compared as text, because two equal literals need not share an address.
        if (name == std::string_view(option))
            value = drawn;
    }
    StoreOptions(setting, member, options);
    return value;
}
} // namespace

// Looks

SaleBundleManager::OptionsPlace SaleBundleManager::GetOptionsPlace(int bundleId)
{
    return {UserSettingKeys::BundleViews, "bundle" + std::to_string(bundleId)};
}

/// A bundle that is renewed with another end gets new looks.
SaleBundleManager::OptionsPlace SaleBundleManager::GetOptionsPlace(const BigBundleData& bundle)
{
    // Type "A" with end 1700 and lot 5 gives "bigBundleA17005". The lock is found under the same
    // name, so it too belongs to this one run of the offer.
    std::string member = "bigBundle" + bundle.type + std::to_string(bundle.endTime);
    if (QX_ASSERT(bundle.billing, "SaleBundleManager::GetBigBundleTitleId: wtf bigBundle->billingLot"))
        member += std::to_string(bundle.billing->id);
    return {UserSettingKeys::BigBundleViews, member};
}

int64_t SaleBundleManager::GetBundleIntParam(int bundleId, const char* option)
{
    // Reads the list directly instead of through GetBundles, so asking for a look neither ends
    // offers nor fires signals. An offer that isn't running yields 0 and stores nothing.
    if (!QX_ASSERT(m_bundles.contains(bundleId), "SaleBundleManager::GetBundleIntParam: wtf bundleId (%d)", bundleId))
        return 0;
    const auto [setting, member] = GetOptionsPlace(bundleId);
    return ReadOption(setting, member, option, DrawOptions);
}

int64_t SaleBundleManager::GetBigBundleIntParam(const std::string& type, const char* option, int64_t fallback)
{
    const auto& bundle = utils::FindOrDefault(m_bigBundles, type);
    if (!QX_ASSERT(bundle, "SaleBundleManager::GetBigBundleIntParam: wtf bigBundle (%s)", type.c_str()))
        return fallback;
    const auto [setting, member] = GetOptionsPlace(*bundle);
    return ReadOption(setting, member, option, DrawBigOptions);
}

int SaleBundleManager::GetBundleDecorElementIndex(int bundleId)
{
    return int(GetBundleIntParam(bundleId, c_decorIndex));
}

int64_t SaleBundleManager::GetBundleUnlockTimestamp(int bundleId)
{
    return GetBundleIntParam(bundleId, c_unlockTimestamp);
}

int SaleBundleManager::GetBigBundleBeneficium(const std::string& type)
{
    return int(GetBigBundleIntParam(type, c_beneficium, 315));
}

int SaleBundleManager::GetBigBundleTitleId(const std::string& type)
{
    return int(GetBigBundleIntParam(type, c_titleId, 1));
}

int SaleBundleManager::GetBigBundleDecorElementIndex(const std::string& type)
{
    return int(GetBigBundleIntParam(type, c_decorIndex));
}

int SaleBundleManager::GetBigBundleColorIndex(const std::string& type)
{
    return int(GetBigBundleIntParam(type, c_colorIndex));
}

int64_t SaleBundleManager::GetBigBundleUnlockTimestamp(const std::string& type)
{
    return GetBigBundleIntParam(type, c_unlockTimestamp);
}

/// Older games kept the options of a single big bundle, with its name among them.
void SaleBundleManager::TryRegenerateOldBigBundleSettings()
{
    // The first sync is enough: later ones find the setting converted or written in the new form.
    m_settingsSyncConnection.Disconnect();
    const JVal& stored = UserSettings().GetJsonSetting(UserSettingKeys::BigBundleViews);
    std::string member;
    if (!ReadString(stored, "bundleKey", member))
        return;
    JVal options;
    // Copied before the setting is replaced, as the source lies inside it. With "bundleKey" K and
    // "titleId" 2, the result is an object K that holds "titleId" 2.
    Copy(options, stored);
    RemoveField(options, "bundleKey");
    Args converted{{member, std::move(options)}};
    UserSettings().SetSetting(UserSettingKeys::BigBundleViews, converted);
}

// Buying

bool SaleBundleManager::BuyBundle(int bundleId)
{
    // An offer that isn't running, has no design data or has no lot ends in false before anything
    // is started. The rewards of a plain bundle come from its lot, those of a big one from the
    // offer itself.
    const auto bundle = m_bundles.contains(bundleId) ? SaleBundleTable().GetBundle(bundleId) : nullptr;
    const auto lot = bundle ? BillingTable().GetLot(bundle->billingId) : nullptr;
    return lot && StartPurchase({bundleId, {}, lot->storeLot, lot->additionalReward, GetOptionsPlace(bundleId)});
}

bool SaleBundleManager::BuyBigBundle(const std::string& type)
{
    const auto& bundle = utils::FindOrDefault(m_bigBundles, type);
    return bundle && bundle->billing &&
           StartPurchase({{}, type, bundle->billing->storeLot, bundle->rewards, GetOptionsPlace(*bundle)});
}

bool SaleBundleManager::StartPurchase(const Purchase& purchase)
{
    // Of a product that the store doesn't list no end is ever reported.
    IStoreController* store = Sl::Get<IStoreController>();
    if (m_purchase || !QX_ASSERT(store->GetStoreLot(purchase.storeLot), "No such lot"))
        return false;

    // The store comes last: it may fail at once.
    m_purchase = purchase;
    const int64_t lockedUntil = Sl::Get<TimeManager>()->GetTime(SaleBundleTable().GetBundleLockTime());
    // Has to be stored before BuyLot: a failure reported at once sets the lock back to 0, and
    // writing it afterwards would leave the offer locked. As it lies in the settings, it also
    // holds after a restart.
    StoreOptions(purchase.options.setting, purchase.options.member, {{c_unlockTimestamp, lockedUntil}});
    // Assigning drops the connection of the previous purchase, so one report isn't handled twice.
    m_purchaseConnection =
        store->GetLotBoughtSignal().Connect([this](const std::string& storeLot, bool success, const GiftReward&) {
            OnPurchaseComplete(storeLot, success);
        });
    store->BuyLot(purchase.storeLot);
    return true;
}

void SaleBundleManager::OnPurchaseComplete(const std::string& storeLot, bool success)
{
    // A report without a lot name counts for the running purchase; one for another lot is ignored.
    if (!m_purchase || (m_purchase->storeLot != storeLot && !storeLot.empty()))
        return;
    // Cleared before anything else, so a repeated report returns above, and listeners called
    // further down no longer see the offer as being bought and may start the next purchase.
    const Purchase purchase = *std::exchange(m_purchase, std::nullopt);
    StoreOptions(purchase.options.setting, purchase.options.member, {{c_unlockTimestamp, 0}});
    // After a failure the offer stays in its list, unlocked, and can be bought again.
    if (!success)
        return;

    const std::optional<int>& id = purchase.bundleId;
    StatManager::Parameters event{{"action", "client_farm_reward"}, {"bundle", id ? std::to_string(*id) : "big"}};
    if (!id)
        event["type"] = *purchase.bigBundleType;
    gc()->GetStatManager()->Event("SaleBundleManager", event);

    RequestRewardCartResources();
    ClientFarmReward(purchase.rewards);
    if (id)
    {
        // Erased before the signals, since listeners look into the lists.
        m_bundles.erase(*id);
        Announce({*id}, {});
    }
    else
    {
        m_bigBundles.erase(*purchase.bigBundleType);
        Announce({}, {*purchase.bigBundleType});
    }
    // The server decides whether the offer is renewed; its answer also clears the stored looks if
    // nothing is running any more.
    RequestBundles();
}

void SaleBundleManager::ClientFarmReward(const std::vector<Gift>& gifts)
{
    // GetBuildingType serves as the test, any type but 0 being a building. The gifts and the look
    // at the portal get the same delay, 1 with a building and 0 without, so they stay together.
    const float delay = std::ranges::any_of(gifts, utils::gift::GetBuildingType) ? 1 : 0;
    CollectGifts(gifts, {.addResources = true, .throughPortal = true, .delay = delay, .skipCartResources = true});
    Sl::Get<GuiSignals>()->m_lookAtPortal.Call(delay);
}
