#pragma once

#include "common/utils/Json.h"
#include "engine/base/Geometry.h"
#include "game_logic/village/BuildingTypes.h"

#include <cstdint>
#include <map>
#include <string_view>
#include <vector>

/// The server's record of one building of a village. Times are server time in seconds.
class BuildingInfo
{
public:
    enum ProcessType : int32_t
    {
        Build,
        Destroy,
        NoProcess
    };

    BuildingInfo() = default;
    BuildingInfo(int32_t id, int32_t typeId, int32_t level, engine::Vec2 position, bool completed, int32_t volume,
                 int32_t hitpoints);

    /// Missing members leave their fields alone.
    void FromJson(const JsonValue& value);
    /// Makes this a completed wall of the first level at a cell.
    void FillWallInfo(int32_t x, int32_t y);
    /// Marks it as being worked on from now, for as long as its level takes with the player's boosts.
    void BeginUpgrade();
    /// Whether both look the same on the map.
    bool CompareForView(const BuildingInfo& other) const;
    bool operator<(const BuildingInfo& other) const { return m_id < other.m_id; }

    /// Also the key by which the map finds the building.
    int32_t GetId() const { return m_id; }
    void SetId(int32_t id) { m_id = id; }
    int32_t GetTypeId() const { return m_typeId; }
    void SetTypeId(int32_t typeId) { m_typeId = typeId; }
    int32_t GetLevel() const { return m_level; }
    void SetLevel(int32_t level) { m_level = level; }
    /// The cell of the footprint's corner.
    engine::Vec2 GetPos() const { return m_position; }
    void SetPos(engine::Vec2 position) { m_position = position; }
    bool IsCompleted() const { return m_completed; }
    void SetCompleted(bool completed) { m_completed = completed; }
    /// What it holds, or has produced and waits to be collected.
    int32_t GetVolume() const { return m_volume; }
    void SetVolume(int32_t volume) { m_volume = volume; }
    float GetStorageFill() const { return m_storageFill; }
    void SetStorageFill(float fill) { m_storageFill = fill; }
    /// The amounts that the server lists as the building's reward, by resource id.
    const std::map<int32_t, float>& GetReward() const { return m_reward; }
    void SetReward(int32_t resourceId, float amount) { m_reward[resourceId] = amount; }
    int64_t GetStateTimeStamp() const { return m_stateTimeStamp; }
    int64_t GetCompleteTime() const { return m_completeTime; }
    int64_t GetStartTime() const { return m_startTime; }
    int64_t GetConstructedTimestamp() const { return m_constructedTimeStamp; }
    /// 0 or less: destroyed.
    int32_t GetHitpoints() const { return m_hitpoints; }
    float GetSpeedMultiplier() const { return m_speedMultiplier; }
    ProcessType GetProcessType() const { return m_processType; }

private:
    int32_t m_id = 0;
    int32_t m_typeId = 0;
    int32_t m_level = 0;
    engine::Vec2 m_position;
    bool m_completed = true;
    int32_t m_volume = 0;
    float m_storageFill = 0;
    std::map<int32_t, float> m_reward;
    int64_t m_stateTimeStamp = 0;
    int64_t m_completeTime = 0;
    int64_t m_startTime = 0;
    int64_t m_constructedTimeStamp = 0;
    int32_t m_hitpoints = 0;
    float m_speedMultiplier = 1;
    ProcessType m_processType = NoProcess;
};

/// Adds the records of an array member and orders the list by id. When asked to, collects the ids of destroyed
/// buildings, and for each trap's id the boost id of its charge (0 without one).
void ReadJsonProperty(std::vector<BuildingInfo>& buildings, const JsonValue& value, std::string_view name,
                      std::vector<int32_t>* destroyed = nullptr, std::map<int32_t, int32_t>* trapCharges = nullptr);
