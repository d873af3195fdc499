// The festival's hero rises with its building, and leaves with it.

#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"
#include "game_logic/heroes/HeroManager.h"
#include "server/Calendar.h"
#include "tests/play/top_event/Festival.h"
#include "tests/support/driver/Battlefield.h"
#include "tests/support/driver/Books.h"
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
    game.Tap("TavernHeroInfo", "m_button_OnInfo");
    game.SeeNo("T_HERO_EXPIRES_IN"); // it would cover what the back says
    game.Picture("back");
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(TopEvent().GetEventBuildingExpireTimestamp())));
    game.Wait(2s);
    game.SeeNo("TavernHeroInfo");
}

bool HasChampion(Driver& game)
{
    return std::ranges::count(game.Record().heroes, c_champion, &server::Hero::id) > 0;
}

/// The festival ends while he fights.
TEST(FestivalHeroLeaves, AfterHisLastBattleAndComesAgainWithTheNext)
{
    const int64_t end = server::CurrentEventInterval(Driver::Options().time).end;
    Driver game({.player = "largest",
                 .prepare =
                     [](server::Turn& turn) {
                         PitchTent(turn, 5);
                         turn.player.heroes.push_back({.id = c_champion, .abilities = {{13, 0}, {14, 0}}});
                         turn.player.resources[c_ribbons] = 40;
                     },
                 .java = true,
                 .time = end - 45});
    Battlefield field = Battlefield::Pvp(game);
    ASSERT_TRUE(HasChampion(game));
    field.Choose(DeployMode::Hero, c_champion);
    field.Storm();
    field.FightToTheEnd();
    field.GoHome();
    game.Skip(60s);
    EXPECT_FALSE(HasChampion(game));
    EXPECT_FALSE(Heroes().IsUnlocked(c_champion));
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());

    game.Skip(1h);
    game.OnServer([](server::Turn& turn) { PitchTent(turn, 5); });
    gc()->RequestBuildings();
    TopEvent().GetTopEvent(true);
    game.Settle();
    game.TapBuilding(c_pavilion);
    game.Tap("T_HERO_BUTTON");
    game.Picture("again");
    game.Tap("m_heroUpgradeButton", "m_button_OnUpgrade");
    game.SeeNo("TavernHeroInfo");
    EXPECT_TRUE(HasChampion(game));
}

TEST(FestivalHeroPage, LeadsToTheTentThatIsToBePitched)
{
    Driver game("largest");
    TavernHeroInfo::Show(c_champion, true, nullptr);
    game.Tap("TavernHeroInfo", "T_TO_THE_TENT");
    game.See("Shop2Dialog", "Festival tent");
}
} // namespace
