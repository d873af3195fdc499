/*
 * Adds a second player and puts a finished level 1 clan hall into that player's village, directly
 * on the server.
 */
#pragma once

#include "server/rules/Alliances.h"
#include "server/rules/Village.h"
#include "tests/support/driver/Driver.h"

/// Another player, who has a clan hall and no clan yet.
inline RawPlayer AddLoner(Driver& game)
{
    RawPlayer other = game.AddPlayer("beginner");
    game.OnServer([&](server::Turn& turn) {
        server::Player& player = *turn.game.world.Find(other.id);
        server::Building hall = server::FinishedBuilding(turn.game.data, server::NextBuildingId(player),
                                                         server::c_clanHall, 1, {20, 20}, turn.now);
        // The hall starts at x 20 and shifts right by one until it has room; the search ends at
        // 40.
        while (hall.x < 40 && !server::HasRoom(turn.game.data, player.buildings, hall))
            ++hall.x;
        player.buildings.push_back(hall);
    });
    return other;
}
