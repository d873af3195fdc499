#include "game_logic/treasures/ArtefactsManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "common/utils/Time.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include "schemas/relicChests_generated.h"

#include <cmath>

using JsonHelper::EnumerateArr;
using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace
{
constexpr const char* c_list = "artefactGetList";
constexpr const char* c_deferredUpdate = "artefacts_deferred_update";
constexpr float c_upgradeShowTime = 2.5f; // seconds

bool Require(bool isThere, const char* what)
{
    if (!isThere)
        LoggerDoLog(ILogger::Error, "ArtefactsManager", "lib error, %s not found", what);
    return isThere;
}

const Lib::ResourceType& ResourceType(int id)
{
    return Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(id);
}
} // namespace

const RelicInfo::Level* RelicInfo::GetLevel(int level) const
{
    return utils::Find(levels, level);
}

ArtefactsManager::ArtefactsManager(GameProtocol* protocol)
    : m_protocol(protocol),
      m_chests("flat/relicChests.fl", "relicChests", "no relicChests in flat lib"),
      m_subscriptions(protocol)
{
    m_subscriptions.Add(c_list, this, &ArtefactsManager::GotArtefacts);
    m_subscriptions.Add("upgradeRelic", this, &ArtefactsManager::GotUpgradedRelic);
    m_subscriptions.Add("createArtefact", this, &ArtefactsManager::OnArtefactCreated);
    m_subscriptions.Add("buyChest",
                        [this](const JsonValue& answer) { OnChestOpened(answer, "result", m_chestSignal); });
    m_subscriptions.Add("farmClanQuestReward",
                        [this](const JsonValue& answer) { OnChestOpened(answer, "reward", m_dailyFarmSignal); });
    m_answersLost = protocol->GetAnswersLostSignal().Connect([this] {
        if (std::exchange(m_upgradeInProgress, false))
            RequestArtefacts(); // whether it was made
    });
}

ArtefactsManager::~ArtefactsManager()
{
    Unschedule(c_deferredUpdate, this);
}

// Rules

void ArtefactsManager::OnGotLibData(const JsonValue& root)
{
    m_chests.Drop();
    ReadLib(root);
    m_gotLibSignal.Call();
}

void ArtefactsManager::ReadLib(const JsonValue& root)
{
    m_artefactsLib.clear();
    m_relicsLib.clear();
    m_chestsLib.clear();
    if (!Require(JsonHelper::HasArray(root, "artefact"), "artefacts array") ||
        !Require(JsonHelper::HasArray(root, "artefactLevel"), "artefacts levels array"))
        return;
    EnumerateArr(root, "artefact", [this](uint64_t, const JsonValue& value) { ReadKind(value); });
    EnumerateArr(root, "artefactLevel", [this](uint64_t, const JsonValue& value) { ReadLevel(value); });
    if (Require(JsonHelper::HasValue(root, "rule"), "rules"))
        ReadSales(GetValue(root, "rule"));
}

void ArtefactsManager::ReadKind(const JsonValue& value)
{
    using Lib::RelicChest::Rarity;
    const int id = ReadInt<int>(GetValue(value, "id"));
    const int rarity = ReadInt<int>(GetValue(value, "relicType"));
    if (rarity < int(Rarity::Common) || rarity > int(Rarity::Legendary))
    {
        (m_artefactsLib[id] = {}).id = id;
        return;
    }
    RelicInfo& relic = m_relicsLib[id] = {};
    relic.id = id;
    relic.relicType = rarity;
    ReadInt(value, "shardResourceId", relic.shardResourceId);
    JsonHelper::ReadString(value, "assetKey", relic.assetKey);
}

void ArtefactsManager::ReadLevel(const JsonValue& value)
{
    const int id = ReadInt<int>(GetValue(value, "artefactId"));
    if (IsArtefact(id))
    {
        ArtefactInfo& artefact = m_artefactsLib[id];
        if (artefact.cost.FromJson(value, "researchCost"))
            QX_ASSERT(artefact.cost.resourceId == c_resourceRuneArtefact, "artefact %i should have cost in rune %i", id,
                      c_resourceRuneArtefact);
        JsonHelper::ReadNumbers(value, "boosts", artefact.boosts);
    }
    else if (IsRelic(id))
    {
        RelicInfo& relic = m_relicsLib[id];
        const int level = ReadInt<int>(GetValue(value, "level"));
        relic.maxLevel = std::max(relic.maxLevel, level);

        RelicInfo::Level& step = relic.levels[level] = {};
        step.artefactId = id;
        step.level = level;
        step.researchCost.FromJson(value, "researchCost");
        ReadInt(value, "shardCost", step.shardCost);
        JsonHelper::ReadNumbers(value, "boosts", step.boosts);
        QX_ASSERT(step.researchCost.resourceId == c_resourceGold, "relics %i level %i should have researchCost in gold",
                  id, level);
        QX_ASSERT(step.shardCost > 0, "relics %i level %i should have shardCost > 0", id, level);
    }
}

