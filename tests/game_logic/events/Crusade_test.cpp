/*
 * Plays crusades from both sides: slots, energy, daily quest and shop, then battles with their
 * stars and spoils, tops, mail and stored armies. The game books what it expects at once, and the
 * server confirms it or has it taken back, so tests compare both after each step. Battles are
 * either fought on a real battlefield, written straight into the server's world, or reported by a
 * RawPlayer who talks to the server without a game. For a commit the order is fixed: PrepareCommit
 * books the result under the battle's id, and BattleCommit then sends it.
 */
#include "Crusade/CrusadeConstants.h"
#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "engine/scene/Director.h"
#include "engine/scene/Node.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/player/UserSettingsManager.h"
#include "map_layers/battle/BattleMapLayer.h"
#include "server/Calendar.h"
#include "server/rules/Alliances.h"
#include "server/rules/Stock.h"
#include "tests/support/Holdings.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/Battlefield.h"
#include "utils/EventBus.h"

namespace
{
using enum CrusadeManager::SlotType;
constexpr int c_skulls = 327;
constexpr int c_rations = 328;
constexpr int c_doubloons = 330;

TEST(Crusade, WhatIsBookedStandsOrIsTakenBack)
{
    Driver game("grown");
    ASSERT_TRUE(Voyage().IsCrusadeInfoStarted());
    game.OnServer([](server::Turn& turn) {
        turn.player.crusade.missions["1"].stars = 3;
        turn.player.crusade.todayStars = 5;
    });
    // The stars were changed behind the game's back, so it has to ask before it can offer what
    // they have earned.
    Voyage().RequestCrusadeInfo();
    game.Settle();

    EXPECT_TRUE(Voyage().UnlockSlot(Unit));
    Voyage().FarmEnergy(1);
    Voyage().FarmReward(1);
    Voyage().FarmDailyQuest();
    EXPECT_SAME_RESOURCES(game);
    // No refusals means that all four bookings above were allowed by the server too, not merely
    // put right afterwards.
    EXPECT_EQ(game.Record().refusals, 0);
    EXPECT_EQ(Voyage().GetCurrentEnergyCap(), 45);

    Voyage().FarmEnergy(2); // not reached
    EXPECT_SAME_RESOURCES(game);
    EXPECT_FALSE(Voyage().IsEnergyCollected(2));
    EXPECT_EQ(Voyage().GetUnlockedUnitSlots(), 3);

    EXPECT_TRUE(Voyage().HaveFreeLotInShop());
    // Only the server's premium is emptied, and the game isn't told. It therefore believes that it
    // can pay and accepts both purchases; the server allows the free lot 301 and refuses 302.
    game.OnServer([](server::Turn& turn) { turn.player.resources[0] = 0; });
    EXPECT_TRUE(Voyage().ShopBuy(1, 301));
    EXPECT_TRUE(Voyage().ShopBuy(1, 302));
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Voyage().GetShopBoughtAmount(1), 1) << "the second was refused";

    // The new day clears the five stars of the quest and offers the free lot once more.
    game.Skip(24h);
    EXPECT_EQ(Voyage().GetQuestStars(), 0);
    EXPECT_TRUE(Voyage().HaveFreeLotInShop());
}

/// Who kept his amber could open so many places for heroes that no day's rations fill them.
TEST(Crusade, ANewOneTakesBackPlacesAndWhatTheyCost)
{
    constexpr int c_amber = 331;
    Driver game("grown");
    ASSERT_TRUE(Voyage().UnlockSlot(Hero));
    // An hour and 100 seconds after the end of this event, when the next one already runs.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(server::CurrentEventInterval(game.server.Now()).end) + 3700));
    Voyage().RequestCrusadeInfo();
    game.Settle();
    EXPECT_EQ(Voyage().GetUnlockedHeroSlots(), 0);
    EXPECT_EQ(Held(c_amber) + Held(c_doubloons), 0);
    EXPECT_SAME_RESOURCES(game);
    // The amber that paid for the first place is gone with the old event, so a second can't be
    // bought.
    EXPECT_FALSE(Voyage().UnlockSlot(Hero));
}

