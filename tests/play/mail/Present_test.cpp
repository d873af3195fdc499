#include "server/Calendar.h"
#include "tests/play/overlays/Overlays.h"

TEST(Present, IsOpenedWhenItsTimeHasCome)
{
    Driver game("largest", [](server::Turn& turn) { Add(turn, c_present); });
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(server::CurrentEventInterval(gc()->GetTime(0)).end) + 10));
    const int64_t rubies = gc()->GetGameInfo().GetResource(0);
    LookAt(game, c_present);
    game.Tap("gift_icon.png");
    game.See("PromoRewardDialog", "T_GIFT_BUILDING_TITLE");
    game.Settle();
    game.Picture("present");
    game.Tap("PromoRewardDialog", "T_COLLECT");
    game.SeeNo("PromoRewardDialog");
    EXPECT_EQ(gc()->GetGameInfo().GetResource(0), rubies + 10);
}
