#include "game_logic/player/GameInfo.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/alliance/ClanInfo.h"

void ReadJsonProperty(BoostInfo& boost, const JsonValue& value)
{
    JsonHelper::ReadInt(value, "id", boost.id);
    JsonHelper::ReadInt(value, "buildingId", boost.buildingId);
    JsonHelper::ReadInt(value, "typeId", boost.typeId);
    JsonHelper::ReadInt(value, "endTimestamp", boost.endTime);
    JsonHelper::ReadInt(value, "availableAmount", boost.availableAmount);
}

void GameInfo::FromJson(const JsonValue& answer)
{
    if (!QX_ASSERT(JsonHelper::HasObject(answer, "user"), "Wrong json"))
        return;
    const JsonValue& user = JsonHelper::GetObject(answer, "user");
    JsonHelper::ReadString(user, "id", m_id);
    JsonHelper::ReadString(user, "villageCaption", m_villageCaption);
    JsonHelper::ReadInt(user, "experience", m_experience);
    JsonHelper::ReadInt(user, "level", m_level);
    ReadResourceMap(user);
    JsonHelper::EnumerateArr(user, "unit", [this](uint64_t, const JsonValue& unit) {
        const int32_t amount = JsonHelper::ReadInt<int32_t>(JsonHelper::GetValue(unit, "amount"));
        if (amount > 0)
            m_units[JsonHelper::ReadInt<int32_t>(JsonHelper::GetValue(unit, "id"))] = amount;
    });
    JsonHelper::ReadInt(user, "pvpScore", m_pvpScore);
    JsonHelper::ReadInt(user, "protectionExpireTime", m_protectionExpireTime);
    JsonHelper::ReadInt(user, "tutorProgress", m_tutorProgress);
    JsonHelper::ReadInt(user, "allianceId", m_allianceId);
    JsonHelper::DoForVal(user, "alliance", [this](const JsonValue& alliance) {
        m_clanInfo = std::make_shared<ClanInfo>();
        ReadJsonProperty(*m_clanInfo, alliance);
    });
    JsonHelper::ReadInt(user, "registrationTime", m_registrationTime);
    m_attacksInRow = JsonHelper::ReadInt<int>(JsonHelper::GetValue(user, "attackIndex"));
}

bool GameInfo::ReadResourceMap(const JsonValue& value)
{
    const int64_t premium = m_resources[0];
    const bool hasResources = JsonHelper::HasArray(value, "resource");
    if (hasResources)
        m_resources.clear();
    JsonHelper::EnumerateArr(value, "resource", [this](uint64_t, const JsonValue& resource) {
        int id = 0;
        if (JsonHelper::ReadInt(resource, "id", id))
            m_resources[id] = JsonHelper::ReadInt<int64_t>(JsonHelper::GetValue(resource, "amount"));
    });
    // The premium currency comes apart and survives an array without it.
    m_resources[0] = premium;
    return JsonHelper::ReadInt(value, "starmoney", m_resources[0]) || hasResources;
}

int64_t GameInfo::GetResource(int id) const
{
    return utils::FindOrDefault(m_resources, id);
}

void GameInfo::SetClanInfo(std::shared_ptr<ClanInfo> clan)
{
    m_clanInfo = std::move(clan);
    m_allianceId = m_clanInfo ? m_clanInfo->id : 0;
}
