#include "Crusade.h"

using namespace sea;

namespace
{
void ShowAll(Driver& game)
{
    Sea().setScale(Sea().minScale());
    Sea().setPosition(0, 0);
    game.Wait(500ms);
}
} // namespace

TEST(Sea, OpensWithTheStars)
{
    for (const std::vector<int>& stars : std::vector<std::vector<int>>{{}, {2}, {3, 1, 0}, {3, 3, 2, 1, 1, 1}})
    {
        Driver game("grown", Sailor(stars));
        SetSail(game);
        game.Picture("island");
        ShowAll(game);
        game.Picture("map");
    }
}

TEST(Sea, TheCaptainShowsTheChestsToANewcomer)
{
    Driver game("grown");
    SetSail(game);
    game.Picture("arrival");
    game.See("T_CRUSADE_TUTOR_NEXT");
    game.Picture("chests");
    game.Tap("T_CRUSADE_TUTOR_NEXT");
    game.Wait(3s);
    game.Picture("first-island");
    EXPECT_TRUE(Crusade::IsTutorStepCompleted(Crusade::MapIntro));
}
