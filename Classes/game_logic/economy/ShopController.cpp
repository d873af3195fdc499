/*
 * Prices things in starmoney, checks whether an action can be paid for, and buys missing basic
 * resources. A check returns true when the action may go on at once. On false it may have opened a
 * dialog that holds the caller's continuation, and that path checks again, because stock, time and
 * builders can change while the dialog is open. Buying takes starmoney at once, while the
 * resources arrive with the server's answer, which also runs the continuation. Until then
 * m_buyingResources holds back further offers of resources.
 */
#include "game_logic/economy/ShopController.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "engine/base/Scheduler.h"
#include "game_logic/alliance/OnlineAssaultManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "network/GameProtocol.h"
#include "platform/FBEvents.h"
#include "utils/JsonArgs.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"

#include "schemas/buildings_generated.h"

#include <climits>
#include <cmath>

namespace
{
/// Rounded up; a price beyond all numbers stays one that nobody can pay.
int ToPrice(double value)
{
    // 7.2 becomes 8; zero, negative values and NaN become 0. The limit is applied before the cast,
    // as converting a double beyond the range of int is undefined.
    return value > 0 ? int(std::min(std::ceil(value), double(INT_MAX))) : 0;
}

/// What the player holds of these kinds.
ResourceMap GetStockOf(ResourceMap resources)
{
    // The map is a copy: its keys choose the kinds, and its amounts are overwritten.
    for (auto& [id, amount] : resources)
        amount = Resources().GetResource(id);
    return resources;
}

std::string BuildingName(int typeId)
{
    return tr("T_BUILDING_" + std::to_string(typeId));
}
} // namespace

ShopController::ShopController(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add("buyResourcesMulti", this, &ShopController::OnBuyResources);
    // Without this a lost answer would leave the flag set, and CheckResources would keep telling
    // the player to wait.
    m_connections.AddConnection(protocol->GetAnswersLostSignal().Connect([this] { m_buyingResources = false; }));
    m_connections.AddConnection(UserSettings().GetSyncSignal().Connect(
        [this] { m_lastSelectableCost = int(UserSettings().GetIntSetting(UserSettingKeys::SelectableCost, 0)); }));
}

ShopController::~ShopController()
{
    engine::Scheduler::instance().unscheduleAll(this);
}

// Prices. The server counts in the same steps of precision: keep their order.

int ShopController::TimeToStarmoney(int64_t seconds)
{
    const float base = gc()->GetGameLib()->GetTimeCostBaseFactor();
    const float power = gc()->GetGameLib()->GetTimeCostPowFactor();
    if (seconds <= 0 || base <= 0 || power <= 0)
        return 0;
    // The division and the exponent stay in float and only the power is taken in double; another
    // mix could move a result over a whole number and change the price by one. With base 1 and
    // power 2, 3600 seconds are 60 minutes, whose root 7.75 gives 8.
    const float minutes = float(seconds) / base / 60;
    return ToPrice(std::pow(double(minutes), double(1 / power)));
}

// The kind of resource doesn't matter, as one table serves them all; its amounts must ascend for
// the search. With the points 100 for 10 and 200 for 30, an amount of 40 costs 10, 150 costs 20
// and 400 costs 60. A table that can't be used gives a price nobody can pay rather than a free
// one.
int ShopController::ResourcesToStarmoney(int, int64_t amount)
{
    const auto* lib = Lib::Loc::Get<Lib::ResourceLib>();
    const std::vector<int64_t>& resourceCoeff = lib->GetResourcesAmountCoefficient();
    const std::vector<int64_t>& rubyCoeff = lib->GetResourcesCrystalCoefficient();
    if (!QX_ASSERT(rubyCoeff.size() == resourceCoeff.size(), "Each amount needs a price") ||
        !QX_ASSERT(rubyCoeff.size() >= 2, "Too few prices"))
        return INT_MAX;

    // A line through the listed points, flat before the first and in proportion after the last.
    const auto k = size_t(std::ranges::upper_bound(resourceCoeff, amount) - resourceCoeff.begin());
    double price = double(rubyCoeff[k > 0 ? k - 1 : 0]);
    // An amount equal to the last point takes that point's price, since k is then past the end and
    // neither branch applies. Two neighbours with the same price are skipped too, which avoids a
    // division by zero.
    if (amount > resourceCoeff.back())
        price = double(amount) * price / double(std::max<int64_t>(resourceCoeff.back(), 1));
    else if (k > 0 && k < rubyCoeff.size() && rubyCoeff[k] != rubyCoeff[k - 1])
        price += double(amount - resourceCoeff[k - 1]) /
                 (double(resourceCoeff[k] - resourceCoeff[k - 1]) / double(rubyCoeff[k] - rubyCoeff[k - 1]));
    // The way through float is part of the counting steps: it drops digits before rounding up, so
    // a tiny excess from the division doesn't add one to the price.
    return ToPrice(double(float(price)));
}

