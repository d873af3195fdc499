/*
 * Fills a mission's record from a JSON object, one named member per field, with the reward read as
 * a resource map.
 */
#include "game_logic/player/MissionInfo.h"

#include "common/utils/JsonHelper.h"

void MissionInfo::FromJson(const JsonValue& value)
{
    JsonHelper::ReadInt(value, "attackDate", m_date);
    JsonHelper::ReadInt(value, "completeProgress", m_progress);
    JsonHelper::ReadString(value, "id", m_id);
    JsonHelper::ReadInt(value, "stars", m_stars);
    JsonHelper::ReadInt(value, "status", m_status);
    utils::gift::ReadResourceMap(value, "reward", m_reward);
}
