/*
 * Gives village tests their common ground: numbers for the building types, short ways to make
 * records, maps and single buildings, and a listener that logs what a map reports. A test makes a
 * map from records, puts a Watcher on it, changes the map and then reads the log. The Watcher also
 * keeps its own set of objects, built from the notifications alone after the start, which can be
 * compared with the map at any moment.
 */
#pragma once

#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingsFactory.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/map/MapListener.h"
#include "tests/support/driver/Driver.h"

#include "schemas/buildings_generated.h"

using engine::Vec2;
using GameCore::Map;
using Lib::ObjectState;
using Lines = std::vector<std::string>;

/// Building types of the sample game.
enum : int
{
    c_castle = 1, // 4 x 4
    c_mine = 2,   // 3 x 3, like the next
    c_store = 4,
    c_barracks = 6,
    c_hut = 8, // 2 x 2, like the next
    c_tower = 10,
    c_wall = 11,
    c_trap = 21,
    c_banner = 61,
    c_lantern = 62,
    c_grove = 201, // 8 x 8, a region
    c_thicket = 202,
    c_oak = 210,
    c_cart = 1003
};

inline BuildingInfo Record(int id, int typeId, Vec2 cell = {}, int level = 1)
{
    // Filled by position, so the order here has to follow that of BuildingInfo.
    return {id, typeId, level, cell, true, 0, 100};
}

/// A village of its own beside the player's.
inline std::shared_ptr<Map> MakeMap(std::vector<BuildingInfo> records)
{
    auto map = std::make_shared<Map>();
    MapController::UpdateMapBuildings(map, records, Map::State::Home);
    return map;
}

/// One that stands on no map.
inline std::shared_ptr<GameBuilding> Loose(int typeId, Vec2 cell, int id = 900)
{
    // The default id is the same for each loose building; give ids where a test has to tell two of
    // them apart.
    std::shared_ptr<GameBuilding> building = GameBuildingsFactoryHome::CreateBuildingPtr(typeId);
    building->SetServerId(id);
    building->SetIsoPos(cell);
    return building;
}

/// Keeps, as a layer does, a pointer to every object that it was told of, and notes what it hears.
class Watcher : public Map::Listener
{
public:
    explicit Watcher(std::shared_ptr<Map> map) : m_map(std::move(map))
    {
        // What already stands on the map is taken over before listening starts, so that later
        // notifications have a complete set to change.
        m_map->ForEachOccupiedBuilding([this](const GameBuilding* building) { m_held.insert(building); });
        for (const auto& [id, unit] : m_map->GetGameUnits())
            m_held.insert(unit.get());
        m_map->AddListener(this);
    }
    ~Watcher() override { m_map->RemoveListener(this); }

    /// Since the last call.
    Lines Heard() { return std::exchange(m_heard, {}); }

    // Finds a missed or surplus notification: an object that came or went unannounced makes the
    // two sets differ. The stored pointers are just compared, not followed, so one left over from
    // a freed object does no harm here.
    bool HoldsExactlyTheMap() const
    {
        std::set<const GameObject*> all;
        m_map->ForEachOccupiedBuilding([&](const GameBuilding* building) { all.insert(building); });
        for (const auto& [id, unit] : m_map->GetGameUnits())
            all.insert(unit.get());
        return all == m_held;
    }

    void ObjectAdded(const GameObject& object) override
    {
        m_held.insert(&object);
        Note("added", object);
    }
    void ObjectRemoving(const GameObject& object) override
    {
        m_held.erase(&object);
        Note("removing", object);
    }
    void BuildingsRemoving(const Map::BuildingList& buildings) override
    {
        // A removal in bulk leaves one "removing" line for each building, as single removals do;
        // the "removed" line comes from BuildingsRemoved().
        for (const GameBuilding* building : buildings)
            ObjectRemoving(*building);
    }
    void BuildingsRemoved() override { m_heard.push_back("removed"); }
    void UpdateGrid() override { m_heard.push_back("grid"); }
    void LocalObjectsChanged(const std::vector<Map::Remains>&) override { m_heard.push_back("remains"); }
    void ObjectMoved(const GameObject& object) override { Note("moved", object); }
    void ObjectStateChanged(const GameObject& object) override { Note("state", object); }
    void StartAttack(const GameObject& object) override { Note("attacks", object); }
    // A dead object stays in the set until its removal is reported.
    void ObjectDied(const GameObject& object) override { Note("died", object); }
    void ObjectHealthChanged(const GameObject& object, bool healed) override
    {
        Note(healed ? "healed" : "hurt", object);
    }
    void MissileAttackLaunch(const Battle::Attack&) override {}
    void MissileAttackArrive(const Battle::Attack&) override {}

private:
    void Note(const std::string& what, const GameObject& object)
    {
        // Objects with equal server ids can't be told apart in the log.
        m_heard.push_back(what + " " + std::to_string(object.GetServerId()));
    }

    // Shared, so the map is still there when the destructor takes the listener off it.
    std::shared_ptr<Map> m_map;
    std::set<const GameObject*> m_held;
    Lines m_heard;
};
