#pragma once

#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/GameLibListener.h"

#include <map>
#include <set>

class GameBuilding;

/// What the building shop marks as new, and how many buildings its tabs offer. New is what the castle has unlocked
/// since the player last looked at its group, a building won in an event, and a further builder. What was seen is kept
/// in a file for each player.
class BuildMarkersManager final : private GameLibListener
{
public:
    using ShopGroup = Lib::Buildings::ShopGroup;

    BuildMarkersManager();

    bool IsNew(int typeId) const;
    bool GroupHasNew(ShopGroup group) const;
    bool ShopHasNew() const;
    /// The player has looked at it.
    void SetGroupAsShown(ShopGroup group);

    /// How many buildings there is room for now.
    int GetAvailableCountInGroup(ShopGroup group) const;
    int GetAvailableCount() const;
    const std::set<int>& GetUnlockedIdsForGroup(ShopGroup group) const;
    /// None when the type is in no group.
    ShopGroup GetGroupByUnlockedType(int typeId) const;

    /// Works out anew what the castle has unlocked.
    void UpdateRequirements();
    /// The group that has changed; None stands for all.
    Connectable<ShopGroup>& GetUpdateMarkerConnection() { return m_markersUpdate; }
    void SignalMarkersUpdate(ShopGroup group) { m_markersUpdate.Call(group); }

private:
    /// What the castle has unlocked in one group.
    struct Group
    {
        std::set<int> typeIds;
        std::set<int> resourceIds; // that stand for buildings won in events
    };

    /// Castle levels of one group.
    struct NewInfo
    {
        int unlockLevel = 0; // the highest that brought something
        int seenLevel = 0;   // at which the player looked last
    };

    void OnGotLibData(const JsonValue& root) override;
    void OnGameReady();
    void OnBuildingStarted(const GameBuilding& building);
    void AddCandidate(int typeId, int castleLevel, int allowed);
    int64_t GetUnseenAmount(int resourceId) const;
    bool HasUnseenResources(ShopGroup group) const;
    void FlushNewBuildings() const;

    std::set<int> m_ignoredBuildings;
    ShopGroup m_buildersGroup;
    std::map<ShopGroup, Group> m_groups;
    std::map<int, int> m_unlockLevels; // by type: the castle level that allows the latest one still to be built, or 0

    std::string m_markerFile;
    std::map<ShopGroup, NewInfo> m_newGroups;
    std::map<int, int64_t> m_seenResources;
    int m_seenBuilders = 0;

    Signal<ShopGroup> m_markersUpdate;
    ConnectionContainer m_connections;
};