TEST(Crusade, ABattleNeedsAnArmyAndARefusedCommitCountsForNothing)
{
    Driver game("grown");
    EXPECT_FALSE(Voyage().StartBattle(1, {}));
    // The server knows no battle by this id, so the commit is certain to be refused.
    Voyage().PrepareCommit("none", 1, 2, {{c_rations, 4}}, {{c_doubloons, 10}}, true);
    EXPECT_FALSE(Voyage().IsCommitting());
    // The second call must send nothing, as the prepared result has already left. Otherwise one
    // battle could be reported twice.
    for (int i = 0; i < 2; ++i)
        Voyage().BattleCommit("none");
    // Before the answer the game shows the two stars; once the refusal is in, further down, there
    // are none.
    EXPECT_EQ(Voyage().GetStars(1), 2);
    EXPECT_EQ(game.Sent("crusade_battleCommit").size(), 1u);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Voyage().GetAllStars(), 0);

    // Gives or takes the difference, so that exactly 3 rations are held. The army below needs 4,
    // and the game must find that out without asking the server.
    game.Give({{c_rations, 3 - Held(c_rations)}});
    EXPECT_FALSE(Voyage().StartBattle(2, {0, 0, 1, 1})) << "twice two rations";
    EXPECT_TRUE(game.Sent("battle_startCrusade").empty());
}

TEST(Crusade, AStarOfTwoAttemptsIsPaidOnce)
{
    Driver game("grown");
    const int64_t before = Held(c_doubloons);
    for (const int stars : {1, 2})
    {
        const std::string id = "attempt" + std::to_string(stars);
        game.OnServer([&](server::Turn& turn) {
            server::Battle battle;
            battle.id = id;
            battle.type = "crusade";
            battle.attackerId = turn.player.id;
            battle.target = "1";
            battle.startTime = turn.now;
            // Each star is worth 10 doubloons here. Both attempts carry both stars, as if they had
            // begun before either was won, so both claim the first.
            battle.config = "star 1 330 10\nstar 2 330 10\n"; // none was won when they began
            battle.commands = "end 9 1 " + std::to_string(stars) + " 60 0\ngot 330 " + std::to_string(10 * stars);
            battle.finished = true;
            turn.game.world.battles.push_back(battle);
        });
        // The second attempt announces 20, but its first star was already paid. The total has to
        // be 20 above the start, not 10 + 20 = 30.
        Voyage().PrepareCommit(id, 1, stars, {}, {{c_doubloons, 10 * stars}}, false);
        Voyage().BattleCommit(id);
        EXPECT_SAME_RESOURCES(game);
        EXPECT_EQ(Held(c_doubloons), before + 10 * stars);
    }
}

TEST(Crusade, OnlyTheTopAskedForLastIsShown)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.game.world.AllianceOf(turn.player)->members[turn.player.id].skulls = 9; // those without take no part
    });
    SignalLog tops(Voyage().GetTopReceivedConnection());
    EXPECT_TRUE(Voyage().RequestTop(true));
    // The second question overtakes the first, whose answer must then be dropped: a single signal
    // comes.
    EXPECT_TRUE(Voyage().RequestTop(false));
    game.Settle();
    // False means that nothing was asked, because this top is the one already held.
    EXPECT_FALSE(Voyage().RequestTop(false));
    EXPECT_EQ(tops.TakeCount(), 1u);
    ASSERT_GE(Voyage().GetMyPlace().place, 1);

    SignalLog alliances(Voyage().GetAllianceTopReceivedConnection());
    // An alliance that doesn't exist, asked for just before the player's own. Only the later
    // answer may be shown.
    Voyage().RequestAllianceTop(999'999, false);
    Voyage().RequestAllianceTop(Voyage().GetMyPlace().allianceId, false);
    game.Settle();
    const auto shown = alliances.Take();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_EQ(shown[0].place, Voyage().GetMyPlace().place);
    // The two tops share one place in the manager, so the present one held now doesn't answer for
    // the previous one.
    EXPECT_TRUE(Voyage().RequestTop(true)) << "it isn't the one that is held";
    game.Settle();
    EXPECT_TRUE(Voyage().RequestTop(true)) << "the clan had no place, and may have one now";
}

