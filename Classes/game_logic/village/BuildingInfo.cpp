/*
 * Turns the server's JSON into building records and compares or changes single ones.
 * ReadJsonProperty appends a record for each entry of an array, lets FromJson fill it, gathers
 * destroyed ids and trap charges on request, and sorts the whole list by id at the end. FromJson
 * works over the record's present values, so what the JSON lacks mostly keeps its earlier or
 * default value. BeginUpgrade sets the state of a started construction locally, from the game's
 * clock and the player's boosts.
 */
#include "game_logic/village/BuildingInfo.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"

#include "schemas/buildings_generated.h"

#include <algorithm>
#include <cmath>

constexpr float c_farOffTheMap = 10'000; // cells; no arithmetic on places overflows within it

BuildingInfo::BuildingInfo(int32_t id, int32_t typeId, int32_t level, engine::Vec2 position, bool completed,
                           int32_t volume, int32_t hitpoints)
    : m_id(id),
      m_typeId(typeId),
      m_level(level),
      m_position(position),
      m_completed(completed),
      m_volume(volume),
      m_hitpoints(hitpoints)
{
}

void BuildingInfo::FromJson(const JsonValue& value)
{
    // The search stops at the first key that is found, so serverObjectId counts only where id is
    // missing.
    const bool hasId = JsonHelper::ReadInt(value, "id", m_id) || JsonHelper::ReadInt(value, "serverObjectId", m_id);
    QX_ASSERT(hasId, "Server id not found.");
    JsonHelper::ReadInt(value, "typeId", m_typeId);
    JsonHelper::ReadInt(value, "level", m_level);
    JsonHelper::ReadInt(value, "x", m_position.x);
    JsonHelper::ReadInt(value, "y", m_position.y);
    for (float* cell : {&m_position.x, &m_position.y})
        *cell = std::clamp(*cell, -c_farOffTheMap, c_farOffTheMap);

    std::string process;
    JsonHelper::ReadString(value, "processingType", process);
    // Unlike the other fields, the process and the completed flag are set on each call: an absent
    // or unknown processingType gives NoProcess, and without completed the record counts as
    // completed unless it has inConstruction.
    m_processType = process == "build" ? Build : process == "destroy" ? Destroy : NoProcess;
    if (!JsonHelper::ReadBool(value, "completed", m_completed))
        m_completed = !JsonHelper::HasValue(value, "inConstruction");

    JsonHelper::ReadInt(value, "volume", m_volume);
    JsonHelper::EnumerateArr(JsonHelper::GetValue(value, "reward"), "resource",
                             [this](uint64_t, const JsonValue& resource) {
                                 // A resource listed twice keeps its last amount, since SetReward
                                 // overwrites.
                                 SetReward(JsonHelper::ReadInt<int32_t>(JsonHelper::GetValue(resource, "id")),
                                           JsonHelper::ReadInt<float>(JsonHelper::GetValue(resource, "amount")));
                             });
    JsonHelper::ReadInt(value, "stateTimestamp", m_stateTimeStamp);
    JsonHelper::ReadInt(value, "completeTime", m_completeTime);
    JsonHelper::ReadInt(value, "startTime", m_startTime);
    JsonHelper::ReadInt(value, "completeConstructionTime", m_constructedTimeStamp);
    JsonHelper::ReadInt(value, "hitpoints", m_hitpoints);
    JsonHelper::ReadInt(value, "storageFill", m_storageFill);
    JsonHelper::ReadInt(value, "speedMultiplier", m_speedMultiplier);
}

void BuildingInfo::FillWallInfo(int32_t x, int32_t y)
{
    m_typeId = BuildingTypes::c_wall;
    m_level = 1;
    m_position = {float(x), float(y)};
    m_completed = true;
}

void BuildingInfo::BeginUpgrade()
{
    // The level itself stays as it is; the time comes from the next one. A building at level 3 is
    // timed by level 4, and without a level record the build time starts from 0.
    const auto* level = BuildingTable().GetNearestBuildingLevel(m_typeId, m_level + 1);
    m_completed = false;
    m_processType = Build;
    m_startTime = Sl::Get<TimeManager>()->GetTime(0);
    m_completeTime = m_startTime + Boosts().GetBoostedConstructionTime(level ? level->buildTime() : 0);
}

bool BuildingInfo::CompareForView(const BuildingInfo& other) const
{
    // The tolerance is below one cell: x of 4 and 4.5 count as the same place, 4 and 5 as a move.
    const auto near = [](float left, float right) { return std::abs(left - right) <= 0.9f; };
    return m_id == other.m_id && m_typeId == other.m_typeId && m_level == other.m_level &&
           near(m_position.x, other.m_position.x) && near(m_position.y, other.m_position.y) &&
           m_completed == other.m_completed && m_completeTime == other.m_completeTime &&
           m_startTime == other.m_startTime && m_volume == other.m_volume && m_processType == other.m_processType;
}

namespace
{
void ReadTrapCharge(const BuildingInfo& building, const JsonValue& record, std::map<int32_t, int32_t>& trapCharges)
{
    const Lib::TrapLib& traps = *Lib::Loc::Get<Lib::TrapLib>();
    const auto* charges = traps.GetChargesForBuilding(building.GetTypeId());
    if (!charges || charges->empty())
        return;

    // Creates the entry with 0 before looking at the boosts, so a trap that can be charged but is
    // not shows up as 0, while a building without charge types gets no entry.
    int32_t& charged = trapCharges[building.GetId()];
    JsonHelper::EnumerateArr(record, "boosts", [&](uint64_t, const JsonValue& boost) {
        const auto boostId = JsonHelper::ReadInt<int32_t>(boost);
        const auto* charge = traps.GetChargeType(boostId);
        const bool fits = charge && charge->buildingId == building.GetTypeId();
        if (fits)
            charged = boostId;
        return fits;
    });
}
} // namespace

void ReadJsonProperty(std::vector<BuildingInfo>& buildings, const JsonValue& value, std::string_view name,
                      std::vector<int32_t>* destroyed, std::map<int32_t, int32_t>* trapCharges)
{
    buildings.reserve(buildings.size() + JsonHelper::GetArraySize(JsonHelper::GetArray(value, name)));
    JsonHelper::EnumerateArr(value, name, [&](uint64_t, const JsonValue& element) {
        buildings.emplace_back().FromJson(element);
        // This must precede the sort, while back() is still the record just added. A record
        // without hitpoints keeps the default 0 and so counts as destroyed.
        if (destroyed && buildings.back().GetHitpoints() <= 0)
            destroyed->push_back(buildings.back().GetId());
        if (trapCharges)
            ReadTrapCharge(buildings.back(), element, *trapCharges);
    });
    std::sort(buildings.begin(), buildings.end());
}