void ArtefactsManager::ReadSales(const JsonValue& rule)
{
    if (!Require(JsonHelper::HasValue(rule, "paidRelicChests"), "relic chests rule"))
        return;
    const JsonValue& chests = GetValue(rule, "paidRelicChests");
    Require(JsonHelper::HasValue(chests, "chestForSale"), "chests array");
    EnumerateArr(chests, "chestForSale", [this](uint64_t, const JsonValue& value) {
        const int position = ReadInt<int>(GetValue(value, "position"));
        m_chestsLib[position] = {position, ReadInt<int>(GetValue(value, "chestId"))};
    });

    JsonHelper::DoForVal(rule, "runesToStarmoneyConversion", [this](const JsonValue& sale) {
        QX_ASSERT(ReadInt<int>(GetValue(sale, "resourceId")) == c_resourceRuneArtefact,
                  "runesToStarmoneyConversion rule is broken. resourceId must be = %d", c_resourceRuneArtefact);
        const auto rate = ReadInt<float>(GetValue(sale, "starmoneyCost"));
        if (QX_ASSERT(rate > 0, "runesToStarmoneyConversion rule is broken. rule must contain starmoneyCost value"))
            m_runesPerStarmoney = rate;
    });
}

const ArtefactInfo* ArtefactsManager::GetArtefactById(int id) const
{
    return utils::Find(m_artefactsLib, id);
}

const RelicInfo* ArtefactsManager::GetRelicInfoById(int id) const
{
    return utils::Find(m_relicsLib, id);
}

const RelicInfo* ArtefactsManager::GetRelicInfoByShardId(int resourceId) const
{
    return IsShard(resourceId) ? GetRelicInfoById(ResourceType(resourceId).usage) : nullptr;
}

bool ArtefactsManager::IsShard(int resourceId)
{
    return ResourceType(resourceId).group == Lib::RewardSubtype::RelicShard;
}

int ArtefactsManager::GetRelicRarity(int relicId) const
{
    return utils::FindOrDefault(m_relicsLib, relicId).relicType;
}

int ArtefactsManager::GetShardRarity(int resourceId) const
{
    const RelicInfo* relic = GetRelicInfoByShardId(resourceId);
    return relic ? relic->relicType : 0;
}

int ArtefactsManager::GetRunesSellCost(int64_t runes) const
{
    return int(std::clamp<double>(std::ceil(float(runes) / m_runesPerStarmoney), 0, INT32_MAX));
}

// What the player has

void ArtefactsManager::RequestArtefacts()
{
    m_protocol->AddRequestToBatch(c_list, c_list, false);
}

void ArtefactsManager::GotArtefacts(const JsonValue& answer)
{
    if (!m_orders.AreKnown())
        return RequestArtefacts();
    m_artefacts.clear();
    m_relics.clear();
    EnumerateArr(answer, "artefact", [this](uint64_t, const JsonValue& value) {
        const int id = ReadInt<int>(GetValue(value, "typeId"));
        if (IsArtefact(id))
            m_artefacts.insert(id);
        else if (IsRelic(id))
            m_relics[id] = {id, ReadInt<int>(GetValue(value, "level"))};
    });
    LoadMarkers();
    UpdateRelicsList();
    Home().UpdateBuildingTypeState(BuildingTypes::c_artefactsHouse);
    m_updateSignal.Call();
}

const RelicData* ArtefactsManager::GetRelicById(int id) const
{
    return utils::Find(m_relics, id);
}

int ArtefactsManager::GetRelicLevel(int id) const
{
    return utils::FindOrDefault(m_relics, id).level;
}

bool ArtefactsManager::CreateArtefact(int id)
{
    const ArtefactInfo* artefact = GetArtefactById(id);
    auto* resources = Sl::Get<ResourceManager>();
    if (!artefact || HasArtefact(id) || !resources->CheckResources(artefact->cost))
        return false;

    if (artefact->cost.HasCost())
        resources->AddResource(artefact->cost.resourceId, -artefact->cost.amount);
    m_artefacts.insert(id);
    SetArtefactPageShown();
    m_orders.Send("artefactCreate", Args{{"artefactId", id}}, "createArtefact");
    Boosts().ClearCache();
    m_artefactCreatedSignal.Call(id);
    return true;
}

void ArtefactsManager::OnArtefactCreated(const JsonValue& answer)
{
    const JsonValue& artefact = GetValue(answer, "result");
    const int id = ReadInt<int>(GetValue(artefact, "typeId"));
    if (id <= 0 || ReadInt<int>(GetValue(artefact, "level")) <= 0)
    {
        RequestArtefacts(); // the artefact goes, and the runes come back
        m_protocol->AddStateRequest();
        m_protocol->ReportRefusal();
    }
    else if (m_artefacts.insert(id).second)
        m_artefactCreatedSignal.Call(id);
}

