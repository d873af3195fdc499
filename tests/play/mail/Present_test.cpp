#include "game_logic/player/GiftBuildingsManager.h"
#include "tests/play/overlays/Overlays.h"

namespace
{
void WithPresent(server::Turn& turn)
{
    Add(turn, c_present);
}

/// Gives the rubies that the player had before.
int64_t OpenPresent(Driver& game)
{
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(Sl::Get<GiftBuildingsManager>()->GetDueDate()) + 10));
    const int64_t rubies = gc()->GetGameInfo().GetResource(0);
    LookAt(game, c_present);
    game.Tap("gift_icon.png");
    return rubies;
}
} // namespace

TEST(Present, IsOpenedWhenItsTimeHasCome)
{
    Driver game("largest", WithPresent);
    const int64_t rubies = OpenPresent(game);
    game.See("PromoRewardDialog", "T_GIFT_BUILDING_TITLE");
    game.Settle();
    game.Picture("present");
    game.Tap("PromoRewardDialog", "T_COLLECT");
    game.SeeNo("PromoRewardDialog");
    EXPECT_EQ(gc()->GetGameInfo().GetResource(0), rubies + 10);
}

TEST(Present, LeavesNoEmptyLetterWhenItIsRefused)
{
    Driver game("largest", WithPresent);
    game.server.SetAnswer("farmGiftBuilding", "false");
    OpenPresent(game);
    game.Settle();
    game.SeeNo("PromoRewardDialog");
}

TEST(Present, MakesRoomForThatOfTheNextFeast)
{
    Driver game("largest", WithPresent);
    OpenPresent(game);
    game.Tap("PromoRewardDialog", "T_COLLECT");
    const auto mayPlace = [] { return Buildings().CanHaveMoreBuildings(c_present); };
    EXPECT_FALSE(mayPlace());
    while (!Sl::Get<GiftBuildingsManager>()->IsPromoEventActive())
        game.Skip(6h);
    game.Until(mayPlace);
}
