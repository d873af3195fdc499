#include "engine/files/Files.h"
#include "game_logic/alliance/AllianceManager.h"
#include "tests/play/mail/Letters.h"
#include "tests/support/Holdings.h"
#include "tests/support/driver/JavaSide.h"

#include <filesystem>

namespace
{
ON_BOTH_SCREENS(MailWindow);

void Open(Driver& game, const char* tab)
{
    game.Tap("m_menuMessageControl");
    game.See("MessageDialog");
    game.Tap("MessageDialog", tab);
}

void WithReports(server::Turn& turn)
{
    WithoutMail(turn);
    for (int i = 0; i < 30; ++i)
    {
        const std::string enemy = i ? "Village " + std::to_string(i + 1) : "Great Wolfsmouth";
        turn.player.notices.push_back(Report(turn, "battle_log_defense", enemy, i));
        turn.player.notices.push_back(Report(turn, "battle_log_attack", enemy, i));
    }
}

TEST_P(MailWindow, EmptyListsSayWhy)
{
    Driver game({.player = "beginner", .prepare = WithoutMail, .screen = GetParam()});
    game.Tap("m_menuMessageControl");
    for (const char* tab : {"T_DEFENCE_LOG", "T_ATTACK_MAIL", "T_POST"})
    {
        game.Tap("MessageDialog", tab);
        const bool canInvite = JavaSide::IsAlwaysThere() && tab == std::string("T_POST"); // friends may write, then
        game.See("MessageDialog", canInvite ? "InviteMoreDialog" : "EmptyList");
        game.Picture(tab);
    }
    if (game.Sees("MessageDialog", "T_INVITES"))
    {
        game.Tap("MessageDialog", "T_INVITES");
        game.See("MessageDialog", "T_STILL_NOT_INVITED");
        game.Picture("invites");
    }
}

TEST_P(MailWindow, BattlesAreReportedAndSwipedAway)
{
    Driver game({.player = "grown", .prepare = WithReports, .screen = GetParam()});
    Open(game, "T_DEFENCE_LOG");
    game.Picture("defences");
    game.Tap("MessageDialog", "T_ATTACK_MAIL");
    game.Picture("attacks");
    const size_t reports = game.Record().notices.size();
    game.Drag("Village 2", {450, 4});
    game.Drag("Village 3", {450, 4}); // while the other one flies
    game.SeeNo("Village 2");
    game.SeeNo("Village 3");
    game.Picture("swiped");
    EXPECT_EQ(game.Record().notices.size(), reports - 2);
    game.Tap("Great Wolfsmouth");
    game.See("ButtonPopup", "M_VISIT");
    game.Picture("bubble");
}

TEST(Reports, OfThousandsOfBattlesStayInPlaceWhenAnotherComes)
{
    const auto many = [](server::Turn& turn) {
        WithoutMail(turn);
        for (int i = 0; i < 3000; ++i)
            turn.player.notices.push_back(Report(turn, "battle_log_defense", "Village " + std::to_string(i + 1), i));
    };
    Driver game("grown", many);
    Open(game, "T_DEFENCE_LOG");
    game.Drag("Village 2", {0, 220});
    game.Drag("Village 4", {0, 220});
    const float place = game.See("Village 5").toWorld({}).y;
    game.OnServer([](server::Turn& turn) {
        turn.player.notices.push_back(Report(turn, "battle_log_defense", "Bleak Hollow", -1));
    });
    Mail().GetNotices();
    game.Settle();
    EXPECT_EQ(Mail().GetDefenceMessages().size(), 3001u);
    EXPECT_NEAR(game.See("Village 5").toWorld({}).y, place, 1);
    for (const char* row : {"Village 5", "Village 3", "Village 2"})
        game.Drag(row, {0, -200});
    game.See("Bleak Hollow");
}

/// A letter of each kind that only the mail knows.
void WithLetters(server::Turn& turn)
{
    WithoutMail(turn);
    turn.player.newsPosted.clear();
    Write(turn, "giftFromSupport",
          R"({"locale":"T_SUPPORT_GIFT","ticketId":1042,"reward":{"starmoney":25,"unit":[{"id":4,"amount":2}]}})");
    Write(turn, "giftFromSupport", R"({"locale":"T_SUPPORT_GIFT"})");
    Write(turn, "promoReward", R"({"promoId":41,"reward":{"starmoney":50,"resource":[{"id":2,"amount":500}]}})");
    Write(turn, "promoReward",
          R"({"promoId":41,"reward":{"starmoney":5},"farmStart":)" + std::to_string(turn.now + 7000) + "}");
    Write(turn, "noticeRewardExtended", R"({"needFarm":true,"reward":{"starmoney":10}})");
    Write(
        turn, "noticeRewardExtended",
        R"({"needFarm":true,"userInfo":{"id":"7","villageCaption":"Great Wolfsmouth"},"reward":{"resource":[{"id":1,"amount":700}]}})");
    server::AddQuestStars(turn, 10);
}

TEST_P(MailWindow, LettersAreReadAndTheirGiftsCollected)
{
    Driver game({.player = "grown", .prepare = WithLetters, .screen = GetParam()});
    const int64_t rubies = gc()->GetGameInfo().GetResource(c_rubies);
    game.Tap("m_menuMessageControl");
    game.Picture("letters");

    game.Tap("T_MESSAGE_FROM_SUPPORT", "T_OPEN_UP");
    game.Picture("support_without_gifts");
    game.Tap("FromSupportDialog", "T_OK");
    game.SeeNo("FromSupportDialog");
    game.Tap("T_MESSAGE_FROM_SUPPORT", "T_OPEN_UP");
    game.See("FromSupportDialog", "T_COLLECT");
    game.Picture("support");
    game.DoubleTap("FromSupportDialog", "T_COLLECT");
    game.SeeNo("FromSupportDialog");
    EXPECT_EQ(game.Sent("farmExpiringReward").size(), 2u);

    game.Tap("T_LETTER_MESSAGE_TITLE_HARVEST", "T_COLLECT");
    game.See("PromoRewardDialog");
    game.Picture("promotion");
    game.Tap("PromoRewardDialog", "T_COLLECT");
    game.SeeNo("PromoRewardDialog");

    game.Drag("T_LETTER_MESSAGE_TITLE_HARVEST", {450, 4});
    game.Wait(1s);
    game.See("T_LETTER_MESSAGE_TITLE_HARVEST", "T_AVAILABLE_AFTER"); // it has to wait

    game.ScrollTo("TableViewExtended", "T_HERE_IS_YOUR_REWARD");
    game.Picture("gifts");
    game.Tap("T_HERE_IS_YOUR_REWARD", "T_COLLECT");
    game.Tap("T_X_SENT_YOU_GIFT", "T_COLLECT");
    EXPECT_EQ(gc()->GetGameInfo().GetResource(c_rubies), rubies + 85);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.Tap("T_NOTICE_CONVERT_TITLE", "T_OPEN_UP");
    game.See("NewsScrollDialog");
    game.Picture("news");
    game.Tap("NewsScrollDialog", "T_CONTINUE");
    game.Tap("T_NOTICE_CONVERT_TITLE", "m_buttonRemove");
    game.SeeNo("T_NOTICE_CONVERT_TITLE");
    game.Picture("left");
    game.Skip(2h);
    game.See("T_LETTER_MESSAGE_TITLE_HARVEST", "T_COLLECT");
}

void WithLettersOfEvents(server::Turn& turn)
{
    WithoutMail(turn);
    server::AddQuestStars(turn, 10);
    Write(turn, "crusadeTournamentResult",
          R"({"data":{"place":2,"rewardIcon":2},"reward":{"resource":[{"id":333,"amount":40}]}})");
    for (const char* place : {"7", "3"})
        Write(turn, "topEventReward",
              R"({"promoEventId":1,"reasonIdent":"topEvent","data":{"place":)" + std::string(place) +
                  R"(},"reward":{"resource":[{"id":2,"amount":500}]}})");
    Write(turn, "promoReward", R"({"promoId":42,"reward":{"starmoney":50}})");
}

TEST_P(MailWindow, LettersOfEventsOpenTheirWindows)
{
    Driver game({.player = "grown", .prepare = WithLettersOfEvents, .screen = GetParam()});
    const int64_t rubies = gc()->GetGameInfo().GetResource(c_rubies);
    game.Tap("m_menuMessageControl");
    game.Picture("letters");
    game.Tap("T_CRUSADE_MESSAGE_TITLE", "m_buttonCollect");
    game.See("CrusadeRewardDialog");
    game.Picture("crusade");
    game.Tap("CrusadeRewardDialog", "T_CRUSADE_GET_REWARD");
    game.See("Shop2Dialog");
    game.Back();
    game.Tap("m_menuMessageControl");
    game.SeeNo("MessageDialog", "T_CRUSADE_MESSAGE_TITLE");

    game.Tap("T_LETTER_MESSAGE_TITLE_BIRTHDAY", "T_COLLECT");
    game.See("TopEventEndDialog", "T_LETTER_TITLE_BIRTHDAY");
    game.Wait(3s);
    game.Picture("birthday");
    game.Tap("TopEventEndDialog", "m_buttonTake");

    game.Tap("T_TOP_EVENT_REWARD_MESSAGE", "T_COLLECT");
    game.See("TopEventEndDialog", "T_GLORY_HERO");
    game.Wait(3s);
    game.See("TopEventEndDialog", "1 000"); // of both tournaments
    game.Picture("festival");
    game.Tap("TopEventEndDialog", "m_buttonTake");

    game.Until([&] { return game.IsHome(); });
    game.Tap("m_menuMessageControl");
    game.Tap("MessageDialog", "T_OPEN_UP");
    game.See("DailyChestPopup", "T_OK_GOOD");
    game.Picture("chest");
    EXPECT_EQ(gc()->GetGameInfo().GetResource(c_rubies), rubies + 50);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(MailWindow, AnInvitationIsOpenedAndDeclined)
{
    const auto invite = [](server::Turn& turn) {
        if (server::Alliance* own = turn.game.world.AllianceOf(turn.player))
            own->members.erase(turn.player.id);
        turn.player.allianceId.clear();
        for (auto& [id, alliance] : turn.game.world.alliances)
            if (!alliance.members.empty())
                alliance.invited[turn.player.id] = alliance.members.begin()->first;
    };
    Driver game({.player = "grown", .prepare = invite, .screen = GetParam()});
    Open(game, "T_INVITES");
    const size_t count = Alliance().GetInviteMessages().size();
    game.Picture("invitations");
    game.Tap("InviteMessageItem", "T_OPEN_UP");
    game.See("ClanIncomingInviteDialog");
    game.Picture("invitation");
    game.Tap("ClanIncomingInviteDialog", "m_buttonBack");
    game.Tap("InviteMessageItem", "T_OPEN_UP");
    game.Tap("ClanIncomingInviteDialog", "T_DENY");
    game.See("MessageDialog", "T_INVITES");
    game.Settle();
    EXPECT_EQ(Alliance().GetInviteMessages().size(), count - 1);
}

TEST(News, GreetThePlayerOnce)
{
    const auto returns = [](server::Turn& turn) {
        for (const char* mark : {"LoginWindow_UpdateWindow_alliances_Shown"})
            turn.player.settings.RemoveMember(mark);
        server::Set(turn.player.settings, "PrevSessionStartTime", server::Json(turn.now - 86400));
    };
    const TemporaryFolder device;
    {
        Driver game({.player = "grown", .prepare = returns, .device = device.path()});
        game.See("NewsScrollDialog", "T_NEWS_LEAGUES_HEADER");
        game.Picture("greeting");
        game.Tap("T_NEWS_ALLIANCES_BUTTON", "ControlButton");
        game.See("ClanDialog");
        EXPECT_TRUE(Mail().IsReadNews("alliances"));
        EXPECT_TRUE(server::Bool(game.Record().settings, "LoginWindow_UpdateWindow_alliances_Shown"));
        game.OnServer(returns);
    }
    Driver game({.player = "grown", .device = device.path()});
    game.Wait(1s);
    EXPECT_FALSE(game.Sees("NewsScrollDialog")) << "read in the mail, they need no greeting";
}

TEST(News, LeaveTheMailWhenTheyEnd)
{
    Driver game("grown", [](server::Turn& turn) {
        WithoutMail(turn);
        Write(turn, "globalNews", R"({"ident":"alliances","timestampEnd":)" + std::to_string(turn.now + 3600) + "}");
    });
    Open(game, "T_POST");
    game.See("T_NOTICE_CONVERT_TITLE");
    game.Back();
    game.Skip(2h);
    Open(game, "T_POST");
    game.SeeNo("T_NOTICE_CONVERT_TITLE");
    EXPECT_THAT(game.Record().notices, IsEmpty());
}

TEST(Letters, ComeAndGoWithoutAJump)
{
    Driver game("grown", WithLetters);
    game.Tap("m_menuMessageControl");
    game.Drag("T_LETTER_MESSAGE_TITLE_HARVEST", {0, 220});
    const float place = game.See("T_X_SENT_YOU_GIFT").toWorld({}).y;
    game.OnServer([](server::Turn& turn) { Write(turn, "giftFromSupport", R"({"locale":"T_SUPPORT_GIFT"})"); });
    game.Settle();
    EXPECT_NEAR(game.See("T_X_SENT_YOU_GIFT").toWorld({}).y, place, 1) << "one has arrived above";

    game.OnServer([](server::Turn& turn) {
        std::erase_if(turn.player.notices, [](const auto& notice) { return notice.type == "promoReward"; });
    });
    Mail().GetNotices();
    game.Settle();
    EXPECT_NEAR(game.See("T_X_SENT_YOU_GIFT").toWorld({}).y, place, 1) << "others were collected elsewhere";
    game.SeeNo("T_LETTER_MESSAGE_TITLE_HARVEST");
}

TEST(Letters, AreCollectedOrTakenAwayWhileAnotherFliesOut)
{
    Driver game("grown", [](server::Turn& turn) {
        WithoutMail(turn);
        Write(turn, "promoReward", R"({"promoId":41,"farmStart":)" + std::to_string(turn.now + 7000) + "}");
        for (int i = 0; i < 3; ++i)
            Write(turn, "noticeRewardExtended", R"({"needFarm":true,"reward":{"starmoney":10}})");
    });
    game.Tap("m_menuMessageControl");
    game.Drag("T_AVAILABLE_AFTER", {450, 4});
    game.Tap("T_HERE_IS_YOUR_REWARD", "T_COLLECT");
    game.See("T_AVAILABLE_AFTER");
    game.Settle();

    game.OnServer([](server::Turn& turn) {
        std::erase_if(turn.player.notices, [](const auto& notice) { return notice.type == "noticeRewardExtended"; });
    });
    game.Drag("T_AVAILABLE_AFTER", {450, 4});
    Mail().GetNotices();
    game.Settle();
    game.SeeNo("T_HERE_IS_YOUR_REWARD");
    game.See("T_AVAILABLE_AFTER");
}

TEST(Letters, ARefusedCollectionChangesNothing)
{
    Driver game("grown", WithLetters);
    game.Tap("m_menuMessageControl");
    game.OnServer([](server::Turn& turn) {
        std::erase_if(turn.player.notices, [](const auto& notice) { return notice.type == "noticeRewardExtended"; });
        for (server::Notice& notice : turn.player.notices)
            if (notice.type == "promoReward")
                notice.details = server::Parse(R"({"body":{"promoId":41,"farmStart":99999999999}})");
    });
    game.ScrollTo("TableViewExtended", "T_HERE_IS_YOUR_REWARD");
    game.Tap("T_HERE_IS_YOUR_REWARD", "T_COLLECT");
    game.Settle();
    game.SeeNo("T_HERE_IS_YOUR_REWARD");
    EXPECT_SAME_RESOURCES(game);

    game.OnServer([](server::Turn& turn) { Write(turn, "promoReward", R"({"promoId":41})"); });
    Mail().GetNotices();
    game.Settle();
    game.OnServer([](server::Turn& turn) {
        turn.player.notices.back().details = server::Parse(R"({"body":{"promoId":41,"farmStart":99999999999}})");
    });
    game.Tap("T_LETTER_MESSAGE_TITLE_HARVEST", "T_COLLECT");
    game.Settle();
    game.SeeNo("PromoRewardDialog");
    game.See("T_LETTER_MESSAGE_TITLE_HARVEST", "T_AVAILABLE_AFTER");
    EXPECT_SAME_RESOURCES(game);
}

TEST(Letters, OfAPromotionWithoutAnIconShowTheCommonOne)
{
    Driver game("grown", [](server::Turn& turn) {
        WithoutMail(turn);
        Write(turn, "promoReward", R"({"promoId":42,"reward":{"starmoney":50}})");
    });
    // Its sheet has other pictures only.
    std::filesystem::copy_file(engine::files::fullPath("RewardMessagesgift_pkm.sfli"),
                               engine::files::writablePath() + "RewardMessagesBIRTHDAY_pkm.sfli");
    engine::files::addSearchPath(engine::files::writablePath());
    ExpectComplaint("Asset not found: message_icon_BIRTHDAY");
    game.Tap("m_menuMessageControl");
    EXPECT_EQ(game.See("T_LETTER_MESSAGE_TITLE_BIRTHDAY", "m_nodeForIcon").childCount(), 1u);
    game.Picture("letter");
}
} // namespace
