#include "Crusade/CrusadeManager.h"

#include "Crusade/CrusadeUtils.h"
#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/StringUtils.h"
#include "engine/files/Store.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/mail/BattleMessage.h"
#include "game_logic/player/BattleInfo.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include "schemas/crusadeMaps_generated.h"

using namespace JsonHelperWrite;
using SlotType = CrusadeManager::SlotType;
namespace store = engine::store;

namespace
{
constexpr const char* c_packsSetting = "crusadeDeploySets";
constexpr const char* c_seenSetting = "crusadeSeen";
constexpr int c_allStars = 3;

struct SlotKind
{
    SlotType type;
    const char* name;
    const char* plural;
    int32_t CrusadeState::*unlocked;
    std::vector<Lib::CrusadeLib::SlotUnlock> Lib::CrusadeLib::Event::*steps;
};

// By type.
constexpr SlotKind c_kinds[] = {
    {SlotType::Spell, "spell", "spells", &CrusadeState::spellsUnlocked, &Lib::CrusadeLib::Event::spellSlots},
    {SlotType::Unit, "unit", "units", &CrusadeState::unitsUnlocked, &Lib::CrusadeLib::Event::unitSlots},
    {SlotType::Hero, "hero", "heroes", &CrusadeState::heroesUnlocked, &Lib::CrusadeLib::Event::heroSlots},
};

const SlotKind& KindOf(SlotType type)
{
    return c_kinds[QX_ASSERT(size_t(type) < std::size(c_kinds), "wrong slot type") ? size_t(type) : 0];
}

template <class Numbers>
JVal ToArray(const Numbers& numbers)
{
    JVal array(rapidjson::kArrayType);
    for (const int number : numbers)
        PushBack(array, JVal(number));
    return array;
}

/// The key under which the device remembers each player's battle whose commit the server may not have heard.
std::string GetUntoldKey()
{
    return "crusadeCommit" + CredentialsManager::Instance()->GetUserId();
}
} // namespace

// Slots

int CrusadeManager::GetUnlockedSlots(SlotType type) const
{
    return m_state.*KindOf(type).unlocked;
}

const std::vector<Lib::CrusadeLib::SlotUnlock>& CrusadeManager::GetSlotUnlocks(SlotType type) const
{
    QX_ASSERT(IsActive(), "no active crusade");
    return Rules().*KindOf(type).steps;
}

const Lib::CrusadeLib::SlotUnlock* CrusadeManager::FindSlotUnlock(SlotType type, int slot) const
{
    const auto& steps = GetSlotUnlocks(type);
    const auto step = std::ranges::find(steps, slot, &Lib::CrusadeLib::SlotUnlock::slot);
    return step != steps.end() ? &*step : nullptr;
}

CostPair CrusadeManager::GetSlotUnlockCost(SlotType type) const
{
    const Lib::CrusadeLib::SlotUnlock* step = FindSlotUnlock(type, GetUnlockedSlots(type) + 1);
    return step ? step->cost : CostPair();
}

bool CrusadeManager::UnlockSlot(SlotType type)
{
    ResourceManager& resources = Resources();
    const CostPair cost = IsActive() ? GetSlotUnlockCost(type) : CostPair();
    if (!cost.HasCost() || !resources.CheckResources(cost))
        return false;
    ++(m_state.*KindOf(type).unlocked);
    SendBooked(Args{{"type", KindOf(type).name}}, "crusade_buySlot");
    resources.AddResource(cost.resourceId, -cost.amount);
    return true;
}

// Packs

int CrusadeManager::GetDefaultPacksLimit(SlotType type) const
{
    const Lib::CrusadeLib::SlotUnlock* step = FindSlotUnlock(type, GetUnlockedSlots(type));
    return step ? step->basePackLimit : 1;
}

int CrusadeManager::GetPacksLimit(int mapId, int packId, SlotType type) const
{
    const Lib::CrusadeMap::Pack* pack = CrusadeTable().GetPack(GetCurrentEventId(), mapId, type, packId);
    if (pack && pack->limit() > 0)
        return pack->limit();
    return IsActive() ? GetDefaultPacksLimit(type) : 0;
}

