#pragma once

#include "engine/base/Geometry.h"
#include "game_logic/economy/Gift.h"

#include <cstdint>
#include <limits>
#include <string>
#include <unordered_map>
#include <vector>

/// A shield that the shop sells.
struct Protection
{
    int32_t id = 0;
    int64_t time = 0; // seconds
    CostPair cost;
    std::string assetKey; // the picture, without ".png"

    void FromJson(const JsonValue& value);
};

/// A battle against a village of the game's own.
struct Mission
{
    std::string id;
    int32_t battleTime = 0;
    std::string mapKey;
    std::vector<std::string> parents;
    ResourceMap reward;

    void FromJson(const JsonValue& value);
};

struct ChestInfo
{
    int32_t id = 0;
    int32_t rechargeTime = 0;
    CostPair reward;
    bool conditionsEnabled = false;
    int32_t conditionsCastleLevel = std::numeric_limits<int32_t>::max(); // from which the chest is offered

    void FromJson(const JsonValue& value);
};

/// The soldiers who stand around at the headquarters.
struct StaffSettings
{
    std::unordered_map<int32_t, int32_t> maxCountByType; // by unit type
    int32_t defaultMaxCount = 5;
    float capacityMultiplier = 0.5f;
    int32_t wallWeight = 20;
    engine::Rect fireRect{0, 0, -1, -1};
    std::unordered_map<int32_t, engine::Vec2> barracksExitOffset; // by building type

    void FromJson(const JsonValue& value);
};

/// An upgrade after which the player is asked to rate the game.
struct RateByUpgrade
{
    int32_t id = 0; // of the building type
    int32_t level = 0;
};

struct FreeGemsButtonInfo
{
    bool enabled = false;
    int32_t minTownhallLevel = 0;
};

struct TournamentOptions
{
    bool enabled = true;
};
