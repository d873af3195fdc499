/*
 * Takes pictures of a grown village as it opens, with building type 1 selected, and zoomed out.
 */
#include "map_layers/home/HomeMapLayer.h"
#include "tests/support/driver/Driver.h"

TEST(Village, First)
{
    Driver game("grown");
    game.Picture("home");
    game.TapBuilding(1);
    EXPECT_TRUE(gc()->GetHomeMapLayer()->GetMapState().linked);
    game.Wait(1s);
    game.Picture("selected");
    game.Pinch(0.3f);
    game.Picture("far");
}
