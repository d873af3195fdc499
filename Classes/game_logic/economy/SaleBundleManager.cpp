/*
 * Keeps the two lists of running offers in step with the server, the clock and pushes. Answers and
 * pushes are parsed into fresh records, dropped when ended or hidden, and merged with Put, so an
 * unchanged offer causes no signal. RemoveIf takes out what is no longer listed or has run out,
 * except an offer that is being bought. Announce then tells the listeners, which may call the
 * getters and so enter EndExpired again; for that reason the lists have to be finished before a
 * signal is fired.
 */
#include "game_logic/economy/SaleBundleManager.h"

#include "common/network/PushClient.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Schedule.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"

#include <set>

namespace
{
bool HasEnded(int64_t endTime)
{
    return gc()->GetTimeLeft(endTime) < 1;
}

/// Whether that changed the list.
template <class Key, class Bundle>
bool Put(std::map<Key, std::shared_ptr<const Bundle>>& bundles, const Key& key, const Bundle& bundle)
{
    // A new key gets an empty pointer here, which the last step fills. A changed offer gets a new
    // record instead of being written over, so whoever still holds the old pointer keeps reading
    // consistent values.
    std::shared_ptr<const Bundle>& kept = bundles[key];
    if (kept && *kept == bundle)
        return false;
    kept = std::make_shared<const Bundle>(bundle);
    return true;
}

/// The keys of what was removed.
template <class Key, class Bundle, class Test>
std::vector<Key> RemoveIf(std::map<Key, std::shared_ptr<const Bundle>>& bundles, Test goes)
{
    // The keys are gathered first because erasing inside the loop would invalidate its iterator.
    // They are copies, so callers can still name the offers in signals after the records are gone.
    std::vector<Key> removed;
    for (const auto& [key, bundle] : bundles)
    {
        if (goes(key, *bundle))
            removed.push_back(key);
    }
    for (const Key& key : removed)
        bundles.erase(key);
    return removed;
}

/// Forgets how the ended offers looked. When the settings aren't there yet, the next answer will do.
void ForgetViews(const char* key)
{
    UserSettingsManager& settings = UserSettings();
    if (settings.IsUserSettingsReady())
        settings.DeleteSetting(key);
}
} // namespace

void BundleData::FromJson(const JsonValue& value)
{
    // An unreadable record or an id without design data leaves endTime at 0, which the callers
    // take as ended and skip. Otherwise the end is counted from the moment the offer was earned:
    // earnTime 1000, duration 600 and stopTimer 100 give 1500.
    int64_t earnTime = 0;
    if (!JsonHelper::ReadInt(value, "bundleId", bundleId) || !JsonHelper::ReadInt(value, "earnTime", earnTime))
        return;
    if (const auto bundle = SaleBundleTable().GetBundle(bundleId))
        endTime = earnTime + bundle->duration - bundle->stopTimer;
}

void BigBundleData::FromJson(const JsonValue& value)
{
    JsonHelper::ReadString(value, "type", type);
    JsonHelper::DoForObj(value, "billing",
                         [this](const JsonValue& lot) { billing = std::make_shared<Lib::StoreLot>(lot); });
    // Without an end the rewards are not even read: endTime stays 0 and the record is dropped as
    // ended.
    const bool hasEnd = JsonHelper::ReadInt(value, "endTime", endTime);
    if (QX_ASSERT(hasEnd, "BigBundleData::FromJson: no end timestamp in bigBundle"))
        ReadRewardData(value, "reward", rewards, false);
}

bool BigBundleData::IsHidden() const
{
    // A building counts as owned when it lies in stock as a resource or stands in the village;
    // type 0 means that the gift is no building. The result depends on the state of the game at
    // the time of the call, and it is asked when an answer comes in, not on later checks.
    return std::ranges::any_of(rewards, [](const Gift& gift) {
        const int typeId = utils::gift::GetBuildingType(gift);
        return typeId != 0 &&
               (gc()->GetGameInfo().GetResource(gift.id) > 0 || Buildings().GetBuildingsCountOfType(typeId) > 0);
    });
}

bool BigBundleData::operator==(const BigBundleData& other) const
{
    const auto isIncluded = [this](const Gift& theirs) {
        return std::ranges::any_of(rewards,
                                   [&](const Gift& ours) { return ours == theirs && ours.amount == theirs.amount; });
    };
    // Each parsed record makes its own lot object, so two lots are compared by content; comparing
    // pointers would report a change with every answer. When one is missing, the offers match here
    // only if both are.
    const bool sameLot = billing && other.billing ? *billing == *other.billing : billing == other.billing;
    return sameLot && endTime == other.endTime && std::ranges::all_of(other.rewards, isIncluded);
}

SaleBundleManager::SaleBundleManager(GameProtocol* protocol, network::IPushClient* pushClient)
    : m_protocol(protocol),
      m_subscriptions(protocol)
{
    m_subscriptions.Add("bundle_getActive", this, &SaleBundleManager::OnGotBundles);
    m_subscriptions.Add("getBigBundle", this, &SaleBundleManager::OnGotBigBundles);
    m_subscriptions.Add("bundle_rewardGet", this, &SaleBundleManager::OnGotRewardCart);
    m_subscriptions.Add("bundle_rewardFarm", this, &SaleBundleManager::OnRewardCartFarmed);
    // A lost answer would otherwise leave the farm flag set, and the cart would refuse further
    // requests.
    m_answersLost = protocol->GetAnswersLostSignal().Connect([this] { Reset(); });
    m_pushConnection =
        pushClient->GetSignalForIdent("bundle.give").Connect([this](const JsonValue& body) { OnBundleGiven(body); });
    // Works beside the connection that StartPurchase makes. The lot of the running purchase is
    // left to OnPurchaseComplete, and a report without goods changes nothing here.
    m_deliveryConnection = Store().GetLotBoughtSignal().Connect(
        [this](const std::string& storeLot, bool success, const GiftReward& reward) {
            // One of an earlier session: its goods lie in the cart, and it is no more on offer.
            if (!success || reward.gifts.empty() || (m_purchase && m_purchase->storeLot == storeLot))
                return;
            RequestRewardCartResources();
            RequestBundles();
        });
    m_settingsSyncConnection = UserSettings().GetSyncSignal().Connect([this] { TryRegenerateOldBigBundleSettings(); });
}

