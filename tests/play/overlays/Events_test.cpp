#include "game_logic/player/GiftBuildingsManager.h"
#include "server/Calendar.h"
#include "server/rules/events/TopEvent.h"
#include "tests/play/menus/Menus.h"
#include "top_event/TopEventManager.h"

using namespace home_screen;

namespace
{
Driver::Seconds UntilTheEventsEnd()
{
    return Driver::Seconds(gc()->GetTimeLeft(server::CurrentEventInterval(gc()->GetTime(0)).end));
}

TEST(Events, ComeAndGoOverTheirBuildings)
{
    Driver game("largest", [](server::Turn& turn) { Add(turn, c_present); });
    const std::string left = Over(c_citadelGate);
    EXPECT_THAT(left, testing::ContainsRegex("[0-9]"));
    EXPECT_THAT(Over(c_present), testing::ContainsRegex("[0-9]"));
    EXPECT_EQ(Over(c_port), left);
    EXPECT_EQ(Over(c_tavern), tr("T_OVERLAY_ROULETTE"));

    LookAt(game, c_castle);
    game.Picture("castle");
    game.Tap("marker_crusade.png");
    game.Wait(1s);
    game.Picture("port");
    EXPECT_TRUE(screen::WholeScreen().contains(Layer().GetObjectView(&OnMap(c_port))->toWorld({})));

    game.Skip(UntilTheEventsEnd() - 30s);
    EXPECT_THAT(Over(c_citadelGate), testing::StartsWith("00:00:"));
    game.Skip(40s);
    for (const int type : {c_citadelGate, c_port, c_tavern})
        EXPECT_EQ(Over(type), "") << type;
    EXPECT_EQ(Over(c_castle), "");
    EXPECT_EQ(Over(c_present), "resource_bubble.png");
    LookAt(game, c_present);
    game.Picture("gift");
    Sl::Get<GiftBuildingsManager>()->FarmBuilding(OnMap(c_present).GetServerId());
    game.Settle();
    EXPECT_EQ(Over(c_present), "");
    game.Picture("opened");

    // The next run begins, and ends too.
    game.Skip(1h);
    EXPECT_NE(Over(c_citadelGate), "");
    game.Skip(UntilTheEventsEnd() + 5s);
    EXPECT_EQ(Over(c_citadelGate), "");
}

TEST(Events, ThePavilionOffersItsGiftAndElseTellsItsTime)
{
    Driver game("largest", [](server::Turn& turn) {
        Add(turn, c_pavilion);
        server::TurnTopEvent(turn);
    });
    auto& event = TopEvent();
    game.Skip(Driver::Seconds(std::max<int64_t>(gc()->GetTimeLeft(event.GetTopEventInfo().availableTimestamp), 0) + 2));
    LookAt(game, c_pavilion);
    game.See("T_OVERLAY_GIFT");
    game.Picture("gift");

    event.FarmTopEventBuilding(0);
    game.SeeNo("T_OVERLAY_GIFT");
    game.TapBuilding(c_pavilion);
    game.Picture("menu");
    EXPECT_EQ(Buttons(), (Lines{"T_INFORMATION", "T_HERO_BUTTON", "T_UPGRADE", "T_GIFTS", "T_TOURNAMENT"}));
    Layer().SelectBuilding(nullptr);
    EXPECT_EQ(Over(c_pavilion), Over(c_citadelGate));
}
} // namespace
