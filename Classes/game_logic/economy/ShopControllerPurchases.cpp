#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/GameBuilding.h"

#include "schemas/relicChests_generated.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"

namespace
{
/// Null after a report when there is none.
const Lib::Boost* FindBoost(int boostId)
{
    const Lib::Boost* boost = Lib::Loc::Get<Lib::BoostLib>()->GetBoost(boostId);
    QX_ASSERT(boost, "Boost %d is not for sale", boostId);
    return boost;
}

ShopController::Packer WantBoost(int boostId)
{
    return WantedContentPacker::Create(WantedActionType::BuyBoost, {{WantedParamType::Queue, boostId}});
}
} // namespace

// What waits for a purchase keeps the building's id: the building may be gone by then.

void ShopController::StartUnitResearch(const GameBuilding* building, int unitId, int expectedBoost)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::StartResearch");
    if (!building || !CheckBoost(false, expectedBoost))
        return;
    const int level = Sl::Get<UnitManager>()->GetLevel(unitId);
    const auto* next = Lib::Loc::Get<Lib::UnitLib>()->GetUnitLevel(unitId, level + 1);
    if (!next || !next->researchCost())
        return;

    const int serverId = building->GetServerId();
    const auto again = [=, this] { StartUnitResearch(FindBuilding(serverId), unitId, expectedBoost); };
    if (CheckResources(Sl::Get<BoostManager>()->GetBoostedResearchCost(next->researchCost()), Permanent(again),
                       WantedContentPacker::Create(WantedActionType::ResearchUnit, unitId, level), false,
                       expectedBoost))
        Sl::Get<ResearchManager>()->StartUnitResearch(serverId, unitId, level + 1, 0);
}

void ShopController::StartSpellResearch(const GameBuilding* building, int spellId, int expectedBoost)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::StartResearch");
    if (!building || !CheckBoost(false, expectedBoost))
        return;
    const int level = Sl::Get<SpellManager>()->GetSpellLevel(spellId);
    const auto* next = Lib::Loc::Get<Lib::SpellLib>()->GetSpellLevel(spellId, level + 1);
    if (!next)
        return;

    const int serverId = building->GetServerId();
    const auto again = [=, this] { StartSpellResearch(FindBuilding(serverId), spellId, expectedBoost); };
    if (CheckResources(Sl::Get<BoostManager>()->GetBoostedResearchCost(next->researchCost()), Permanent(again),
                       WantedContentPacker::Create(WantedActionType::ResearchSpell, spellId, level), false,
                       expectedBoost))
        Sl::Get<ResearchManager>()->StartSpellResearch(serverId, spellId, level + 1, 0);
}

bool ShopController::AccelerateResearch(const GameBuilding* building)
{
    LoggerDoLog(ILogger::Info, c_category, "ShopController::AccelerateResearch");
    ResearchManager* researches = Sl::Get<ResearchManager>();
    const ResearchInfo* research = building ? researches->GetResearchInfo(building->GetServerId()) : nullptr;
    if (!research)
        return false;
    const auto action =
        research->type == ResearchType::Unit ? WantedActionType::UpgradeUnit : WantedActionType::UpgradeSpell;
    const auto again = [this, serverId = building->GetServerId()] { AccelerateResearch(FindBuilding(serverId)); };
    if (!CheckStarmoney(TimeToStarmoney(gc()->GetTimeLeft(research->endTime)), again,
                        WantedContentPacker::Create(action, research->id, research->level)))
        return false;
    researches->AccelerateResearch(building->GetServerId());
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
    const auto again = [=, this] { BuyProtection(protectionId); };
    if (!CheckStarmoney(cost.amount, again, WantedContentPacker::Create(WantedActionType::BuyProtection, protectionId)))
        return false;
    Sl::Get<ProtectionManager>()->BuyProtection(protectionId);
    return true;
}

void ShopController::BoostBuy(int boostId)
{
    const Lib::Boost* boost = FindBoost(boostId);
    const auto again = [=, this] { BoostBuy(boostId); };
    if (boost && CheckResources({{c_resourceStarMoney, boost->cost}}, Permanent(again), WantBoost(boostId)))
        Sl::Get<BoostManager>()->BoostBuy(boostId);
}

bool ShopController::BoostBuyForBuilding(int boostId, int buildingId)
{
    const Lib::Boost* boost = FindBoost(boostId);
    const auto again = [=, this] { BoostBuyForBuilding(boostId, buildingId); };
    if (!boost || boost->cost < 1 || !CheckStarmoney(boost->cost, again, WantBoost(boostId)))
        return false;
    Sl::Get<BoostManager>()->BoostBuyForBuilding(boostId, buildingId);
    return true;
}

void ShopController::UpgradeRelic(int relicId, int level, int64_t goldCost)
{
    const auto action = level == 0 ? WantedActionType::CreateRelic : WantedActionType::UpgradeRelic;
    const auto upgrade = [relicId] { Sl::Get<ArtefactsManager>()->UpgradeRelic(relicId); };
    if (CheckResources({{c_resourceGold, goldCost}}, Permanent(upgrade),
                       WantedContentPacker::Create(action, relicId, level + 1)))
        upgrade();
}

bool ShopController::BuyRelicChest(int chestId)
{
    const auto* chest = Sl::Get<ArtefactsManager>()->GetChestInfo(chestId);
    const auto buy = [chestId] { Sl::Get<ArtefactsManager>()->BuyChest(chestId); };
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
    const auto again = [=, this] { CreateAlliance(title, description, icon, isOpen, minPvpScore); };
    if (CheckResources(alliances->GetAllianceCreateCost(), Permanent(again),
                       WantedContentPacker::Create(WantedActionType::CreateAlliance)))
        alliances->AllianceCreate(title, description, icon, isOpen, minPvpScore);
}
