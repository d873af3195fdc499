// The festival's hero rises with its building, and leaves with it.

#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"
#include "tests/play/top_event/Festival.h"
#include "top_event/TopEventManager.h"

namespace
{
constexpr int c_champion = 13;

ON_BOTH_SCREENS(FestivalHero);

TEST_P(FestivalHero, LeavesWithIt)
{
    Driver game({.player = "largest",
                 .prepare =
                     [](server::Turn& turn) {
                         PitchTent(turn, 5);
                         turn.player.resources[c_ribbons] = 12;
                     },
                 .screen = GetParam()});
    const auto open = [&] {
        game.TapBuilding(c_pavilion);
        game.Tap("T_HERO_BUTTON");
        game.See("TavernHeroInfo", "Champion");
    };
    open();
    game.Picture("promised");
    game.Give({{c_ribbons, 30}});
    game.Tap("m_heroUpgradeButton", "m_button_OnUpgrade");
    game.SeeNo("TavernHeroInfo");
    EXPECT_EQ(game.Record().heroes.back().id, c_champion);
    game.Tap("TavernHeroBoughtDialog", "T_OK");

    open();
    game.See("T_HERO_EXPIRES_IN");
    game.Picture("hired");
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(Sl::Get<TopEventManager>()->GetEventBuildingExpireTimestamp())));
    game.Wait(2s);
    game.SeeNo("TavernHeroInfo");
}

TEST(FestivalHeroPage, LeadsToTheTentThatIsToBePitched)
{
    Driver game("largest");
    TavernHeroInfo::Show(c_champion, true, nullptr);
    game.Tap("TavernHeroInfo", "T_TO_THE_TENT");
    game.See("Shop2Dialog", "Festival tent");
}
} // namespace