int ShopController::ResourcesToStarmoney(const ResourceMap& resources)
{
    // The parts are rounded up one by one: 3.2 and 4.1 cost 4 and 5, so 9, not 8. The sum is a
    // double because several parts at INT_MAX would overflow an int.
    double price = 0;
    for (const auto& [id, amount] : resources)
        price += ResourcesToStarmoney(id, amount);
    return ToPrice(price);
}

int ShopController::GetPriceToFinish(const BuildingInfo& building)
{
    // Falls as the building goes on, so a price shown earlier may be higher than the one paid.
    return TimeToStarmoney(gc()->GetTimeLeft(building.GetCompleteTime()));
}

// Checks

bool ShopController::CheckStarmoney(int64_t amount, const Packer& packer, bool closeCurrent)
{
    // Without a continuation the player has to start the action again after buying starmoney.
    return CheckStarmoney(amount, {}, packer, closeCurrent);
}

bool ShopController::CheckStarmoney(int64_t amount, std::function<void()> resume, const Packer& packer,
                                    bool closeCurrent)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::CheckStarmoney");
    const int64_t held = Resources().GetStarMoney();
    LoggerDoLog(ILogger::Info, c_category, held >= amount ? "Starmoney ok" : "Not enough starmoney");
    if (held >= amount)
        return true;
    // The packer gets only the missing part: needing 100 and holding 30 gives 70.
    if (packer)
        packer->PackPair(WantedParamType::RequiredRubies, ToPrice(double(amount) - double(held)));
    // Checked again because the player may have bought less than he needs; then nothing is
    // resumed.
    const auto onBought = [amount, resume = std::move(resume)] {
        if (resume && Resources().GetStarMoney() >= amount)
            resume();
    };
    m_windows->OfferStarmoney(onBought, packer, closeCurrent);
    return false;
}

bool ShopController::CheckBuilders(const std::function<void()>& resume, const Packer& packer)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::CheckBuilders");
    const BuildingManager* buildings = Sl::Get<BuildingManager>();
    const int inUse = buildings->GetBuildersInUse();
    const bool isFree = inUse < buildings->GetBuilders();
    LoggerDoLog(ILogger::Info, c_category, isFree ? "Builders ok" : "Not enough builders");
    if (isFree)
        return true;

    IFBEvents::Instance()->SendEvent("noBuilder", {{"buildersAmount", std::to_string(inUse)}});
    const BuildingInfo* next = buildings->GetBuildingInfoToAccelerate();
    if (QX_ASSERT(next, "No building to accelerate!"))
    {
        // Keeps the id and not the pointer, because the building may be finished or gone by the
        // time the player accepts.
        const auto accept = [this, id = next->GetId(), resume] { FreeBuilder(id, resume); };
        m_windows->OfferBuilder(accept, resume, GetPriceToFinish(*next), packer);
    }
    return false;
}

// Looks up the building and its price anew on each call. When starmoney has to be bought first,
// the whole step is repeated afterwards instead of paying the old price.
void ShopController::FreeBuilder(int serverId, const std::function<void()>& resume)
{
    const BuildingInfo* next = Buildings().GetBuildingInfoToAccelerate();
    const auto again = [=, this] { FreeBuilder(serverId, resume); };
    if (!next || next->GetId() != serverId)
        resume(); // it was finished while the player thought it over
    else if (CheckStarmoney(GetPriceToFinish(*next), again, WantUpgrade(*next)))
        gc()->AccelerateBuilding(serverId, resume);
}

