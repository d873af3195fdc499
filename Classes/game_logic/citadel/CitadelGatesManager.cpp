#include "game_logic/citadel/CitadelGatesManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include "schemas/rewards_generated.h"

namespace
{
constexpr const char* c_openIdent = "fairCitadelOpenGate";
constexpr const char* c_stateIdent = "fairCitadelMainRewardState";
constexpr int c_mostGates = 10;

const CitadelEventTerms* GetTerms()
{
    return Citadel().GetTerms();
}
} // namespace

CitadelGatesManager::CitadelGatesManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add(c_openIdent, this, &CitadelGatesManager::OnGotGatesGifts);
    m_subscriptions.Add(c_stateIdent, this, &CitadelGatesManager::OnGotMainRewardState);
    m_gameReadyConnection = EventBus::Instance()->m_gameReady.Connect([this] { RequestMainRewardState(); });
    m_eventConnection = IPromoEvents::Get().GetNotifySignal().Connect([this](int, const std::string& type) {
        constexpr int c_slack = 3; // seconds by which the server's clock may be behind
        if (type == PromoTypes::Citadel)
            m_newEvent.Schedule([this] { RequestMainRewardState(); }, gc()->GetTime(c_slack));
    });
}

int CitadelGatesManager::AvailableGates() const
{
    const CitadelEventTerms* terms = GetTerms();
    if (!terms)
        return 0;
    const CostPair& cost = terms->gateCost;
    if (!cost.HasCost())
        return c_mostGates;
    const int64_t held = Resources().GetResource(cost.resourceId);
    return cost.amount > 0 ? int(std::clamp<int64_t>(held / cost.amount, 0, c_mostGates)) : 0;
}

void CitadelGatesManager::OpenGates(int count)
{
    const CitadelEventTerms* terms = GetTerms();
    if (count <= 0 || !terms)
        return;
    const int available = AvailableGates();
    if (!QX_ASSERT(count <= available, "Open gates x%i, available only %i", count, available))
        count = available;

    m_protocol->AddRequestToBatch(Args{{"count", count}}, c_openIdent, "citadel_openGate", false);
    m_protocol->AddStateRequest(); // after a refusal it brings back what was paid
    if (terms->gateCost.HasCost())
        Resources().AddResource(terms->gateCost.resourceId, -count * terms->gateCost.amount);
    Perks().OnGatesOpen(count);
}

void CitadelGatesManager::OnGotGatesGifts(const JsonValue& answer)
{
    std::vector<Gift> gifts;
    if (JsonHelper::IsObject(answer))
    {
        ReadRewardData(answer, "reward", gifts, true);
        CollectGifts(gifts, {.addResources = true});
        OnGotMainRewardState(answer);
    }
    if (gifts.empty())
        m_protocol->ReportRefusal();
    m_gatesGiftSignal.Call(gifts);
}

void CitadelGatesManager::Multiply(Gift& gift) const
{
    const CitadelEventTerms* terms = GetTerms();
    if (!terms || (gift.type != Lib::RewardType::Unit && gift.type != Lib::RewardType::Spell) ||
        utils::FindOrDefault(terms->unmultiplied, gift.type).contains(gift.id))
        return;
    const auto beyond = terms->multipliers.upper_bound(Buildings().GetCastleLevel());
    if (beyond != terms->multipliers.begin())
        gift.amount *= std::max(std::prev(beyond)->second, 1);
}

void CitadelGatesManager::RequestMainRewardState()
{
    const auto* citadel = Sl::Get<CitadelManager>();
    const EventScheduleInfo* event = citadel->GetActiveTourneyPromo();
    const CitadelEventTerms* terms = event ? citadel->GetCitadelPromoData(event->eventId) : nullptr;
    if (terms && Buildings().GetCastleLevel() >= terms->castleLevel)
        m_protocol->AddRequestToBatch(c_stateIdent, "citadel_state", false);
}

void CitadelGatesManager::OnGotMainRewardState(const JsonValue& answer)
{
    std::string given;
    JsonHelper::ReadString(answer, "mainRewardGivenType", given);
    m_mainRewardGiven = !given.empty();
    if (bool available = false; JsonHelper::ReadBool(answer, "relicRewardAvailable", available))
        m_relicRewardAvailable = available;
    if (m_mainRewardGiven && given != "alter")
        m_relicRewardAvailable = true;
}

GAME_MANAGER(CitadelGatesManager);
