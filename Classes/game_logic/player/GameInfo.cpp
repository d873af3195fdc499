#include "game_logic/player/GameInfo.h"

#include "battle_pass/BattlePassLib.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Saturate.h"
#include "common/utils/Time.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/perks/PerksManager.h"

#include "schemas/units_generated.h"

#include <algorithm>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace
{
constexpr const char* c_category = "General";

const Lib::Units::Type* FindUnitType(int unitId)
{
    const auto* units = Lib::Loc::Get<Lib::UnitLib>();
    return units ? units->GetUnitType(unitId) : nullptr;
}
} // namespace

void ReadJsonProperty(BoostInfo& boost, const JsonValue& value)
{
    ReadInt(value, "id", boost.id);
    ReadInt(value, "buildingId", boost.buildingId);
    ReadInt(value, "typeId", boost.typeId);
    ReadInt(value, "endTimestamp", boost.endTime);
    ReadInt(value, "availableAmount", boost.availableAmount);
}

void ReadResearchMap(const JsonValue& value, std::string_view name)
{
    auto* units = Sl::TryGet<UnitManager>();
    auto* spells = Sl::TryGet<SpellManager>();
    JsonHelper::EnumerateArr(value, name, [=](uint64_t, const JsonValue& research) {
        int id = 0;
        int level = 0;
        if (!ReadInt(research, "level", level))
            return;
        const bool isUnit = ReadInt(research, "unitId", id);
        if (isUnit && units)
            units->UpdateUnitLevel(id, level);
        else if (!isUnit && spells && ReadInt(research, "spellId", id))
            spells->UpdateSpellLevel(id, level);
    });
}

void ReadBoostResearchSet(std::set<int32_t>& ids, const JsonValue& value, std::string_view name)
{
    ids.clear();
    JsonHelper::EnumerateArr(value, name, [&](uint64_t, const JsonValue& id) { ids.insert(ReadInt<int32_t>(id)); });
}

void LogResourceMap(const ResourceMap& resources)
{
    for (const auto& [id, amount] : resources)
        LoggerDoLog(ILogger::Info, c_category, "%i - %ld", id, amount);
}

void GameInfo::FromJson(const JsonValue& answer)
{
    QX_ASSERT(JsonHelper::HasObject(answer, "user"), "Wrong json");
    if (!JsonHelper::HasValue(answer, "user"))
        return;
    const JsonValue& user = GetValue(answer, "user");
    JsonHelper::ReadString(user, "id", m_id);
    JsonHelper::ReadString(user, "villageCaption", m_villageCaption);
    ReadInt(user, "experience", m_experience);
    ReadInt(user, "level", m_level);
    ReadResourceMap(user);
    ReadResearchMap(user, "research");
    ReadUnits(user);
    ReadInt(user, "pvpScore", m_pvpScore);
    ReadInt(user, "protectionExpireTime", m_protectionExpireTime);
    ReadInt(user, "tutorProgress", m_tutorProgress);
    ReadInt(user, "allianceId", m_allianceId);
    JsonHelper::DoForVal(user, "alliance", [this](const JsonValue& alliance) {
        m_clanInfo = std::make_shared<ClanInfo>();
        ReadJsonProperty(*m_clanInfo, alliance);
    });
    ReadInt(user, "registrationTime", m_registrationTime);
    int64_t ago = 0;
    m_lastPaymentTime =
        ReadInt(user, "timeFromLastPayment", ago) ? utils::time::ServerSeconds() - std::max<int64_t>(ago, 0) : 0;
    m_attacksInRow = ReadInt<int>(GetValue(user, "attackIndex"));
}

void GameInfo::ReadUnits(const JsonValue& user)
{
    JsonHelper::EnumerateArr(user, "unit", [this](uint64_t, const JsonValue& unit) {
        const auto id = ReadInt<int32_t>(GetValue(unit, "id"));
        const auto amount = ReadInt<int32_t>(GetValue(unit, "amount"));
        if (amount <= 0)
            return;
        m_units[id] = amount;
        QX_ASSERT(FindUnitType(id), "type Unit %d not found!", id);
    });
    UpdateUnitSlots();
}

void GameInfo::SetExperience(int64_t experience)
{
    m_experience = experience;
    if (gc())
        m_level = gc()->GetGameLib()->GetLevelOfExperience(experience);
}

bool GameInfo::ReadResourceMap(const JsonValue& value)
{
    const int64_t premium = GetStarMoney();
    const bool hasResources = JsonHelper::HasArray(value, "resource");
    if (hasResources)
        m_resources.clear();
    JsonHelper::EnumerateArr(value, "resource", [this](uint64_t, const JsonValue& resource) {
        int id = 0;
        if (ReadInt(resource, "id", id))
            m_resources[id] = ReadInt<int64_t>(GetValue(resource, "amount"));
    });
    SetStarMoney(premium); // it comes apart and survives an array without it

    if (int64_t points = 0; ReadInt(value, "battlePassResource", points))
    {
        if (const int id = BattlePassTable().GetEventResource(); id >= 1 && points != GetResource(id))
            m_resources[id] = points;
    }
    return ReadInt(value, "starmoney", m_resources[c_resourceStarMoney]) || hasResources;
}

int64_t GameInfo::GetResource(int id) const
{
    return utils::FindOrDefault(m_resources, id);
}

void GameInfo::AddResource(int id, int64_t amount)
{
    int64_t& held = m_resources[id];
    LoggerDoLog(ILogger::Info, c_category, "GameInfo::AddResource id: %i amount: %ld have: %ld", id, amount, held);
    held = utils::SaturatedSum(held, amount);
    LoggerDoLog(ILogger::Info, c_category, "now %ld", held);
    if (auto* perks = Sl::TryGet<PerksManager>(); perks && amount < 0)
        perks->OnSpendResource(id, amount);
}

void GameInfo::AddResources(const ResourceMap& resources)
{
    for (const auto& [id, amount] : resources)
        AddResource(id, amount);
}

void GameInfo::RemoveResources(const ResourceMap& resources)
{
    for (const auto& [id, amount] : resources)
        AddResource(id, -amount);
}

bool GameInfo::CheckResources(const ResourceMap& cost) const
{
    return std::ranges::all_of(cost, [this](const auto& part) { return GetResource(part.first) >= part.second; });
}

void GameInfo::SetUnits(const std::map<int32_t, int32_t>& units)
{
    m_units = units;
    std::erase_if(m_units, [](const auto& unit) { return unit.second <= 0; });
    UpdateUnitSlots();
}

void GameInfo::AddUnits(int unitId, int count)
{
    if (count == 0)
        return;
    int& held = m_units[unitId];
    held = utils::SaturatedSum(held, count);
    if (held <= 0)
        m_units.erase(unitId);
    UpdateUnitSlots();
}

void GameInfo::UpdateUnitSlots()
{
    int64_t slots = 0;
    for (const auto& [id, count] : m_units)
    {
        if (const Lib::Units::Type* type = FindUnitType(id))
            slots += int64_t(count) * type->slots();
    }
    m_unitSlots = int(std::min<int64_t>(slots, INT32_MAX));
}

void GameInfo::SetClanInfo(std::shared_ptr<ClanInfo> clan)
{
    m_clanInfo = std::move(clan);
    m_allianceId = m_clanInfo ? m_clanInfo->id : 0;
}

std::shared_ptr<ClanInfo> GameInfo::SortClanInfoByPvpScore()
{
    if (m_clanInfo)
        std::ranges::stable_sort(m_clanInfo->members, std::greater(), &ClanMemberInfo::pvpScore);
    return m_clanInfo;
}