TEST(Crusade, ArmiesAreRememberedForOneEventAndTheTutorialForAll)
{
    // Both games below use this folder, so the second starts on the same device as the first.
    const TemporaryFolder device;
    const Driver::Options options{.player = "grown", .device = device.path()};
    const CrusadeManager::Slots army{0, 0, 1, 2};
    {
        // The inner block ends the first game before the second begins, so what is found later
        // must have been stored.
        Driver game(options);
        // Pack 1 is new until it stands in a stored army. Storing it for mission 1 makes it known
        // for mission 2 as well.
        EXPECT_TRUE(Voyage().IsNewPack(2, Unit, 1));
        Voyage().StoreCrusadePacks(1, army);
        Crusade::SetTutorStepCompleted(Crusade::MapIntro, true);
        game.Settle();
    }
    Driver game(options);
    EXPECT_EQ(Voyage().GetCrusadePacks(1), army);
    EXPECT_FALSE(Voyage().IsNewPack(2, Unit, 1));

    // Thirty days lead into another event: the armies belonged to the old one and are gone, while
    // the tutorial step stays.
    game.Skip(30 * 24h);
    EXPECT_EQ(Voyage().GetCrusadePacks(1), CrusadeManager::Slots());
    EXPECT_TRUE(Crusade::IsTutorStepCompleted(Crusade::MapIntro));

    engine::Node* button = engine::Node::create();
    Crusade::SetBlinking(button);
    // Asking twice must not start a second action, or one SetUnblinking would leave the button
    // blinking.
    Crusade::SetBlinking(button);
    EXPECT_EQ(button->runningActionCount(), 1u);
    Crusade::SetUnblinking(button);
    EXPECT_EQ(button->runningActionCount(), 0u);
}

TEST(Crusade, ABattleCountsForTheAllianceAndItsPrizeComesByMail)
{
    Driver game({.player = "grown", .java = true});
    const int64_t rations = Held(c_rations);
    const CrusadeManager::Slots army{0, 0, 1, 2};
    // The army is stored and then started with the same slots, 0, 0, 1, 2.
    Voyage().StoreCrusadePacks(1, army);
    ASSERT_TRUE(Voyage().StartBattle(1, army));
    Battlefield field(game);
    const server::Cell cell = field.OpenCell(field.Centre());
    // Sixteen tries alternate between packs 1 and 2, eight for each, all on the same open cell.
    for (int i = 0; i < 16; ++i)
        field.Layer().DoDeployUnit({float(cell.x), float(cell.y)}, 1 + i % 2, 0);
    field.FightToTheEnd();
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(game.Record().refusals, 0);
    // Three stars count in three places: for the mission, for the whole event and for the quest of
    // the day.
    EXPECT_EQ(std::tuple(Voyage().GetStars(1), Voyage().GetAllStars(), Voyage().GetQuestStars()), std::tuple(3, 3, 3));
    EXPECT_EQ(Held(c_rations), rations - 1);
    EXPECT_TRUE(Voyage().GetBestBattle("1"));
    EXPECT_EQ(Voyage().GetCrusadeIcon(), 1) << "the info tells the place";
    const int64_t skulls = Held(c_skulls);
    ASSERT_GT(skulls, 0);

    // Asks for the present or the previous top, waits for the answer and gives the player's own
    // skulls in it.
    const auto top = [&](bool previous) {
        Voyage().RequestTop(previous);
        game.Settle();
        return Voyage().GetMyPlace().skulls;
    };
    EXPECT_EQ(top(false), skulls);
    EXPECT_EQ(top(true), 0);
    game.OnServer([](server::Turn& turn) {
        // The server moves the player to another alliance, and his skulls have to follow him into
        // its top.
        server::Leave(turn, turn.player);
        server::Join(turn, turn.player, turn.game.world.alliances.rbegin()->second, 1);
    });
    // The game learns of the new alliance only by asking for its own player again.
    gc()->GetSelfInfo();
    EXPECT_EQ(top(false), skulls) << "he takes them along";

    // After the change of events the skulls stand in the previous top, the present one starts at
    // zero, and the prize has been sent.
    game.Skip(30 * 24h);
    EXPECT_EQ(top(false), 0);
    EXPECT_EQ(top(true), skulls);
    EXPECT_EQ(Held(c_skulls), 0);
    MessageManager& mail = Mail();
    ASSERT_EQ(mail.GetCrusadeRewardMessages().size(), 1u);
    const auto prize = mail.GetCrusadeRewardMessages().front();
    EXPECT_EQ(std::tuple(prize->place, prize->rewardAmount), std::tuple(1, 300));
    const int64_t pearls = Held(Crusade::c_pearls);
    mail.FarmCrusadeReward(prize->id);
    game.Settle();
    // The mail shows the prize, but the pearls come only when it is farmed.
    EXPECT_EQ(Held(Crusade::c_pearls), pearls + 300);
}