// Goes from what can't be helped to what can: the spending lock, special resources, starmoney,
// then basic resources. The first obstacle ends the check, so the player faces one matter at a
// time. For a cost of 500 gold with 300 held, 200 are offered for sale.
bool ShopController::CheckResources(const ResourceMap& cost, const Resume& resume, const Packer& packer,
                                    bool construction, int expectedBoost)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::CheckResources");
    const auto verdict = [](bool ok) {
        LoggerDoLog(ILogger::Info, c_category, "Resources check: %s", ok ? "Ok" : "FAIL");
        return ok;
    };

    bool spendsBasics = false;
    int64_t starmoney = 0; // all of it, when some is missing
    ResourceMap basics;    // what is missing, like the next
    ResourceMap specials;
    for (const auto& [id, amount] : cost)
    {
        spendsBasics |= IsBasicResource(id);
        const int64_t held = Resources().GetResource(id);
        // Keeps the full amount and not the difference, because CheckStarmoney subtracts what is
        // held itself.
        if (amount > held && id == c_resourceStarMoney)
            starmoney = amount;
        else if (amount > held)
            (IsBasicResource(id) ? basics : specials)[id] = amount - held;
    }

    if (spendsBasics && !CheckSpendingAllowed())
        return verdict(false);
    // Comes before starmoney, as otherwise the player could pay for an action that still can't be
    // done.
    if (!specials.empty())
    {
        ExplainMissingSpecials(specials);
        return verdict(false);
    }
    if (starmoney > 0)
    {
        // Runs the entire check again with the original cost, since other stocks may have changed
        // during the purchase. The action is called only if that passes.
        const auto checkTheRest = [=, this] {
            if (resume && CheckResources(cost, resume, packer, construction, expectedBoost))
                resume->Call();
        };
        return verdict(CheckStarmoney(starmoney, checkTheRest, packer));
    }
    if (basics.empty())
        return verdict(true);

    // Capacity is tested against the full cost, not the missing part: with 300 of 500 held and
    // room for 400, buying 200 would not help. The test stops at the first store that is too
    // small, so one advice is shown.
    if (CheckNothingOnItsWay() &&
        std::ranges::all_of(basics, [&](const auto& part) { return CheckCapacity(part.first, cost.at(part.first)); }))
    {
        LoggerDoLog(ILogger::Info, c_category, "Offer to buy resources");
        packer->PackPair(WantedParamType::RequiredResources, ToString(basics));
        const auto purchase = [=, this] { BuyResources(basics, packer, construction, expectedBoost, resume, true); };
        m_windows->OfferResources(purchase, basics, packer);
    }
    return verdict(false);
}

bool ShopController::CheckNothingOnItsWay() const
{
    if (m_buyingResources)
        gc()->AddNotification(tr("T_ONE_MOMENT_PLS"));
    return !m_buyingResources;
}

bool ShopController::CheckSpendingAllowed()
{
    // Happens even if the assault lock then refuses the spending.
    Armies().FlushRefunds(); // the server has to give them before it is asked to take them
    if (!Sl::Get<OnlineAssaultManager>()->IsOnlineAssaultInProgress())
        return true;
    m_resourcesSpendingLocked.Call();
    return false;
}

/// These can't be bought; of some the player is told where they come from.
void ShopController::ExplainMissingSpecials(const ResourceMap& missing)
{
    // Returns at the first kind that has an explanation, so one message appears at most; the other
    // kinds fail without a word.
    for (const auto& [id, amount] : missing)
    {
        if (id == c_resourceCatalyst)
            return m_windows->ShowTrapCatalystRequirement();
        if (Lib::Loc::Get<Lib::ResourceLib>()->GetDecorIdByResourceId(id) > 0)
            return gc()->AddNotification(tr("T_DECOR_RESOURCE_ERROR"));
    }
}

bool ShopController::CheckCapacity(int resourceId, int64_t needed)
{
    const BuildingManager* buildings = Sl::Get<BuildingManager>();
    if (needed <= buildings->GetMaxResource(resourceId))
        return true;
    LoggerDoLog(ILogger::Info, c_category, "Need to upgrade storage");
    // Without a storage building for the resource there is nothing to advise, and the check just
    // fails. Otherwise the advice depends on whether another storage may still be built.
    if (const int storage = BuildingTable().GetStorageBuildingType(resourceId); storage > 0)
    {
        const char* advice = buildings->CanHaveMoreBuildings(storage) ? "T_BUILD_WAREHOUSES" : "T_NOT_ENOUGH_CAPACITY";
        m_windows->ShowRequirement(tr(advice, BuildingName(storage)));
    }
    return false;
}

bool ShopController::CheckBoost(bool construction, int expectedBoost)
{
    // Below 1 the caller counts on no boost. Otherwise the amounts were made for a certain
    // percentage, and a higher one now means that they no longer fit: with 80 expected, 80 or less
    // passes and 100 stops the purchase.
    if (expectedBoost < 1)
        return true;
    const BoostManager* boosts = Sl::Get<BoostManager>();
    if ((construction ? boosts->GetBoostedConstructionPercent() : boosts->GetBoostedResearchPercent()) <= expectedBoost)
        return true;
    gc()->AddNotification(tr("T_NOTIFY_BOOST_ENDED"));
    m_bpBoostMismatch.Call();
    return false;
}

