#pragma once

#include "game_logic/economy/ShopController.h"
#include "game_logic/village/map/Isometry.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/OverlayView/ObjectOverlayAspect.h"
#include "server/rules/Village.h"
#include "tests/play/village/HomeScreen.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/BothScreens.h"
#include "tests/support/driver/Screen.h"

#include <gmock/gmock.h>

/// More building types of the sample game.
enum : int
{
    c_camp = 7,
    c_laboratory = 9,
    c_clanHall = 17,
    c_tavern = 19,
    c_spellTower = 20,
    c_shrine = 37,
    c_present = 70,
    c_pavilion = 80,
    c_jeweler = 136,
    c_arsenal = 140,
    c_citadelGate = 147,
    c_monument = 155,
    c_rubyChest = 1002,
    c_port = 1004
};

inline server::Building& FirstOf(server::Player& player, int typeId)
{
    const auto found = std::ranges::find(player.buildings, typeId, &server::Building::typeId);
    if (found == player.buildings.end())
        throw std::runtime_error("The player has no building of type " + std::to_string(typeId));
    return *found;
}

/// On the first free place from the middle on.
inline server::Building& Add(server::Turn& turn, int typeId)
{
    for (int y = 30; y < 50; ++y)
    {
        for (int x = 20; x < 45; ++x)
        {
            const auto building = server::FinishedBuilding(turn.game.data, server::NextBuildingId(turn.player), typeId,
                                                           1, {x, y}, turn.now);
            if (server::HasRoom(turn.game.data, turn.player.buildings, building))
                return turn.player.buildings.emplace_back(building);
        }
    }
    throw std::runtime_error("The village is full");
}

/// The one of that type with the lowest id.
inline const GameBuilding& OnMap(int typeId)
{
    for (int id = 1; id < 20'000; ++id)
    {
        const GameBuilding* building = gc()->GetHomeMap()->GetBuildingByServerId(id);
        if (building && building->GetTypeId() == typeId)
            return *building;
    }
    throw std::runtime_error("No building of type " + std::to_string(typeId) + " is on the map");
}

/// What floats over the first building of a type; null for nothing.
inline engine::Node* OverlayOf(int typeId)
{
    const auto view = home_screen::Layer().GetCompositeObjectView(&OnMap(typeId));
    return view->GetComponent<ObjectOverlayAspect>()->GetOverlay();
}

/// Its texts, or else the name of its picture.
inline std::string Over(int typeId)
{
    const engine::Node* overlay = OverlayOf(typeId);
    const std::string text = overlay ? screen::TextOf(*overlay) : "";
    return overlay && text.empty() ? overlay->name() : text;
}

inline void LookAt(Driver& game, int typeId)
{
    home_screen::Layer().LookAtIso(OnMap(typeId).GetFootprint().center());
    game.Step();
}
