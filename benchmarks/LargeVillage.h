/*
 * Sets up one crowded scene for measuring and then plays it frame by frame. The constructor fills
 * the village through Fill and only then turns on drawing. Buildings are added to the server's
 * data and fetched by the client, while walkers are put straight on the client's map and kept in
 * m_walkers, from which Frame moves them.
 */
#pragma once

#include "engine/base/Random.h"
#include "engine/scene/Director.h"
#include "map_layers/home/HomeMapLayer.h"
#include "tests/support/driver/Driver.h"

#include "schemas/objects_generated.h"

#include <GLES2/gl2.h>

/// The real game at home, as the largest player, with all of a crowded village in view and every frame drawn.
class LargeVillage
{
public:
    static constexpr int c_objects = 500;
    static constexpr int c_people = 100;

    explicit LargeVillage(Driver::Change prepare = {})
        : game({.player = "largest", .prepare = std::move(prepare), .java = true})
    {
        // Seeded before Fill draws its first place, so that runs get the same places and
        // directions.
        engine::random::seed(15);
        Fill(c_objects, c_people);
        engine::Director::instance().setDrawsFrames(true); // the driver draws only for its pictures
    }

    /// With copies of his buildings, anywhere; and with people who walk in circles, beside those he has.
    void Fill(size_t objects, size_t people)
    {
        // Both counts are totals, not additions: Fill(2000, 400) after the constructor's 500 and
        // 100 adds 300 walkers, and smaller counts add nobody.
        AddBuildings(objects);
        while (m_walkers.size() < people)
            AddWalker();

        HomeMapLayer& layer = *gc()->GetHomeMapLayer();
        layer.setScale(layer.minScale());
        layer.LookAtIso({31, 31});
        layer.HideBound();
    }

    void Frame()
    {
        constexpr float c_frame = 1.0f / 60;
        GameCore::Map& map = *gc()->GetHomeMap();
        for (const auto& walker : m_walkers)
        {
            // Half a radian a second at a speed of 1 makes a circle of radius 2, walked in about
            // 12.6 seconds.
            walker->SetDirection(walker->GetDirection().rotated(c_frame / 2));
            map.ModifyUnit(walker.get()).SetIsoPos(walker->GetIsoPos() + walker->GetDirection() * c_frame);
        }
        engine::Director::instance().step(c_frame);
        glFinish();
    }

    Driver game;

private:
    static float AnyPlace() { return 4 + engine::random::unit() * 52; }

    void AddBuildings(size_t objects)
    {
        game.OnServer([&](server::Turn& turn) {
            std::vector<server::Building>& buildings = turn.player.buildings;
            for (server::Building& building : buildings)
                building.stateTimestamp = turn.now - 24 * 3600; // the mines are full, and say so
            for (size_t i = 0; buildings.size() < objects; ++i)
            {
                // The index runs on into the copies once the player's own buildings are used up;
                // at least one of his must pass the test below.
                server::Building copy = buildings[i];
                // The size grows with each copy kept, so copies get different ids: with 120
                // buildings the next is 5120, then 5121.
                copy.id = 5000 + int(buildings.size());
                copy.x = int(AnyPlace());
                copy.y = int(AnyPlace());
                if (copy.typeId != BuildingTypes::c_castle && !turn.game.data.Building(copy.typeId)->IsRegion())
                    buildings.push_back(copy);
            }
        });
        gc()->RequestBuildings();
        game.Until([&] { return gc()->GetHomeMap()->GetBuildings().size() >= objects; });
        game.Settle();
    }

    void AddWalker()
    {
        const auto walker = std::make_shared<GameUnit>(500 + int(m_walkers.size() % 4), 0);
        walker->SetServerId(1'000'000 + int(m_walkers.size()));
        walker->SetIsoPos({AnyPlace(), AnyPlace()});
        walker->SetDirection(engine::Vec2(1, 0).rotated(engine::random::unit() * 7));
        walker->SetState(Lib::ObjectState::Moving, 0);
        gc()->GetHomeMap()->AddObject(m_walkers.emplace_back(walker));
    }

    std::vector<std::shared_ptr<GameUnit>> m_walkers;
};