// The locker is looked up for the level after the current one: at level 3 with 3 as the highest
// available, it is that of level 4. Without a locker the level can't be unlocked by a building,
// and onLocked isn't called. Otherwise it gets the text that names the building to raise.
ShopController::NextLevel ShopController::CheckNextLevelAvailable(
    int typeId, int level, const std::function<void(const std::string&)>& onLocked) const
{
    if (level < Buildings().GetMaxAvailableBuildingLevel(typeId))
        return AVAILABLE;
    std::pair<int, int> locker;
    if (!BuildingTable().GetLocker(Lib::Buildings::UnlockType::Building, typeId, level + 1, locker))
        return UNAVAILABLE;
    if (onLocked)
    {
        const auto [lockerType, lockerLevel] = locker;
        const char* key = lockerLevel < 2 ? "T_CONDITION_BUILDING_FIRST" : "T_CONDITION_BUILDING";
        onLocked(tr(key, BuildingName(lockerType), lockerLevel));
    }
    return LOCKED;
}

// Resources for premium currency

void ShopController::BuyResources(const ResourceMap& resources, const Packer& packer, bool construction,
                                  int expectedBoost, const Resume& resume, bool closeCurrent)
{
    const auto buy = [=, this] { BuyResources(resources, resume, construction, expectedBoost); };
    // The amounts were made for what the player holds now; an attack or a present may change that while he pays.
    const auto buyAfterStore = [=, this, stock = GetStockOf(resources)] {
        if (CheckSpendingAllowed() && GetStockOf(resources) == stock)
            buy();
    };
    if (CheckStarmoney(ResourcesToStarmoney(resources), buyAfterStore, packer, closeCurrent))
        buy();
}

void ShopController::BuyResources(const ResourceMap& resources, const Resume& resume, bool construction,
                                  int expectedBoost)
{
    if (resources.empty())
        return;
    bool boostable = false;
    JVal list;
    for (const auto& [id, amount] : resources)
    {
        LoggerDoLog(ILogger::Info, c_category, "BuyResources %i - %li", id, amount);
        // One wrong entry stops the whole purchase. The refusals all come before the state is
        // changed, so they cost the player nothing and leave no callback behind.
        if (!QX_ASSERT(IsBasicResource(id) && amount > 0, "Not for sale: %i x%li", id, amount))
            return;
        boostable |= BoostTable().IsResourceBoostable(id);
        JsonHelperWrite::PushBack(list, Args{{"id", id}, {"amount", amount}});
    }
    if (boostable && !CheckBoost(construction, expectedBoost))
        return;
    ResourceManager* stock = Sl::Get<ResourceManager>();
    // Worked out again here, so the sum taken belongs to exactly the list that is sent.
    const int price = ResourcesToStarmoney(resources);
    if (!QX_ASSERT(price <= stock->GetStarMoney(), "Resources for %i can't be paid", price))
        return;

    m_buyingResources = true;
    const int requestId = ++m_lastRequestId;
    // The server sends the id back, which is how the answer finds its action. A purchase without
    // an action is stored as well.
    m_buyResourcesCallbacks[requestId] = resume;
    // Paid before the answer comes, so the same starmoney can't be spent twice while waiting. The
    // resources are not added yet; OnBuyResources does that.
    stock->AddStarMoney(-price);
    gc()->UpdateGui();
    m_protocol->AddRequestToBatch(Args{{"resource", std::move(list)}, {"requestId", std::to_string(requestId)}},
                                  "buyResourcesMulti", "buyResourcesMulti", false);
}

void ShopController::OnBuyResources(const JsonValue& result)
{
    using namespace JsonHelper;
    LoggerDoLog(ILogger::Info, c_category, "NetworkGame::OnBuyResources");
    // Lifted before the action runs, since the action may check resources itself and would be told
    // to wait.
    m_buyingResources = false;
    const JsonValue& bought = GetArray(GetValue(result, "reward"), "resource");
    // Adds what the server names and not what was asked for. This has to come before the action,
    // which spends these resources.
    EnumerateArr(bought, [](uint64_t, const JsonValue& resource) {
        Resources().AddResource(ReadInt<int>(GetValue(resource, "id")), ReadInt<int64_t>(GetValue(resource, "amount")));
    });
    if (IsArrayEmpty(bought))
        m_protocol->ReportRefusal();

    const int requestId = ReadInt<int>(GetValue(result, "requestId"));
    // Taken out of the map before it is called, so a repeated answer with this id doesn't run it
    // twice, and the action may start another purchase.
    const auto waiting =
        m_buyResourcesCallbacks.extract(requestId > 0 ? requestId : int(m_buyResourcesCallbacks.size()));
    if (waiting && waiting.mapped())
    {
        waiting.mapped()->Call();
        m_protocol->AddStateRequest(); // a state behind this answer would undo what the action has just paid
    }
    gc()->UpdateGui();
}

GAME_MANAGER(ShopController);