SaleBundleManager::~SaleBundleManager()
{
    // The timed check from Announce holds this object and must not run after its end.
    engine::Scheduler::instance().unscheduleAll(this);
}

void SaleBundleManager::RequestBundles()
{
    for (const char* call : {"bundle_getActive", "getBigBundle"})
        m_protocol->AddRequestToBatch(call, call, false);
}

const SaleBundleManager::Bundles& SaleBundleManager::GetBundles()
{
    // The returned reference is to the live map. Code that walks through it must not call a getter
    // on the way, because that may erase the entry it stands on.
    EndExpired();
    return m_bundles;
}

const SaleBundleManager::BigBundles& SaleBundleManager::GetBigBundles()
{
    EndExpired();
    return m_bigBundles;
}

std::shared_ptr<const BundleData> SaleBundleManager::GetBundle(int bundleId)
{
    return utils::FindOrDefault(GetBundles(), bundleId);
}

std::shared_ptr<const BigBundleData> SaleBundleManager::GetBigBundle(const std::string& type)
{
    return utils::FindOrDefault(GetBigBundles(), type);
}

void SaleBundleManager::OnGotBundles(const JsonValue& result)
{
    bool changed = false;
    std::set<int> listed;
    JsonHelper::EnumerateArr(result, "bundles", [&](uint64_t, const JsonValue& value) {
        BundleData bundle;
        bundle.FromJson(value);
        // An ended offer is not listed either, so an older record with the same id is removed
        // below.
        if (HasEnded(bundle.endTime))
            return;
        changed |= Put(m_bundles, bundle.bundleId, bundle);
        listed.insert(bundle.bundleId);
    });

    // The answer is the full list: what it leaves out is over. An offer being bought stays until
    // the store has reported, even if the server has dropped it.
    const auto ended = RemoveIf(m_bundles, [&](int id, auto&) { return !listed.contains(id) && !IsBeingBought(id); });
    if (changed || !ended.empty())
        Announce(ended, {});
    // The setting holds the looks and purchase locks of all plain bundles together, so it is
    // deleted only when none is left. As an offer being bought stays in the list, its lock
    // outlives this too.
    if (m_bundles.empty())
        ForgetViews(UserSettingKeys::BundleViews);
}

void SaleBundleManager::OnGotBigBundles(const JsonValue& result)
{
    bool changed = false;
    std::set<std::string> listed;
    const auto add = [&](uint64_t, const JsonValue& value) {
        BigBundleData bundle;
        bundle.FromJson(value);
        if (HasEnded(bundle.endTime) || bundle.IsHidden())
            return;
        changed |= Put(m_bigBundles, bundle.type, bundle);
        listed.insert(bundle.type);
    };
    // A single offer may come as a bare object instead of an array; both go through the same
    // steps.
    if (JsonHelper::IsObject(result))
        add(0, result);
    JsonHelper::EnumerateArr(result, add);

    const auto ended =
        RemoveIf(m_bigBundles, [&](auto& type, auto&) { return !listed.contains(type) && !IsBeingBought(type); });
    if (changed || !ended.empty())
        Announce({}, ended);
    if (m_bigBundles.empty())
        ForgetViews(UserSettingKeys::BigBundleViews);
}

void SaleBundleManager::OnBundleGiven(const JsonValue& body)
{
    BundleData bundle;
    bundle.FromJson(body);
    // A push adds or replaces one offer and says nothing about the others, so nothing is removed
    // here.
    if (!HasEnded(bundle.endTime) && Put(m_bundles, bundle.bundleId, bundle))
        Announce({}, {});
}

void SaleBundleManager::EndExpired()
{
    // Serves both maps: the type of the key, int or string, picks the matching IsBeingBought.
    const auto isOver = [this](auto& key, auto& bundle) { return HasEnded(bundle.endTime) && !IsBeingBought(key); };
    const auto ended = RemoveIf(m_bundles, isOver);
    const auto endedBig = RemoveIf(m_bigBundles, isOver);
    // Ends the recursion: when a listener of Announce calls a getter, this runs again, finds
    // nothing more to remove and returns. It also keeps the timed check from asking the server
    // each time.
    if (ended.empty() && endedBig.empty())
        return;
    Announce(ended, endedBig);
    RequestBundles();
}

/// Only once both lists are in their new state: listeners look into them.
void SaleBundleManager::Announce(const std::vector<int>& ended, const std::vector<std::string>& endedBig)
{
    // Ends offers on time even when nobody calls a getter. Once both lists are empty there is
    // nothing left to watch, and the next Announce sets up the check again.
    const auto watch = [this](float) {
        EndExpired();
        return m_bundles.empty() && m_bigBundles.empty();
    };
    ScheduleUntil(watch, this, 1, 0, "SaleBundleManager::Update");

    for (const int id : ended)
        m_bundleEnded.Call(id);
    for (const std::string& type : endedBig)
        m_bigBundleEnded.Call(type);
    m_updated.Call();
}

GAME_MANAGER(SaleBundleManager);
GAME_SYNC(Bundles, [] { SaleBundles().RequestBundles(); });
GAME_SYNC(BundleRewards, [] { SaleBundles().RequestRewardCartResources(); });