bool ArtefactsManager::AddArtefact(int id)
{
    if (!m_artefacts.insert(id).second)
        return false;
    Boosts().ClearCache();
    if (GetArtefactMarkerAmount() < m_lastSeenArtefactAmount)
        SetArtefactPageShown();
    m_updateSignal.Call();
    return true;
}

void ArtefactsManager::UpgradeRelic(int id)
{
    m_orders.Send("artifact_relic_combineShards", Args{{"relicId", id}}, "upgradeRelic");
    m_protocol->AddStateRequest();
    m_upgradeInProgress = true;
}

void ArtefactsManager::GotUpgradedRelic(const JsonValue& answer)
{
    const JsonValue& relic = GetValue(answer, "relic");
    const int id = ReadInt<int>(GetValue(relic, "typeId"));
    const int level = ReadInt<int>(GetValue(relic, "level"));
    if (!IsRelic(id))
    {
        m_upgradeInProgress = false;
        RequestArtefacts();
        return m_protocol->ReportRefusal();
    }
    m_relics[id] = {id, level};
    Boosts().ClearCache();
    SetRelicPageShown();
    UpdateRelicsList();
    m_upgradeSignal.Call(id);

    const auto finish = [this, level](float) {
        m_upgradeInProgress = false;
        if (level == 1)
            m_updateSignal.Call();
        RequestArtefacts();
    };
    ScheduleOnce(finish, this, c_upgradeShowTime, c_deferredUpdate);
}

void ArtefactsManager::SellAllRunesRpc()
{
    m_protocol->AddRequestToBatch("convertRunesToStarmoney", "convertRunesToStarmoney", false);
    m_protocol->AddStateRequest();
}

// Chests

const Lib::RelicChest::RelicChest* ArtefactsManager::GetChestInfo(int chestId) const
{
    const Lib::RelicChest::RelicChests* file = m_chests.Get();
    if (!file)
        return nullptr;
    const auto* chest = Lib::FindSorted(file->chests(), chestId, &Lib::RelicChest::RelicChest::id);
    QX_ASSERT(chest, "RelicChest %i not found", chestId);
    return chest;
}

const Lib::Rewards* ArtefactsManager::GetChestAssortment(int chestId) const
{
    const auto* chest = GetChestInfo(chestId);
    if (!chest)
        return nullptr;
    const int castle = Buildings().GetCastleLevel();
    const Lib::RelicChest::RelicChestTh* best = nullptr;
    if (chest->content())
    {
        for (const auto* assortment : *chest->content())
            best = assortment->th() <= castle ? assortment : best;
    }
    return QX_ASSERT(best, "RelicChest %i no assortment for th %i", chestId, castle) ? best->rewards() : nullptr;
}

const Lib::Rewards* ArtefactsManager::GetChestSingleAssortment(int chestId) const
{
    const auto* chest = GetChestInfo(chestId);
    if (!chest ||
        !QX_ASSERT(chest->content() && chest->content()->size() > 0, "RelicChest %i with no assortment", chestId))
        return nullptr;
    QX_ASSERT(chest->content()->size() == 1,
              "ArtefactsManager::GetChestAssortment used for chest %i with mulitple assortments", chestId);
    return chest->content()->Get(0)->rewards();
}

void ArtefactsManager::BuyChest(int chestId)
{
    m_protocol->AddRequestToBatch(Args{{"chestId", chestId}}, "buyChest", "artifact_relic_openPaidChest", false);
    m_protocol->AddStateRequest();
}

void ArtefactsManager::FarmClanQuestReward(const std::string& awardedChestId)
{
    m_protocol->AddRequestToBatch(Args{{"awardedChestId", awardedChestId}, {"ts", utils::time::ServerSeconds()}},
                                  "farmClanQuestReward", "alliance_dailyQuest_farmWonChest", false);
}

void ArtefactsManager::OnChestOpened(const JsonValue& answer, const char* member,
                                     Signal<const std::vector<Gift>&>& signal)
{
    std::vector<Gift> gifts;
    EnumerateArr(GetValue(answer, member), "resource", [&gifts](uint64_t, const JsonValue& value) {
        const int id = ReadInt<int>(GetValue(value, "id"));
        const auto amount = ReadInt<int64_t>(GetValue(value, "amount"));
        gifts.emplace_back(Lib::RewardType::Resource, ResourceType(id).group, id, amount);
        Resources().AddResource(id, amount);
    });
    if (gifts.empty())
        m_protocol->ReportRefusal();
    UpdateRelicsList();
    m_updateSignal.Call();
    signal.Call(gifts);
}

GAME_MANAGER(ArtefactsManager);
GAME_SYNC(Artefacts, [] { Artefacts().RequestArtefacts(); });
