#include "tests/support/driver/Driver.h"

TEST(PreparedPlayers, AllComeHome)
{
    for (const char* name : {"new", "beginner", "grown", "largest"})
    {
        Driver game(name);
        EXPECT_EQ(gc()->GetGameInfo().GetId(), game.PlayerId());
        game.Picture(name);
    }
}
