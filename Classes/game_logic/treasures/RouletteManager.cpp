/*
 * Runs the wheel on the player's side: it follows the event, asks the server for the state, pays
 * for spins and credits what they win. OnGameReady asks at once or sets m_infoTimer for the next
 * event, and ReadInfo puts the answer into the counters that the free spin questions use.
 * CheckAndSpin covers the price and passes on to SpinNTimes; the answer comes back to OnSpin,
 * which credits the gifts before it signals the result. Push messages change the winner and the
 * jackpot between answers.
 */
#include "game_logic/treasures/RouletteManager.h"

#include "common/network/PushClient.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Random.h"
#include "consumables/ConsumablesManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/treasures/RouletteLib.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include "schemas/consumables_generated.h"

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace rpc
{
namespace
{
constexpr const char* c_promoType = "roulette";
constexpr const char* c_info = "event_roulette_info";
constexpr const char* c_spin = "event_roulette_spin";
constexpr int c_defaultMultiSpinCount = 10;
} // namespace

bool RouletteManager::JackpotWinnerInfo::operator==(const JackpotWinnerInfo& other) const
{
    return id == other.id && villageCaption == other.villageCaption && jackpot == other.jackpot;
}

RouletteManager::RouletteManager(GameProtocol* protocol, network::IPushClient* pushClient)
    : m_protocol(protocol),
      m_subscriptions(protocol)
{
    m_subscriptions.Add(c_info, this, &RouletteManager::OnRouletteInfo);
    m_subscriptions.Add(c_spin, this, &RouletteManager::OnSpin);
    m_connections.AddConnection(
        pushClient->GetSignalForIdent("event.roulette.winnerChange").Connect([this](const JsonValue& body) {
            ReadWinner(body);
            m_jackpotWinnerSignal.Call(m_jackpotWinner);
        }));
    m_connections.AddConnection(
        pushClient->GetSignalForIdent("event.roulette.jackpotSpam").Connect([this](const JsonValue& body) {
            ReadJackpotSum(body);
        }));
    m_connections.AddConnection(EventBus::Instance()->m_gameReady.Connect([this] { OnGameReady(); }));
    // A new event, or a castle that is now large enough, is taken up without a new start of the game.
    const auto renew = [this] {
        // A scheduled timer already has a coming event in hand, so only an idle one leads to a new
        // look. The slots below copy this lambda, since the local is gone once the constructor
        // ends.
        if (!m_infoTimer.IsScheduled())
            OnGameReady();
    };
    m_connections.AddConnection(IPromoEvents::Get().GetNotifySignal().Connect([renew](int, const std::string& type) {
        if (type == c_promoType)
            renew();
    }));
    m_connections.AddConnection(BuildingManager::GetCastleUpgradedSignal().Connect([renew](int) { renew(); }));
}

const EventScheduleInfo* RouletteManager::GetPromoInfo() const
{
    // GetTerms and IsActive rest on this, so below the least castle level the terms are null too
    // and a running event looks like none.
    const bool isOpen = Buildings().GetCastleLevel() >= RouletteTable().GetMinCastleLevel();
    return isOpen ? IPromoEvents::Get().GetCurrentEvent(c_promoType) : nullptr;
}

const RouletteEventTerms* RouletteManager::GetTerms() const
{
    const EventScheduleInfo* event = GetPromoInfo();
    return event ? IPromoEvents::Get().GetRouletteTerms(event->eventId) : nullptr;
}

std::string RouletteManager::GetRouletteEventType() const
{
    const RouletteEventTerms* terms = GetTerms();
    return terms ? terms->rouletteType : std::string();
}

int RouletteManager::GetMultiSpinCount() const
{
    const RouletteEventTerms* terms = GetTerms();
    return terms ? RouletteTable().GetMultiSpinCount(terms->rouletteType) : c_defaultMultiSpinCount;
}

bool RouletteManager::IsArtifactRewardAvailable() const
{
    const RouletteEventTerms* terms = GetTerms();
    return !terms || terms->chestRequirements.MeetsRequirements();
}

void RouletteManager::OnGameReady()
{
    if (IsActive())
    {
        RequestRouletteInfo();
        return;
    }
    const EventScheduleInfo* next = IPromoEvents::Get().GetNearestEvent(c_promoType, true, false);
    if (!next)
        return;
    // Not all players at once.
    const int spread = int(RouletteTable().GetStartRandomSpread());
    // With a start of 1000 and a spread of 60 the request goes out between 1000 and 1060; without
    // a spread, right at the start.
    m_infoTimer.Schedule([this] { RequestRouletteInfo(); }, next->start + (spread > 0 ? RandRange(0, spread) : 0));
}

void RouletteManager::RequestRouletteInfo()
{
    // A request made earlier replaces the planned one, and the idle timer lets a later event be
    // taken up.
    m_infoTimer.Unschedule();
    m_protocol->AddRequestToBatch(c_info, c_info, false);
}

void RouletteManager::OnRouletteInfo(const JsonValue& answer)
{
    ReadInfo(answer);
    m_infoSignal.Call();
}

void RouletteManager::ReadInfo(const JsonValue& answer)
{
    const JsonValue& info = GetValue(answer, "info");
    ReadInt(info, "nextFreeSpinTimestamp", m_nextFreeSpinTimestamp);
    ReadInt(info, "usedFreeSpinCount", m_usedFreeSpinCount);
    ReadInt(info, "jackpotProximity", m_jackpotProximity);
    // Here the winner is only stored; m_jackpotWinnerSignal is called for the push message alone.
    ReadWinner(info);
    ReadJackpotSum(info);
}

void RouletteManager::ReadWinner(const JsonValue& owner)
{
    const JsonValue& winner = GetValue(owner, "winner");
    JsonHelper::ReadString(winner, "id", m_jackpotWinner.id);
    JsonHelper::ReadString(winner, "villageCaption", m_jackpotWinner.villageCaption);
    ReadInt(winner, "timestamp", m_jackpotWinner.timestamp);
    ReadInt(winner, "jackpot", m_jackpotWinner.jackpot);
}

void RouletteManager::ReadJackpotSum(const JsonValue& owner)
{
    // Listeners hear of the sum only when it differs from the last one, whether it came by push or
    // in an answer.
    const int before = m_currentJackpot;
    ReadInt(owner, "jackpot", m_currentJackpot);
    if (m_currentJackpot != before)
        m_jackpotSumSignal.Call(m_currentJackpot);
}

bool RouletteManager::IsFreeSpinAvailable() const
{
    const RouletteEventTerms* terms = GetTerms();
    if (!terms)
        return false;
    // With three free spins, 0 to 2 used leave one open, and -1 means that the server hasn't told
    // yet. Once all are used, the timestamp must have been reached.
    if (m_usedFreeSpinCount < terms->freeSpinCount)
        return m_usedFreeSpinCount >= 0;
    return m_nextFreeSpinTimestamp > 0 && gc()->GetTimeLeft(m_nextFreeSpinTimestamp) < 1;
}

int RouletteManager::GetFreeSpinsLeft() const
{
    const RouletteEventTerms* terms = GetTerms();
    if (!terms)
        return 0;
    // Once the timestamp is reached the full number counts again, whatever was used. Before that,
    // 2 used of 3 leave 1.
    if (gc()->GetTimeLeft(m_nextFreeSpinTimestamp) < 1)
        return terms->freeSpinCount;
    return m_usedFreeSpinCount < 0 ? 0 : terms->freeSpinCount - m_usedFreeSpinCount;
}

void RouletteManager::CheckAndSpin(int count, SpinType type)
{
    const auto isCovered = [&] {
        if (type == SpinType::ConsumableSpin)
            return Consumables().HaveConsumable(Lib::Consumable::Effect::FreeFortuneWheel);
        return type == SpinType::FreeSpin ? IsFreeSpinAvailable() : PayForSpins(count);
    };
    // The count is tested first because isCovered takes the money for a paid spin: a negative
    // count would give a negative total and raise the balance.
    if (count > 0 && isCovered())
        SpinNTimes(count, type);
}

bool RouletteManager::PayForSpins(int count)
{
    const RouletteEventTerms* terms = GetTerms();
    if (!terms || terms->spinCost < 1)
        return false;
    const int64_t total = terms->spinCost * count;
    if (!Shop().CheckStarmoney(total, WantedContentPacker::Create(WantedActionType::SpinRoulette), true))
        return false;
    auto* resources = Sl::Get<ResourceManager>();
    // The balance falls at once, before the server answers: ten spins at 50 take 500. OnSpin asks
    // for the state again if the spin is refused.
    resources->SetStarMoney(resources->GetStarMoney() - total);
    gc()->UpdateGui();
    return true;
}

void RouletteManager::SpinNTimes(int count, SpinType type)
{
    m_spinStartedSignal.Call(count);
    // A consumable spin goes out as not paid, just like a free one; the item added below tells the
    // two apart.
    Args args{{"count", count}, {"isPayed", type == SpinType::PaidSpin}};
    if (type == SpinType::ConsumableSpin)
    {
        const int item = Consumables().GetConsumable(Lib::Consumable::Effect::FreeFortuneWheel);
        JsonHelperWrite::AddInt(args, "useConsumable", item);
        Consumables().OnConsumableUsed(item, 0);
    }
    m_protocol->AddRequestToBatch(args, c_spin, c_spin, false);
}

void RouletteManager::OnSpin(const JsonValue& answer)
{
    SpinResult result;
    ReadRewardData(answer, "reward", result.rewards, true);
    ReadRewardData(answer, "jackpot", result.jackpotRewards, true);
    ReadInfo(answer);
    // ReadInfo has to come before this, so that the result carries the winner as known after this
    // answer. The gifts are credited before the signal, so its listeners must not credit them
    // again.
    result.winner = m_jackpotWinner;
    ReceiveSpinReward(result);
    if (result.IsEmpty()) // what was paid comes back
    {
        m_protocol->AddStateRequest();
        Consumables().RequestConsumablesList();
    }
    m_spinResultSignal.Call(result);
}

void RouletteManager::ReceiveSpinReward(const SpinResult& result)
{
    for (const std::vector<Gift>* gifts : {&result.rewards, &result.jackpotRewards})
        CollectGifts(*gifts, {.addResources = true, .throughPortal = true});
    gc()->UpdateGui();
}
} // namespace rpc

GAME_MANAGER(rpc::RouletteManager);