CrusadeManager::Slots CrusadeManager::GetCrusadePacks(int mapId) const
{
    return utils::FindOrDefault(m_packs, mapId);
}

bool CrusadeManager::IsNewPack(int mapId, SlotType type, int packId) const
{
    const std::vector<int32_t>& maps = Rules().missionMaps;
    return !maps.empty() && mapId != maps.front() && !utils::FindOrDefault(m_seenPacks, type).contains(packId);
}

void CrusadeManager::StoreCrusadePacks(int mapId, const Slots& slots)
{
    m_packs[mapId] = slots;
    Args armies;
    for (const auto& [id, army] : m_packs)
        AddField(armies, std::to_string(id), ToArray(army));
    Crusade::SetJsonUserSetting(c_packsSetting, armies);

    bool hasNews = false;
    Args seen;
    for (const SlotKind& kind : c_kinds)
    {
        for (const Lib::CrusadeMap::Pack* pack :
             Lib::Each(CrusadeTable().GetPacks(GetCurrentEventId(), mapId, kind.type)))
            hasNews |= m_seenPacks[kind.type].insert(pack->id()).second;
        AddField(seen, kind.plural, ToArray(m_seenPacks[kind.type]));
    }
    if (hasNews)
        Crusade::SetJsonUserSetting(c_seenSetting, seen);
}

void CrusadeManager::ReadCrusadePacks()
{
    m_packs.clear();
    EnumerateObj(Crusade::GetJsonUserSetting(c_packsSetting), [this](const char* mapId, const JVal& army) {
        Slots& slots = m_packs[utils::string::toNumber<int>(mapId)];
        EnumerateArr(army, [&](uint64_t slot, const JVal& packId) {
            if (slot < slots.size())
                ReadInt(packId, slots[slot]);
        });
    });
}

void CrusadeManager::ReadSeen()
{
    m_seenPacks.clear();
    for (const SlotKind& kind : c_kinds)
    {
        EnumerateArr(Crusade::GetJsonUserSetting(c_seenSetting), kind.plural, [&](uint64_t, const JVal& value) {
            if (int packId = 0; ReadInt(value, packId))
                m_seenPacks[kind.type].insert(packId);
        });
    }
}

// Battles

CostPair CrusadeManager::GetBaseBattleCost() const
{
    QX_ASSERT(IsActive(), "no base battle cost");
    return Rules().battleCost;
}

ResourceMap CrusadeManager::GetWholeCost(const ResourceMap& packs) const
{
    ResourceMap cost = packs;
    if (const CostPair base = IsActive() ? GetBaseBattleCost() : CostPair(); base.HasCost())
        cost[base.resourceId] += base.amount;
    return cost;
}

bool CrusadeManager::StartBattle(int mapId, const Slots& slots)
{
    m_lastBattleMapId = mapId;
    std::map<SlotType, std::vector<int>> chosen;
    ResourceMap cost;
    for (size_t slot = 0; slot < slots.size(); ++slot)
    {
        if (slots[slot] <= 0)
            continue;
        const SlotType type = CrusadePack::GetSlotType(slot);
        chosen[type].push_back(slots[slot]);
        const Lib::CrusadeMap::Pack* pack = CrusadeTable().GetPack(GetCurrentEventId(), mapId, type, slots[slot]);
        for (const auto& [id, amount] : utils::gift::ResourceMapFromFlat(pack ? pack->cost() : nullptr))
            cost[id] += amount;
    }
    if (chosen.empty() || !Resources().CheckResources(GetWholeCost(cost)))
    {
        gc()->AddNotification(tr(chosen.empty() ? "T_CRUSADE_NO_ARMY" : "T_CRUSADE_NO_RESOURCES"));
        return false;
    }

    Args army;
    for (const auto& [type, packs] : chosen)
        AddField(army, KindOf(type).plural, ToArray(packs));
    const Args args{{"missionId", mapId}, {"slots", std::move(army)}};
    m_protocol->AddRequestToBatch(args, c_battle, "battle_startCrusade", false);
    return true;
}

