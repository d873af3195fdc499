/*
 * Carries out purchases once their price is covered. A method works out the cost, builds a
 * continuation for the case that something is missing, and hands both to CheckResources or
 * CheckStarmoney with a packer that tells what the player wanted. When the check returns true, the
 * order goes to the manager in charge and, except for an alliance, Deduct lowers the counters.
 * Some continuations repeat the whole method with its checks, others carry out the order alone;
 * both may run long after the call, so they capture by value.
 */
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/army/ResearchSubject.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/GameBuilding.h"

#include "schemas/relicChests_generated.h"

namespace
{
/// Null after a report when there is none.
const Lib::Boost* FindBoost(int boostId)
{
    const Lib::Boost* boost = BoostTable().GetBoost(boostId);
    QX_ASSERT(boost, "Boost %d is not for sale", boostId);
    return boost;
}

/// The server takes it; until its next state the counters show what will be left.
void Deduct(int resourceId, int64_t amount)
{
    Resources().AddResource(resourceId, -amount);
}

// The id goes under Queue, not Id, so whoever reads this packer has to ask for Queue: GetParamInt
// with Id would report an error and give 0.
ShopController::Packer WantBoost(int boostId)
{
    return WantedContentPacker::Create(WantedActionType::BuyBoost, {{WantedParamType::Queue, boostId}});
}
} // namespace

// What waits for a purchase keeps the building's id: the building may be gone by then.

void ShopController::StartResearch(const GameBuilding* building, const ResearchSubject& subject, int expectedBoost)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::StartResearch");
    // A repeated call passes whatever FindBuilding returns, so null has to end here, before the
    // server id is read.
    if (!building || !CheckBoost(false, expectedBoost) || subject.IsAtMaxLevel())
        return;
    const ResourceMap cost = subject.GetCost();
    if (cost.empty() && !subject.IsSpell()) // a spell's level may be free
        return;

    const int serverId = building->GetServerId();
    // The packer gets the present level and the manager the wanted one: at level 3 the packer says
    // 3 and the research is started for 4.
    const int level = subject.GetLevel();
    const auto action = subject.IsSpell() ? WantedActionType::ResearchSpell : WantedActionType::ResearchUnit;
    // The capture copies the subject itself, not the reference. StartUnitResearch and
    // StartSpellResearch pass a temporary that is gone when they return. Cost and level are asked
    // for anew on the repeat.
    const auto again = [=, this] { StartResearch(FindBuilding(serverId), subject, expectedBoost); };
    // The order of the two conditions matters: the manager is asked only after the check has
    // passed, and the counters drop only if it accepts the research.
    if (CheckResources(cost, Permanent(again), WantedContentPacker::Create(action, subject.id, level), false,
                       expectedBoost) &&
        Sl::Get<ResearchManager>()->StartResearch(subject.type, serverId, subject.id, level + 1, 0))
        for (const auto& [id, amount] : cost)
            Deduct(id, amount);
}

void ShopController::StartUnitResearch(const GameBuilding* building, int unitId, int expectedBoost)
{
    StartResearch(building, {ResearchType::Unit, unitId}, expectedBoost);
}

void ShopController::StartSpellResearch(const GameBuilding* building, int spellId, int expectedBoost)
{
    StartResearch(building, {ResearchType::Spell, spellId}, expectedBoost);
}

bool ShopController::AccelerateResearch(const GameBuilding* building)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::AccelerateResearch");
    ResearchManager* researches = Sl::Get<ResearchManager>();
    const ResearchInfo* research = building ? researches->GetResearchInfo(building->GetServerId()) : nullptr;
    if (!research)
        return false;
    // Speeding up a research is named UpgradeUnit or UpgradeSpell, while starting one is named
    // ResearchUnit or ResearchSpell, so the two wishes can be told apart.
    const auto action =
        research->type == ResearchType::Unit ? WantedActionType::UpgradeUnit : WantedActionType::UpgradeSpell;
    const auto again = [this, serverId = building->GetServerId()] { AccelerateResearch(FindBuilding(serverId)); };
    // The price follows from the time left at this moment. A repeat after a visit to the shop
    // works it out again, and one that finds the research finished stops at the null test above.
    const int price = TimeToStarmoney(gc()->GetTimeLeft(research->endTime));
    if (!CheckStarmoney(price, again, WantedContentPacker::Create(action, research->id, research->level)))
        return false;
    researches->AccelerateResearch(building->GetServerId());
    Deduct(c_resourceStarMoney, price);
    return true;
}

