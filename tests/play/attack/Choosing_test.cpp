// The way from the attack button to a battle.

#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/alliance/ClanHelpItems.h"
#include "dialogs/vorlaith/attack/PvpDialog2.h"
#include "dialogs/vorlaith/attack/PvpDialogItem.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "engine/input/Listener.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "tests/play/shop/Shopping.h"
#include "tests/support/driver/Battlefield.h"
#include "utils/TextValues.h"

namespace
{
ON_BOTH_SCREENS(Choosing);

/// The campaign stands at these stars, and has unlocked nothing yet.
Driver::Change WithStars(std::vector<int> stars)
{
    return [stars](server::Turn& turn) {
        turn.player.settings.RemoveMember("IsPvpUnlocked");
        turn.player.missions.clear();
        for (size_t i = 0; i < stars.size(); ++i)
            turn.player.missions[std::to_string(i + 1)] = {stars[i], 60, turn.now};
    };
}

void Open(Driver& game)
{
    game.Tap("m_menuBattleControl");
    game.See("PvpPveDialog");
}

size_t CountReports(Driver& game, const std::string& word)
{
    const auto reports = game.Sent("clientStat");
    return size_t(
        std::ranges::count_if(reports, [&](const std::string& text) { return text.find(word) != text.npos; }));
}

TEST_P(Choosing, TheCampaignStandsAloneAtFirst)
{
    Driver game({.prepare = WithStars({}), .screen = GetParam()});
    Open(game);
    game.Picture("first");
    EXPECT_FALSE(game.Sees("PvpDialog2"));
    EXPECT_EQ(game.Text("PvpPveDialog", "m_labelProgress"), "0/15");
    game.See("m_ccbMission1", "m_buttonAttack");
    game.See("m_ccbMission1", "T_MISSION_1");      // below the button
    for (int mission = 2; mission <= 5; ++mission) // the one with rubies too
        game.See("m_ccbMission" + std::to_string(mission), mission == 4 ? "m_spriteRubyLock" : "m_spriteLock");

    game.Tap("m_ccbMission4", "m_buttonClick"); // ahead: it tells its reward, no more
    game.See("m_nodeRewardCost", "10");
    EXPECT_FALSE(game.Sees("m_buttonAttack"));
    game.Picture("ahead");

    game.stage.down({20, 400});
    game.stage.up();
    game.SeeNo("PvpPveDialog");
}

TEST_P(Choosing, ChaptersTurnOneAtATime)
{
    Driver game({.player = "grown", .prepare = WithStars({3, 2, 1, 3, 3, 2}), .screen = GetParam()});
    Open(game);
    game.See("T_CHAPTER_2");
    game.See("m_ccbMission2", "m_buttonAttack");
    game.Tap("m_buttonNext"); // there is no third
    EXPECT_TRUE(game.Sees("T_CHAPTER_2"));

    game.Tap("m_buttonBack");
    game.Tap("m_buttonNext"); // while it slides
    game.Wait(1s);
    game.See("T_CHAPTER_1");
    EXPECT_EQ(game.Text("PvpPveDialog", "m_labelProgress"), "12/15");
    EXPECT_FALSE(game.Sees("m_buttonAttack"));
    game.Tap("m_ccbMission3", "m_buttonClick");
    game.See("T_MISSION_REWARD_TAKEN");
    game.Wait(4s);
    game.Picture("back");
    EXPECT_EQ(CountReports(game, "OnRight"), 2u);
}

TEST(Campaign, AllStarsAreCongratulated)
{
    Driver game({.player = "largest", .screen = {1920, 1080}});
    Open(game);
    game.See("T_GONGRATULATIONS_PVE");
    game.See("T_CHAPTER_2");
    game.Picture("done");
}

TEST(Campaign, AFinishedChapterPromisesNoMoreRewards)
{
    Driver game("grown", WithStars({3, 3, 3, 3, 3, 2}));
    Open(game);
    game.Tap("m_buttonBack");
    game.See("T_CHAPTER_1");
    game.See("T_GONGRATULATIONS_PVE");
    game.Picture("chapter");
}

TEST(Campaign, AMissionIsAskedForOnce)
{
    Driver game({.player = "grown", .java = true});
    Open(game);
    game.DoubleTap("PveDialog2", "m_buttonAttack");
    game.See("BattleGuiLayer");
    EXPECT_THAT(game.Sent("battle_startMission"), testing::ElementsAre(HasSubstr("\"6\"")));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Campaign, ARefusalLeavesTheButtonAlive)
{
    Driver game("grown");
    Open(game);
    game.OnServer([](server::Turn& turn) { turn.player.missions.clear(); }); // the sixth is locked again
    for (size_t asked : {1, 2})
    {
        game.Tap("m_buttonAttack");
        EXPECT_THAT(game.Sent("battle_startMission"), SizeIs(asked));
        game.SeeNo("WaitForBattleDialog");
    }
}

TEST(Campaign, NobodyGoesWithoutAnArmy)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.armies = {};
        turn.player.heroes.clear();
        turn.player.units.clear();
        turn.player.helpUnits.clear();
    });
    Open(game);
    game.Tap("m_buttonAttack");
    game.See("T_NO_UNITS_TO_BATTLE");
    game.Tap("m_buttonSearch");
    EXPECT_THAT(game.Sent("battle_startMission"), IsEmpty());
    EXPECT_THAT(game.Sent("battle_startPvp"), IsEmpty());
}