void CrusadeManager::OnGotBattle(const JsonValue& answer)
{
    ClearCommit();
    BattleInfo battle;
    battle.FromJson(answer);
    if (battle.errorCode.empty())
    {
        battle.attacker.id = gc()->GetGameInfo().GetId();
        battle.attacker.villageCaption = gc()->GetGameInfo().GetVillageCaption();
        battle.defender.id = std::to_string(battle.targetId);
        battle.defender.villageCaption = CrusadeTable().GetMap(battle.targetId).GetCaption();
    }
    gc()->OnStartBattle(std::move(battle));
}

bool CrusadeManager::ShouldCommit(int mapId, int stars, bool hasWon) const
{
    if (stars < 1 || !hasWon)
        return false;
    return IsMissionMap(mapId) ? GetStars(mapId) < stars
                               : mapId == m_state.portalMapId && gc()->GetGameInfo().IsInClan();
}

void CrusadeManager::PrepareCommit(const std::string& battleId, int mapId, int stars, const ResourceMap& spent,
                                   const ResourceMap& won, bool atBattleEnd)
{
    if (atBattleEnd)
        RequestMessages();
    if (won.empty() || (m_pendingCommit && m_pendingCommit->battleId == battleId))
        return;
    ClearCommit();
    if (!ShouldCommit(mapId, stars, true))
        return;
    m_pendingCommit = CrusadeCommit{battleId, mapId, stars, won, GetWholeCost(spent)};
    if (atBattleEnd && stars >= c_allStars)
        BattleCommit(battleId);
}

void CrusadeManager::BattleCommit(const std::string& battleId)
{
    if (!m_pendingCommit || m_pendingCommit->battleId != battleId || std::exchange(m_pendingCommit->sent, true))
        return;
    const CrusadeCommit commit = *m_pendingCommit;
    const bool isMission = IsMissionMap(commit.mapId);
    const int diff = commit.stars - GetStars(commit.mapId);
    QX_ASSERT(diff > 0, "Crusade commit less stars than before");
    if (isMission)
        m_state.missions[commit.mapId].stars = commit.stars;
    m_state.stars += diff;
    if (m_state.todayStars >= 0)
        m_state.todayStars += diff;
    m_questStarsSignal.Call();

    ResourceManager& resources = Resources();
    for (const auto& [id, amount] : commit.spent)
        resources.AddResource(id, -amount);
    resources.AddResources(commit.won);
    m_committed.insert(battleId);
    store::set(GetUntoldKey(), battleId);
    m_protocol->AddRequestToBatch(Args{{"battleId", battleId}}, c_commit, c_commit, false);

    const int island = isMission ? commit.mapId : 0;
    const Crusade::IslandType type = isMission ? Crusade::IslandType::Map : Crusade::IslandType::Cave;
    if (island != m_mapState.selectedIslandId || type != m_mapState.selectedIslandType)
    {
        m_mapState = {island, type, m_mapState.starsAtSave};
        StoreCrusadeMapState();
    }
    CatchUp();
}

bool CrusadeManager::HasOpenStars(const BattleMessage& report) const
{
    const BattleDefenseResult* result = report.GetResult().GetResult();
    const int island = utils::string::toNumber<int>(report.GetEnemyId());
    if (!result || result->stars <= GetStars(island))
        return false;
    return island != m_state.portalMapId || (result->stars < c_allStars && !m_committed.contains(report.GetBattleId()));
}

/// The line was cut, or the game closed, before the last one was answered. The server books none twice.
bool CrusadeManager::RepeatCommit()
{
    const std::string battleId = store::get(GetUntoldKey(), "");
    if (!battleId.empty())
        m_protocol->AddRequestToBatch(Args{{"battleId", battleId}}, GameProtocol::c_repeatedCommit, c_commit, false);
    return !battleId.empty();
}

void CrusadeManager::OnCommit()
{
    store::set(GetUntoldKey(), "");
    const int64_t energy =
        m_pendingCommit ? utils::FindOrDefault(m_pendingCommit->spent, GetEventEnergyResourceId()) : 0;
    if (energy > 0)
        m_energyFarmSignal.Call(int(-energy));
    ClearCommit();
}
