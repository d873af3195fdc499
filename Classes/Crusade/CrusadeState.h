#pragma once

#include "common/utils/Json.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace Crusade
{
enum class IslandType : int32_t
{
    Map,
    Shop,
    Tavern,
    Totem,
    Skelet,
    Cave,
    LightHouse
};
} // namespace Crusade

/// What the parts of the crusade's tutorial tell one another.
enum class CrusadeTutorAction : int32_t
{
    StartWindowShown,
    StartPortAnim,
    StartWindowDone,
    SkeletonAdviser,
    SelectSkeleton,
    ZoomToRewards,
    RewardsAdviser,
    RewardsAdviserDone,
    PreBattleAdviser,
    BattleCostAdviserShown,
    PackSelected,
    PackItemRefresh,
    DeployCostChanged
};

/// The island that was selected last.
struct CrusadeMapState
{
    int32_t selectedIslandId = -1;
    Crusade::IslandType selectedIslandType = Crusade::IslandType::Map;
    int32_t starsAtSave = -1; // all the player had then

    bool IsInited() const { return selectedIslandId >= 0; }
};

/// The player's crusade as the server reports it.
struct CrusadeState
{
    struct Mission
    {
        int32_t stars = 0;
        int32_t progress = 0;
    };

    std::map<int32_t, Mission> missions;  // by island
    std::set<int32_t> rewards;            // the chests that were taken
    std::set<int32_t> energy;             // the totems that were taken
    std::map<int32_t, int32_t> purchases; // of today, by lot
    int32_t unitsUnlocked = 2;
    int32_t spellsUnlocked = 0;
    int32_t heroesUnlocked = 0;
    int32_t portalMapId = 0; // the cave's next battle
    int32_t stars = 0;
    int32_t todayStars = 0; // -1 once the daily quest is collected
    bool started = false;
    int64_t nextDay = 0; // server time

    void FromJson(const JsonValue& value);
};

/// An alliance's place in the tournament.
struct CrusadeTopData
{
    std::string icon;
    std::string title;
    int32_t place = 0;
    int32_t allianceId = 0;
    int32_t skulls = 0;
    int32_t members = 0;
    int32_t rewardIcon = 0;
    int32_t reward = 0; // pearls

    void FromJson(const JsonValue& value);
};

struct CrusadeTopAllianceMember
{
    std::string id;
    std::string villageCaption;
    int32_t skulls = 0;
    float multiplier = 1;
};

/// What the members of one alliance have done for it.
struct CrusadeTopAllianceData
{
    int32_t place = 0;
    int32_t skulls = 0;
    int32_t rewardIcon = 0;
    int32_t reward = 0; // pearls
    std::vector<CrusadeTopAllianceMember> members;

    void FromJson(const JsonValue& value);
};
