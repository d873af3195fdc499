// A crusade's battle, from the army to the way back.

#include "Raid.h"

using namespace raid;

namespace
{
Driver::Options Raider(std::vector<int> stars, engine::Size screen = Driver::c_wide)
{
    const auto prepare = [stars](server::Turn& turn) {
        Sailor(stars)(turn);
        turn.player.resources[c_doubloons] = 500;
        turn.player.resources[c_amber] = 50;
        turn.player.crusade.slots = {{"unit", 3}, {"spell", 1}, {"hero", 1}};
    };
    return {.player = "grown", .prepare = prepare, .java = true, .screen = screen};
}
} // namespace

TEST(CrusadeBattle, IsFoughtWithThePacksAndLeadsBackToTheSea)
{
    Driver game(Raider({}));
    Land(game, 1);
    ChooseTwoPacks(game);
    game.Tap("m_packSelector", "12x");
    game.Tap("m_itemSpell1");
    game.Tap("m_packSelector", "2x");
    game.Tap("m_itemHero1");
    game.Tap("m_packSelector", "m_button_OnInfo");
    game.See("TavernHeroInfo");
    game.Picture("hero");
    game.Back();
    game.SeeNo("TavernHeroInfo");
    game.Tap("m_packSelector", "1x");
    game.Picture("army");
    game.Tap("T_TO_BATTLE");
    Battlefield field(game);
    game.Wait(1s);
    game.Picture("start");
    SendAll(field, game);
    game.Wait(4s);
    game.Picture("fight");
    field.FightToTheEnd();
    game.Wait(5s);
    game.Picture("result");
    const int stars = Voyage().GetStars(1);
    EXPECT_EQ(stars, 3);
    game.Tap("FinishBattleDialog", "m_button");
    ReachSea(game);
    game.Wait(3s);
    game.Picture("back-at-sea");
    EXPECT_EQ(game.Record().crusade.missions.at("1").stars, stars);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CrusadeBattle, AWeakArmyLosesAndTheJournalTellsOfIt)
{
    Driver game(Raider({3, 0}, Driver::c_narrow));
    Land(game, 5);
    game.Picture("narrow");
    game.Tap("m_itemUnit1");
    game.Picture("narrow-packs");
    for (const char* pack : {"14x", "12x", "14x"})
        game.Tap("m_packSelector", pack);
    game.Tap("m_itemSpell1");
    game.Tap("m_packSelector", "2x");
    game.Tap("m_itemHero1");
    game.Tap("m_packSelector", "1x");
    game.Tap("T_TO_BATTLE");
    Battlefield field(game);
    game.Wait(1s);
    field.Tap(field.OpenCell(field.Centre()), 3);
    game.Wait(2s);
    game.Picture("narrow-fight");
    game.Tap("m_stopControl");
    game.Tap("m_buttonExtra1");
    ReachShore(game);
    game.Wait(2s);
    game.Settle();
    game.Tap("m_button_OnMessage");
    game.Picture("journal");
}