bool ShopController::BuyProtection(int protectionId)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::BuyProtection");
    LoggerDoLog(ILogger::Info, c_category, "Buy BuyProtection: %d", protectionId);
    const CostPair cost = gc()->GetGameLib()->GetProtection(protectionId).cost;
    if (!cost.HasCost())
        return false; // unknown
    QX_ASSERT(cost.resourceId == c_resourceStarMoney, "Protection should have starmoney cost");
    // The repeat drops the result. A caller that got false learns nothing from the return value if
    // the purchase succeeds later.
    const auto again = [=, this] { BuyProtection(protectionId); };
    if (!CheckStarmoney(cost.amount, again, WantedContentPacker::Create(WantedActionType::BuyProtection, protectionId)))
        return false;
    Sl::Get<ProtectionManager>()->BuyProtection(protectionId);
    Deduct(c_resourceStarMoney, cost.amount);
    return true;
}

void ShopController::BoostBuy(int boostId)
{
    const Lib::Boost* boost = FindBoost(boostId);
    const auto again = [=, this] { BoostBuy(boostId); };
    // The null test comes first because the price is read from the boost in the same condition.
    if (!boost || !CheckResources({{c_resourceStarMoney, boost->cost}}, Permanent(again), WantBoost(boostId)))
        return;
    Boosts().BoostBuy(boostId);
    Deduct(c_resourceStarMoney, boost->cost);
}

bool ShopController::BoostBuyForBuilding(int boostId, int buildingId)
{
    const Lib::Boost* boost = FindBoost(boostId);
    const auto again = [=, this] { BoostBuyForBuilding(boostId, buildingId); };
    // A boost priced below 1 is turned down here, which BoostBuy doesn't do.
    if (!boost || boost->cost < 1 || !CheckStarmoney(boost->cost, again, WantBoost(boostId)))
        return false;
    Boosts().BoostBuyForBuilding(boostId, buildingId);
    Deduct(c_resourceStarMoney, boost->cost);
    return true;
}

void ShopController::UpgradeRelic(int relicId, int level, int64_t goldCost)
{
    // Level 0 means there is no relic yet. The packer names the level to be reached: level 0 gives
    // CreateRelic with 1, level 4 gives UpgradeRelic with 5.
    const auto action = level == 0 ? WantedActionType::CreateRelic : WantedActionType::UpgradeRelic;
    // Run as a continuation, this neither checks the gold again nor works out a new cost: it
    // deducts the amount the caller gave at the start.
    const auto upgrade = [relicId, goldCost] {
        Artefacts().UpgradeRelic(relicId);
        Deduct(c_resourceGold, goldCost);
    };
    if (CheckResources({{c_resourceGold, goldCost}}, Permanent(upgrade),
                       WantedContentPacker::Create(action, relicId, level + 1)))
        upgrade();
}

bool ShopController::BuyRelicChest(int chestId)
{
    const auto* chest = Artefacts().GetChestInfo(chestId);
    // Built before the null test, but the chest is read only when the body runs. The test below
    // ends the method before a missing chest can be asked for its price or the continuation handed
    // on.
    const auto buy = [chestId, chest] {
        Artefacts().BuyChest(chestId);
        Deduct(c_resourceStarMoney, chest->price());
    };
    if (!chest || !CheckResources({{c_resourceStarMoney, chest->price()}}, Permanent(buy),
                                  WantedContentPacker::Create(WantedActionType::BuyRelicChest, chestId)))
        return false;
    buy();
    return true;
}

void ShopController::CreateAlliance(const std::string& title, const std::string& description, const std::string& icon,
                                    bool isOpen, int minPvpScore)
{
    AllianceManager* alliances = Sl::Get<AllianceManager>();
    // The strings arrive by reference and are copied here, since the caller's may be gone when the
    // player comes back with enough resources.
    const auto again = [=, this] { CreateAlliance(title, description, icon, isOpen, minPvpScore); };
    // No Deduct follows, so the counters keep their values until something else changes them.
    if (CheckResources(alliances->GetAllianceCreateCost(), Permanent(again),
                       WantedContentPacker::Create(WantedActionType::CreateAlliance)))
        alliances->AllianceCreate(title, description, icon, isOpen, minPvpScore);
}