TEST(Crusade, TheCaveIsWonAnewEachTime)
{
    Driver game("beginner");
    // This player has no game of his own; the test sends the server's calls for him, in the order
    // in which a game would.
    RawPlayer other = game.AddPlayer("grown");
    const int64_t doubloons = server::Held(game.Record(other.id), c_doubloons);
    for (int battle = 1; battle <= 2; ++battle)
    {
        const std::string id = server::Text(other.Call("battle_startCrusade", R"({"missionId":7})"), "battleId");
        const std::string finish =
            server::ToText(server::Object({{"battleId", id}, {"commands", "end 9 1 3 100 0\ngot 330 135\n"}}));
        EXPECT_EQ(server::ToText(other.Call("battle_finish", finish)), "true");
        other.Call("crusade_battleCommit", finish);
        const server::Player record = game.Record(other.id);
        // The whole 135 is paid for each victory, so two bring 270. In an ordinary mission a star
        // pays just the first time.
        EXPECT_EQ(server::Held(record, c_doubloons), doubloons + battle * 135);
        EXPECT_EQ(record.crusade.todayStars, battle * 3);
    }
}

TEST(Crusade, ABattleOfTheCaveIsAcceptedOnceWhateverTheGameForgets)
{
    Driver game("grown");
    RawPlayer other = game.AddPlayer("grown");
    // Lets the game read the other player's notices: the server answers him, and that answer is
    // then given to the game as its own. True means that the first notice still has stars to
    // accept.
    const auto isOpen = [&] {
        game.server.SetAnswer("crusade_getNotices", "");
        game.server.SetAnswer("crusade_getNotices", server::ToText(other.Call("crusade_getNotices", "{}")));
        Voyage().RequestMessages();
        game.Settle();
        return Voyage().HasOpenStars(*Voyage().GetMessages().at(0));
    };
    const std::string id = server::Text(other.Call("battle_startCrusade", R"({"missionId":7})"), "battleId");
    const std::string finish = server::ToText(server::Object({{"battleId", id}, {"commands", "end 9 1 1 60 0\n"}}));
    other.Call("battle_finish", finish);
    EXPECT_TRUE(isOpen());
    // Finishing the battle leaves its star open; it is this commit that accepts it.
    other.Call("crusade_battleCommit", finish);
    EXPECT_FALSE(isOpen());

    // A game that lost track may report the same battle again. Both calls have to pass without a
    // refusal.
    for (const char* toldAgain : {"battle_finish", "crusade_battleCommit"})
        other.Call(toldAgain, finish);
    EXPECT_EQ(game.Record(other.id).refusals, 0);
}

TEST(Crusade, SettingsThatHaveNotComeAreLeftAlone)
{
    Driver game("grown");
    Crusade::SetTutorStepCompleted(Crusade::MapIntro, true);
    const size_t edits = game.Sent("editSettings").size();
    ExpectComplaint("Crusade manager can't ReadUserSettings");
    ExpectComplaint("PrevSessionStartTime");
    // The settings are asked for anew, and the game is declared ready before the answer is there.
    // Writing now would put defaults over what the server has.
    UserSettings().SyncSettings();
    EventBus::Instance()->m_gameReady.Call();
    // No further edit was sent, and the step completed earlier is still known.
    EXPECT_EQ(game.Sent("editSettings").size(), edits);
    EXPECT_TRUE(Crusade::IsTutorStepCompleted(Crusade::MapIntro));
}

TEST(Crusade, RewardsAreOrderedAndTheCameraKeptOverTheMap)
{
    Driver game;
    std::vector<Gift> rewards(4);
    for (size_t i = 0; const int id : {500, c_doubloons, c_skulls, c_rations})
        rewards[i++].id = id;
    Crusade::SortReward(rewards);
    // The skulls drop out, since they count for an alliance. The doubloons go before the rations,
    // and what isn't of the crusade comes last.
    EXPECT_TRUE(std::ranges::equal(rewards, std::array{c_doubloons, c_rations, 500}, {}, &Gift::id))
        << "he has no alliance";

    const engine::Size screen = engine::Director::instance().visibleSize();
    engine::Vec2 position{9000, -9000};
    // At scale 2 the map is twice as large as the screen and overhangs it by half a screen on each
    // side. For a width of 1000 that is (2000 - 1000) / 2 = 500, so 9000 is cut to 500.
    Crusade::ClampPosForRectAndScale(position, {0, 0, screen.width, screen.height}, 2);
    EXPECT_EQ(position, (engine::Vec2{screen.width / 2, -screen.height / 2}));
}
} // namespace
