/*
 * Buys lots for resources and counts the purchases of each lot, ahead of the server's answer; the
 * server's own counts replace these whenever they arrive. Rewards that can be given on the spot
 * are handed out at once and the server is merely told. For the others m_purchaseInProgress holds
 * back further waiting purchases until the answer comes or is lost. Apart from that, it remembers
 * which pearl shop lots the player last saw, and at which reset.
 */
#include "shop/PurchaseManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/StringUtils.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "network/GameProtocol.h"
#include "shop/LotsLib.h"
#include "utils/JsonArgs.h"
#include "utils/RequirementUtils.h"

#include "schemas/shopLots_generated.h"

namespace
{
constexpr const char* c_instant = "shop_buyInstant";
constexpr int c_resetDelay = 5; // seconds after which the server has surely begun the day
} // namespace

PurchaseManager::PurchaseManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add("shop_purchases", this, &PurchaseManager::OnGotShopPurchasesInfo);
    m_subscriptions.Add("shop_buy", this, &PurchaseManager::OnPurchaseDone);
    // The rewards of an instant purchase have been given by now, so its answer serves only to
    // check the count.
    m_subscriptions.Add(c_instant, this, &PurchaseManager::CheckCount);
    m_answersLost = protocol->GetAnswersLostSignal().Connect([this] { Reset(); });
}

void PurchaseManager::RequestShopPurchasesInfo()
{
    m_protocol->AddRequestToBatch("shop_purchases", "shop_purchases", false);
}

void PurchaseManager::OnGotShopPurchasesInfo(const JsonValue& result)
{
    // emplace would keep old counts, and lots that the answer leaves out must fall back to 0.
    m_purchasesCount.clear();
    JsonHelper::ReadInt(result, "nextReset", m_shopResetTimestamp);
    JsonHelper::EnumerateObj(result, "purchases", [this](const char* lot, const JsonValue& count) {
        m_purchasesCount.emplace(utils::string::toNumber<int>(lot), JsonHelper::ReadInt<int>(count));
    });
    // With a reset at 1000 and the time at 990 it asks at 1005. If the server still names 1000 at
    // 1010, it asks again at 1015, not at a time already past.
    if (m_shopResetTimestamp > 0) // asks again while the server tells of the old day
        m_resetTimer.Schedule([this] { RequestShopPurchasesInfo(); },
                              std::max<int64_t>(m_shopResetTimestamp, gc()->GetTime(0)) + c_resetDelay);
    m_purchaseInfoSignal.Call();
}

int PurchaseManager::GetPurchasesCount(int lotId) const
{
    return utils::FindOrDefault(m_purchasesCount, lotId);
}

bool PurchaseManager::HaveResourcesForPurchase(int lotId) const
{
    const Lib::ShopLot::ShopLot* lot = LotsTable().GetLot(lotId);
    return lot && Resources().CheckResources(lot->cost());
}

PurchaseManager::Result PurchaseManager::TryPurchaseInstant(int lotId)
{
    ResourceManager* resources = Sl::Get<ResourceManager>();
    const Lib::ShopLot::ShopLot* lot = LotsTable().GetLot(lotId);
    if (!lot || !utils::requirements::MeetsRequirements(lot->requirements()) || !resources->CheckResources(lot->cost()))
        return {};
    const bool instant = CanInstantCollectGifts(lot->rewards());
    // This has to be asked before the price is taken: a refusal by RpcPurchase would come after
    // the resources are gone.
    if (!instant && !CanWait())
        return {};

    Result result;
    resources->RemoveResources(lot->cost());
    if (instant)
    {
        result.reward.gifts = utils::gift::GiftsFromFlat(lot->rewards());
        CollectGifts(result.reward.gifts, {.addResources = true, .throughPortal = true});
    }
    // From here the status is Done for an instant purchase and Waiting for the others.
    result.status = RpcPurchase(lotId, !instant);
    return result;
}

bool PurchaseManager::CanWait() const
{
    return QX_ASSERT(!m_purchaseInProgress, "purchase in progress");
}

PurchaseStatus PurchaseManager::RpcPurchase(int lotId, bool wait)
{
    // Only purchases that wait exclude each other; an instant one goes through while another is
    // waiting.
    if (wait && !CanWait())
        return PurchaseStatus::Refused;
    ++m_purchasesCount[lotId];
    // Both kinds send "shop_buy", but the name before it differs and matches the subscriptions. So
    // the answer to an instant purchase doesn't reach OnPurchaseDone, which would give the rewards
    // a second time.
    m_protocol->AddRequestToBatch(Args{{"lot", lotId}}, wait ? "shop_buy" : c_instant, "shop_buy", false);
    m_protocol->AddStateRequest();
    // An instant purchase must not clear the flag of one that is still waiting, hence the "or"
    // instead of an assignment.
    m_purchaseInProgress |= wait;
    return wait ? PurchaseStatus::Waiting : PurchaseStatus::Done;
}

/// A purchase is counted before it is answered.
void PurchaseManager::CheckCount(const JsonValue& result)
{
    // A refused purchase has left the count one too high, so the server's counts are fetched to
    // replace it.
    if (result.IsFalse())
        RequestShopPurchasesInfo();
}

void PurchaseManager::OnPurchaseDone(const JsonValue& result)
{
    // A refusal takes the same path to the end, so listeners are called and the waiting stops
    // either way.
    CheckCount(result);
    GiftReward reward;
    ReadRewardData(result, reward, false);
    CollectGifts(reward.gifts, {}); // the state that follows brings the resources
    // The flag falls only after this call, so a listener that at once starts another waiting
    // purchase is refused.
    m_purchaseSignal.Call(reward);
    m_purchaseInProgress = false;
}

bool PurchaseManager::IsPearlShopVisited()
{
    using namespace JsonHelperWrite;
    // Read from the settings on first use. A player who has no such setting keeps -1 and is looked
    // up again at the next call, which is why the list is cleared first.
    if (m_visitedResetTimestamp < 0)
    {
        const JVal& visit = UserSettings().GetJsonSetting(UserSettingKeys::PearlShopVisit);
        ReadInt(GetValue(visit, "ts"), m_visitedResetTimestamp);
        m_visitedLots.clear();
        EnumerateArr(visit, "lots", [this](uint64_t, const JVal& lot) {
            if (int id = 0; ReadInt(lot, id))
                m_visitedLots.push_back(id);
        });
    }
    // A visit noted at reset 2000 counts until the next reset moves the shop to 3000. The lists
    // are compared in order, so a newly unlocked lot also makes the shop unvisited.
    return m_visitedResetTimestamp >= m_shopResetTimestamp && m_visitedLots == LotsTable().GetAvailablePearlShopLots();
}

void PurchaseManager::OnPearlTabVisited()
{
    m_visitedLots = LotsTable().GetAvailablePearlShopLots();
    m_visitedResetTimestamp = m_shopResetTimestamp;

    JVal lots(rapidjson::kArrayType);
    for (const int id : m_visitedLots)
        JsonHelperWrite::PushBack(lots, JVal(id));
    // The keys "ts" and "lots" are the ones that IsPearlShopVisited reads back.
    Args visit{{"ts", m_visitedResetTimestamp}, {"lots", std::move(lots)}};
    UserSettings().SetSetting(UserSettingKeys::PearlShopVisit, visit);
}

GAME_MANAGER(PurchaseManager);
GAME_SYNC(ShopPurchases, [] { Purchases().RequestShopPurchasesInfo(); });
