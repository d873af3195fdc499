// The tavern's heroes: hired, raised, taught and healed.

#include "dialogs/vorlaith/heroes/TavernDialog.h"
#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "tests/play/heroes/Tavern.h"
#include "tests/support/driver/Battlefield.h"

namespace
{
ON_BOTH_SCREENS(Tavern);

TEST_P(Tavern, ShowsWhatCanBeDoneForEachHero)
{
    Driver game({.player = "grown", .prepare = WithAllSortsOfHeroes, .screen = GetParam()});
    OpenTavern(game);
    for (const auto& [hero, offer] : {std::pair{"Knight", "T_HERO_LEVEL_UP"},
                                      {"Ranger", "T_UPGRADE_SKILL"},
                                      {"Woodcutter", "T_HEALING_PROGRESS"},
                                      {"Witch", "T_HIRE_UNIT"},
                                      {"Minstrel", "12/30"}})
        EXPECT_TRUE(game.Sees(hero, offer)) << hero;
    game.Picture("heroes");
    game.Skip(501s);
    EXPECT_FALSE(game.Sees("Woodcutter", "T_HEALING_PROGRESS"));

    for (const char* hero : {"Knight", "Ranger", "Witch", "Minstrel", "Shieldmaiden"})
    {
        game.Tap("TavernDialog", hero);
        game.See("TavernHeroInfo", hero);
        game.Wait(3s); // the stones are counted
        game.Picture(hero);
        game.Tap("TavernHeroInfo", "m_button_OnClose");
        game.SeeNo("TavernHeroInfo");
    }
}

TEST_P(Tavern, IsLockedBelowACastle)
{
    Driver game(
        {.player = "beginner", .prepare = [](server::Turn& turn) { CastleOf(turn).level = 1; }, .screen = GetParam()});
    TavernDialog::Show(true);
    game.See("TavernLockedPlugDialog", "The tavern opens with castle level 2");
    game.Picture("locked");
    game.Tap("T_UPGRADE_HQ");
    game.See("UpgradeDialog");
    EXPECT_FALSE(game.Sees("TavernLockedPlugDialog"));
}

TEST(HeroPage, NewsLeadToItOrToAllHeroes)
{
    Driver game("grown");
    TavernAction action;
    for (const auto& [heroId, window] : {std::pair{-1, "TavernDialog"}, {c_knight, "TavernHeroInfo"}})
    {
        action.heroId = heroId;
        action.DoAction();
        game.See(window);
    }
}

TEST(HeroPage, HiresRaisesAndTeaches)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.heroes.clear();
        for (const auto& [id, amount] : server::Amounts{{c_knightStone, 20}, {c_battleCryStone, 5}})
            turn.player.resources[id] = amount;
    });
    OpenHero(game, "Knight");
    game.Until([&] { return game.Sees("m_heroUpgradeButton", "m_button_OnUpgrade"); });
    game.DoubleTap("m_heroUpgradeButton", "m_button_OnUpgrade");
    game.SeeNo("TavernHeroInfo");
    EXPECT_EQ(game.Record().heroes.at(0).level, 1) << "one tap too many";
    game.See("TavernHeroBoughtDialog", "Knight");
    game.Picture("hired");
    game.Tap("TavernHeroBoughtDialog", "T_OK");

    OpenHero(game, "Knight");
    game.See("T_BOOSTS");
    game.Tap("m_heroUpgradeButton", "m_button_OnUpgrade");
    game.See("TavernHeroInfo", "Level 2");
    game.Tap("m_skillUpgradeButton", "m_button_OnUpgrade");
    game.Wait(2s);
    game.Picture("taught");
    const server::Hero hero = game.Record().heroes.at(0);
    EXPECT_EQ(std::pair(hero.level, hero.abilities.at(1)), std::pair(2, 1));
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // The stones for the next level are bought in the shop.
    game.Tap("m_heroUpgradeButton", "m_button_OnPlus");
    game.SeeNo("TavernHeroInfo");
    game.See("TavernDialog", "T_MY_RESOURCES");
}

TEST(HeroPage, WhatWasLearntFightsInTheNextBattle)
{
    Driver game({.player = "grown", .prepare = WithAllSortsOfHeroes, .java = true});
    OpenHero(game, "Ranger");
    game.Tap("m_skillUpgradeButton", "m_button_OnUpgrade");
    game.See("TavernHeroInfo", "Level 1");
    game.Tap("TavernHeroInfo", "m_button_OnClose");
    game.Tap("TavernDialog", "m_button_OnClose");

    Battlefield field = Battlefield::Mission(game, "1");
    std::string config;
    game.OnServer([&](server::Turn& turn) { config = turn.game.world.battles.back().config; });
    const size_t ranger = config.find("\nhero 12 5 ");
    ASSERT_NE(ranger, std::string::npos) << config;
    EXPECT_THAT(config.substr(ranger, config.find("\nhero", ranger + 1) - ranger), HasSubstr("\nskill 3 "));
    field.Choose(DeployMode::Hero, c_ranger);
    field.Tap(field.OpenCell(field.Centre()));
    game.Wait(2s);
    game.stage.shot("battle");
}

TEST_P(Tavern, HealsAtOnceForRubies)
{
    Driver game({.player = "grown", .prepare = WithAllSortsOfHeroes, .screen = GetParam()});
    OpenHero(game, "Woodcutter");
    game.Picture("healing");
    game.Tap("m_button_OnInfo");
    game.See("T_HERO_DESCRIPTION_14");
    game.Picture("back");
    game.Tap("m_button_OnFlip");
    game.Tap("T_BOOSTS");
    game.Until([&] { return game.Sees("T_ACTIVE_BOOSTS"); });
    game.Picture("boosts");
    game.Tap("m_nodeCloseBoostsPannelArrow");
    game.Wait(1s);
    const int64_t rubies = game.Record().resources[c_rubies];
    game.Tap("m_button_OnHeal");
    game.SeeNo("T_HERO_NOT_READY");
    EXPECT_LT(game.Record().resources[c_rubies], rubies);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(HeroPage, FollowsWhatTheServerRefuses)
{
    Driver game("grown", WithAllSortsOfHeroes);
    OpenHero(game, "Woodcutter");
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_rubies] = 0; });
    game.Tap("m_button_OnHeal");
    game.Settle();
    game.See("T_HERO_NOT_READY");
}

TEST_P(Tavern, ShowsAFixedHeroToLookAtOnly)
{
    Driver game({.player = "beginner", .screen = GetParam()});
    ASSERT_TRUE(TavernHeroInfo::ShowStaticHero(c_witch, 99, {9, 3}, {10, 0}));
    game.See("TavernHeroInfo", "Witch");
    game.See("Hex");
    EXPECT_FALSE(game.Sees("m_button_OnUpgrade"));
    game.Picture("fixed");
    game.Tap("m_heroSkillItemRight");
    game.See("Evil eye");
    EXPECT_EQ(TavernHeroInfo::ShowStaticHero(c_knight, 1, {}, {}), nullptr);
}
} // namespace
