// A crusade's battle, from the army to the way back.

#include "Raid.h"
#include "game_logic/player/BattleInfo.h"
#include "haxe/hxinternal/BattleEvents.h"

using namespace raid;

namespace
{
using Slots = std::map<std::string, int>;

Driver::Options Raider(std::vector<int> stars, const Slots& slots, engine::Size screen = Driver::c_wide)
{
    const auto prepare = [=](server::Turn& turn) {
        Sailor(stars)(turn);
        turn.player.resources[c_doubloons] = 500;
        turn.player.resources[c_amber] = 50;
        turn.player.crusade.slots = slots;
        turn.player.crusade.energyPoints = {1, 2};
    };
    Driver::Options options = Voyager(prepare, "grown", screen);
    options.java = true;
    return options;
}

void Choose(Driver& game, const char* slot, std::initializer_list<const char*> packs)
{
    game.Tap(slot);
    for (const char* pack : packs)
        game.Tap("m_packSelector", pack);
}
} // namespace

TEST(CrusadeBattle, TheWholeArmyWinsTheLastIsland)
{
    Driver game(Raider({3, 3, 3, 3, 3}, {{"unit", 5}, {"spell", 2}, {"hero", 3}}));
    Land(game, 6);
    Choose(game, "m_itemUnit1", {"14x", "14x", "14x", "12x", "12x"});
    Choose(game, "m_itemSpell1", {"2x", "1x"});
    game.Tap("m_itemHero1");
    game.Tap("m_packSelector", "m_button_OnInfo");
    game.See("TavernHeroInfo");
    game.Picture("hero");
    game.Back();
    game.SeeNo("TavernHeroInfo");
    for (const char* price : {"10", "11", "12"})
        game.Tap("m_packSelector", price);
    game.Picture("army");
    game.Tap("T_TO_BATTLE");
    Battlefield field(game);
    game.Wait(1s);
    game.Picture("start");
    for (const char* skill : {"skill 1 ", "skill 2 ", "skill 3 ", "skill 4 ", "skill 5 ", "skill 6 "})
        EXPECT_THAT(*field.Battle().GetInfo().config, testing::HasSubstr(skill)) << "the packs show two for each hero";
    for (const char* slot : {"m_deployHero1", "m_deployHero2", "m_deployHero3", "m_deployUnit1", "m_deployUnit4"})
    {
        game.Tap(slot);
        SendAll(field, game);
    }
    game.Picture("fight");
    field.FightToTheEnd();
    game.Wait(5s);
    game.Picture("result");
    EXPECT_EQ(Voyage().GetStars(6), 3);
    game.Tap("FinishBattleDialog", "m_button");
    ReachSea(game);
    game.Wait(3s);
    game.Picture("back-at-sea");
    EXPECT_EQ(game.Record().crusade.missions.at("6").stars, 3);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CrusadeBattle, TheCaveIsWonAnewEachTimeAndCountsOnce)
{
    Driver game(Raider({3, 3, 3, 3, 3, 3}, {{"unit", 5}, {"spell", 0}, {"hero", 0}}));
    const int skulls = Voyage().GetTournamentResourceId();
    const int64_t before = game.Record().resources.at(skulls);
    Land(game, Voyage().GetNextPortalMap());
    Choose(game, "m_itemUnit1", {"14x", "14x", "14x", "12x", "12x"});
    for (const int victories : {1, 2})
    {
        game.Tap("T_TO_BATTLE");
        Battlefield field(game);
        game.Wait(1s);
        SendAll(field, game);
        field.FightToTheEnd();
        game.See("FinishBattleDialog", "T_OK_GOOD");
        EXPECT_EQ(game.Record().resources.at(skulls), before + 9 * victories);
        game.Tap("T_OK_GOOD");
        ReachSea(game);
        game.Wait(3s);
        if (victories == 1)
            Land(game, Voyage().GetNextPortalMap());
    }
    game.Tap("m_button_OnJournal");
    game.See("CrusadeLogDialog", "T_CRUSADE_ACCEPTED");
    game.Picture("journal");
    EXPECT_FALSE(game.Sees("CrusadeLogDialog", "T_ACCEPT"));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CrusadeBattle, AWeakArmyLosesAndTheJournalTellsOfIt)
{
    Driver game(Raider({3, 0}, {{"unit", 3}, {"spell", 1}, {"hero", 1}}, Driver::c_narrow));
    Land(game, 5);
    game.Picture("narrow");
    game.Tap("m_itemUnit1");
    game.Picture("narrow-packs");
    for (const char* pack : {"14x", "12x", "14x"})
        game.Tap("m_packSelector", pack);
    Choose(game, "m_itemSpell1", {"2x"});
    Choose(game, "m_itemHero1", {"1x"});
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

TEST(CrusadeBattle, WhoTriesAgainFindsBothAttemptsInTheJournal)
{
    Driver game(Raider({0}, {{"unit", 2}, {"spell", 0}, {"hero", 0}}));
    Land(game, 1);
    Choose(game, "m_itemUnit1", {"12x", "10x"});
    game.Tap("T_TO_BATTLE");
    for (const size_t attempts : {1, 2})
    {
        Battlefield field(game);
        game.Wait(1s);
        SendAll(field, game);
        game.Wait(5s);
        game.Tap("m_stopControl");
        game.Tap("m_buttonExtra2");
        game.Until([&] { return field.Battle().IsCompleted(); });
        EXPECT_EQ(game.Record().crusadeLog.size(), attempts);
    }

    Battlefield idle(game);
    game.Wait(1s);
    game.server.SetAnswer("battle_startCrusade", R"({"errorCode":"BATTLE_NOT_FOUND"})");
    game.Tap("m_stopControl");
    game.Tap("m_buttonExtra2");
    ReachShore(game);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CrusadeBattle, WhoseSecondAttemptIsRefusedCanAcceptTheFirst)
{
    Driver game(Raider({0}, {{"unit", 2}, {"spell", 0}, {"hero", 0}}));
    Land(game, 1);
    Choose(game, "m_itemUnit1", {"12x", "10x"});
    game.Tap("T_TO_BATTLE");
    Battlefield field(game);
    int stars = 0;
    const ScopedConnection star = field.Battle().GetEvents().OnStar().Connect([&stars](int won) { stars = won; });
    game.Wait(1s);
    SendAll(field, game);
    game.Until([&stars] { return stars > 0; });
    game.server.SetAnswer("battle_startCrusade", R"({"errorCode":"BATTLE_NOT_FOUND"})");
    game.Tap("m_stopControl");
    game.Tap("m_buttonExtra2");
    game.Tap("FinishBattleDialog", "T_ACCEPT_BATTLE");
    ReachSea(game);
    EXPECT_EQ(game.Record().crusade.missions.at("1").stars, stars);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