TEST(Raids, StayLockedWithTooFewStars)
{
    Driver game("grown", WithStars({3}));
    Open(game);
    EXPECT_EQ(game.Text("m_labelStarProgress"), "0/6");
    game.See("m_labelStarProgress", "3/6");
    game.Tap("m_buttonUnlock");
    game.Wait(4s);
    game.Picture("locked");
    EXPECT_FALSE(game.Sees("m_buttonSearch"));

    game.Back();
    Open(game);
    EXPECT_EQ(game.Text("m_labelStarProgress"), "3/6") << "they fly in once";

    // More were seen than there are.
    game.Back();
    UserSettings().SetSetting("pvp_unlock_stars_count", 9);
    Open(game);
    EXPECT_EQ(game.Text("m_labelStarProgress"), "3/6");
}

TEST(Raids, AreUnlockedAndFindARival)
{
    const auto notToldYet = [](server::Turn& turn) {
        WithStars({3, 3, 2})(turn);
        turn.player.settings.RemoveMember("LoginWindow_UnlockPvpWindow_Shown");
    };
    Driver game({.player = "grown", .prepare = notToldYet, .java = true});
    game.AddPlayer("grown");
    game.See("T_UNLOCK_PVP_ADVISE");
    game.Picture("adviser");
    game.Tap("T_SHOW");
    game.See("m_labelStarProgress", "6/6");
    game.Wait(4s);
    game.Picture("ready");
    game.Tap("m_buttonUnlock");
    game.SeeNo("m_nodeUnlock");
    game.Picture("unlocked");
    EXPECT_TRUE(game.Record().settings.HasMember("IsPvpUnlocked"));

    const int64_t gold = game.Record().resources[c_gold];
    const int cost = std::stoi(game.Text("PvpDialog2", "m_labelCost"));
    game.DoubleTap("PvpDialog2", "m_buttonSearch");
    game.See("BattleGuiLayer");
    EXPECT_THAT(game.Sent("battle_startPvp"), SizeIs(1));
    EXPECT_EQ(game.Record().resources[c_gold], gold - cost);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Raids, OnTheFoolsEveningTheThirdSearchFindsALaughingVillage)
{
    constexpr int64_t c_lateEvening = 1'781'085'600 + 12 * 3600 + 1800;
    Driver game({.player = "grown", .java = true, .time = c_lateEvening});
    ASSERT_TRUE(Scenes().StartBattle(true));
    for (int search = 2; search <= 3; ++search)
    {
        game.See("BattleGuiLayer");
        game.Wait(1s);
        game.Tap("T_NEXT_TARGET");
        game.SeeNo("WaitForBattleDialog");
    }
    Battlefield field(game);
    game.Wait(1s);
    game.Picture("laughing village");
    EXPECT_EQ(game.Text("m_nameLabelHis"), tr("T_MISSION_101"));
    EXPECT_TRUE(game.Sees("T_NEXT_TARGET")); // it may be left like a player's
    field.Storm();
    field.FightToTheEnd();
    field.GoHome();
    EXPECT_GT(game.Record().missions.at("101").stars, 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    Open(game);
    game.See("T_CHAPTER_2"); // the campaign knows nothing of it
    EXPECT_TRUE(game.Sees("PvpDialog2"));
}

TEST(Raids, TheSearchGoesOnOnceItsGoldIsBought)
{
    Driver game({.player = "grown", .prepare = Holding({{c_gold, 0}}), .java = true});
    game.AddPlayer("grown");
    Open(game);
    game.Tap("m_buttonSearch");
    EXPECT_THAT(game.Sent("battle_startPvp"), IsEmpty());
    game.Tap("BuyResourceDialog", "m_buttonBuy");
    game.See("BattleGuiLayer");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Raids, TellOfTheShieldAndOfAnEvent)
{
    constexpr int64_t c_evening = 1'781'085'600 + 12 * 3600 - 120; // the gems' event ends in two minutes
    const auto shielded = [](server::Turn& turn) { turn.player.protectedUntil = turn.now + 86'400; };
    Driver game({.player = "grown", .prepare = shielded, .time = c_evening});
    Dialogs().CloseAllDialogs();
    PvpPveDialog::ShowDialog("test");
    game.See("T_PVP_EVENT_PATRICKGEM_TEXT");
    game.Picture("event");

    game.Tap("PvpShieldElement", "m_nodeButtonWrapper");
    game.See("T_PROTECTION_CANCEL");
    game.Picture("shield");
    game.stage.down(screen::BoxOf(game.See("m_buttonAttack")).center());
    game.stage.up();
    game.SeeNo("T_PROTECTION_CANCEL");
    EXPECT_THAT(game.Sent("battle_startMission"), IsEmpty()) << "that touch was the explanation's";

    game.Skip(3min);
    game.SeeNo("m_nodeEventTimer");
}

template <class T>
T* Place(T* item, float x)
{
    Dialogs().GetActiveGui()->addChild(item, DialogManager::Normal);
    item->setPosition(x, 400);
    return item;
}

TEST(Places, OfTheCitadelsArmy)
{
    Driver game("grown", [](server::Turn& turn) { turn.player.heroes[0].availableTimestamp = turn.now + 600; });
    auto make = [x = 200.0f]() mutable {
        return Place(Dialogs().Create<PvpDialogItem>("pvp_dialog_item.ccbi"), x += 140);
    };
    make()->SetData(2, 12);
    make()->SetFlag();
    make()->SetEmpty();
    make()->SetEmptyHero();
    PvpDialogItem* hero = make();
    const HeroInfo injured = Heroes().GetHeroes().begin()->second;
    hero->SetHeroData(&injured);
    game.Picture("all");

    game.DoubleTap("m_nodeInjured", "m_healButton");
    EXPECT_LE(game.Record().heroes[0].availableTimestamp, gc()->GetTime(0) + 1);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    hero->Reset();
    hero->SetData(1, 3);
    game.Wait(2s);
    EXPECT_FALSE(game.Sees("m_nodeInjured")) << "the countdown of its last use has ended";
}

TEST(Places, OfARequestGiveOnATapOnly)
{
    Driver game;
    Place(ClanHelpGifted::CreateItem(), 700)->SetClanHelpUnit(1, 1, 12);
    ClanHelpToGive* item = Place(ClanHelpToGive::CreateItem(), 600);
    item->SetClanHelpUnit(2, 0, 1, 1);
    std::vector<int> given;
    item->SetCallback([&](int type) { given.push_back(type); });
    NodeTouches touches;
    engine::OneByOneListener& card = touches.Add(*item, true);
    card.began = [&](engine::Touch* touch, auto) { return item->OnItemTouchStarted(touch); };
    card.moved = [&](engine::Touch* touch, auto) { item->OnItemTouchMoved(touch); };
    card.ended = [&](engine::Touch* touch, auto) { item->OnItemTouchEnded(touch); };
    game.Picture("both");

    const engine::Vec2 middle = screen::BoxOf(*item->GetElement("m_nodeItem")).center();
    const auto stroke = [&](float way) {
        game.stage.down(middle);
        game.stage.move(middle + engine::Vec2(way, 0));
        game.Step(); // the moves of one frame count as one
        game.stage.move(middle);
        game.stage.up();
        game.Step();
    };
    stroke(25);
    EXPECT_THAT(given, IsEmpty());
    stroke(15);
    item->SetUnitAmount(0);
    stroke(0);
    EXPECT_THAT(given, testing::ElementsAre(2));
    EXPECT_EQ(item->scaleX(), utils::GetResolutionScale());
}
} // namespace
