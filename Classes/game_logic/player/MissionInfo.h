#pragma once

#include "game_logic/economy/Gift.h"

#include <string>

/// The player's progress on one single-player mission.
class MissionInfo
{
public:
    void FromJson(const JsonValue& value);

    const std::string& GetId() const { return m_id; }
    int GetStars() const { return m_stars; }
    int GetStatus() const { return m_status; }
    float GetProgress() const { return m_progress; }
    /// When the last attack was, in server time.
    int64_t GetDate() const { return m_date; }
    const ResourceMap& GetReward() const { return m_reward; }

private:
    std::string m_id;
    int m_stars = 0;
    int m_status = 0;
    float m_progress = 0;
    int64_t m_date = 0;
    ResourceMap m_reward;
};
