#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/JsonHelper.h"
#include "engine/files/Files.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/mail/UpdateNewsManager.h"
#include "server/rules/Alliances.h"
#include "server/rules/Mail.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/Driver.h"
#include "utils/EventBus.h"

namespace
{
std::string Post(Driver& game, const char* type, const char* body)
{
    std::string id;
    game.OnServer([&](server::Turn& turn) { id = server::Post(turn, turn.player, type, server::Parse(body)); });
    return id;
}

void Fetch(Driver& game)
{
    Mail().GetNotices();
    game.Settle();
}
} // namespace

TEST(Mail, GiftsAreCollectedOnce)
{
    Driver game("grown");
    const int64_t rubies = gc()->GetGameInfo().GetResource(0);
    SignalLog farmed(Mail().GetExpiringRewardSignal());
    const std::string letter = Mail().GetFromSupportMessages().at(0)->id;
    Mail().FarmExpiringReward(letter);
    Mail().RemoveGemRewardMessageById(Mail().GetGemRewardMessages().at(0)->id);
    ExpectComplaint("Farming not existing expiring reward message.");
    Mail().FarmExpiringReward(letter);
    game.Settle();
    EXPECT_EQ(gc()->GetGameInfo().GetResource(0), rubies + 35);
    EXPECT_EQ(farmed.Take(), Texts{letter});

    // A pushed gift is there at once; one that the list has brought already, only once.
    Post(game, "noticeRewardExtended", R"({"reward":{"starmoney":1}})");
    const std::string gem = Post(game, "noticeRewardExtended", R"({"needFarm":true,"reward":{"starmoney":1}})");
    game.Settle();
    EXPECT_EQ(Mail().GetGemRewardMessages().size(), 1u);
    game.server.Push("user.notice.new", R"({"type":"noticeRewardExtended","body":{"needFarm":1},"id":)" + gem + "}");
    game.Settle();
    EXPECT_EQ(Mail().GetGemRewardMessages().size(), 1u);

    // The server has it no more: nothing comes of it.
    const std::string bank = Post(game, "battlePassBank", R"({"reward":{"starmoney":5}})");
    Fetch(game);
    game.OnServer([](server::Turn& turn) { turn.player.notices.clear(); });
    Mail().FarmExpiringReward(bank);
    game.Settle();
    EXPECT_EQ(farmed.Take(), Texts{bank}) << "who waits for the gifts hears of it";
    EXPECT_EQ(gc()->GetGameInfo().GetResource(0), rubies + 35);

    game.OnServer([](server::Turn& turn) { server::AddQuestStars(turn, 10); });
    Fetch(game);
    Mail().FarmClanQuestReward(Mail().GetClanQuestRewardMessages().at(0)->id);
    EXPECT_TRUE(game.Record().notices.empty());
}

TEST(Mail, WhatIsBeingCollectedDoesNotComeBackWithAnOlderList)
{
    Driver game("grown");
    const std::string first = Post(game, "battlePassBank", R"({"reward":{"starmoney":5}})");
    const std::string second = Post(game, "battlePassBank", R"({"reward":{"starmoney":6}})");
    Fetch(game);
    bool isBack = false;
    const ScopedConnection mail =
        Mail().GetMailSignal().Connect([&] { isBack = isBack || !Mail().GetBattlePassBankMessages().empty(); });
    Mail().FarmExpiringReward(first);
    isBack = false; // the second is still there
    game.Step();
    Mail().FarmExpiringReward(second);
    game.Settle();
    EXPECT_FALSE(isBack);
    EXPECT_TRUE(game.Record().notices.empty() || game.Record().notices.back().id != second);
}

TEST(Mail, SortsNoticesAndDropsThemAsTheyExpire)
{
    Driver game("beginner");
    Post(game, "topEventReward", "{}");
    Post(game, "crusadeTournamentResult", R"({"data":{"place":4}})");
    Post(game, "manaCompensation", R"({"reward":{"artefact":[{},{"id":5},{"id":7}]}})");
    Post(game, "manaCompensation", "{}");
    Post(game, "promoReward", R"({"promoId":123456})");
    Post(game, "giftFromSupport", R"({"locale":"no such text"})");
    Post(game, "globalNews", R"({"ident":"unknown","timestampEnd":9999999999})");
    Post(game, "unheardOf", "{}");
    Post(game, "giftFromSupport", R"({"locale":"T_SUPPORT_GIFT"})");
    AllowComplaints();
    Fetch(game);
    EXPECT_EQ(Mail().GetRewardMessages().size(), 1u);
    EXPECT_EQ(Mail().GetCrusadeRewardMessages().at(0)->place, 4);
    EXPECT_EQ(Mail().GetManaCompensationMessage()->artefactId, 5);
    EXPECT_EQ(Mail().GetGiftMessagesCountFull(), 4)
        << "the two rewards, the support's letter, and the one item of news";

    game.Skip(std::chrono::seconds(server::c_noticeLife - 5));
    SignalLog changed(Mail().GetMailSignal());
    game.Wait(2s);
    EXPECT_EQ(Mail().GetFromSupportMessages().size(), 1u);
    game.Wait(6s);
    EXPECT_TRUE(Mail().GetFromSupportMessages().empty());
    EXPECT_EQ(changed.TakeCount(), 1u);
    Fetch(game);
    EXPECT_EQ(Mail().GetRewardMessages().size(), 1u) << "nothing has said that this gift ends";
}

TEST(Mail, RemembersWhatWasReadOverARestart)
{
    TemporaryFolder device;
    {
        Driver game({.player = "grown", .device = device.path()});
        game.server.Attack(game.PlayerId(), 20);
        game.Skip(22s);
        game.Skip(2s);
        const BattleMessage& report = *Mail().GetDefenceMessages().at(0);
        EXPECT_EQ(report.GetResult().GetResult()->progress, 55);
        EXPECT_EQ(report.GetRevengeState(), BattleMessage::RevengeState::Available);
        EXPECT_EQ(Mail().GetTotalUnreadCount(), 4) << "the report, the news and two gifts";

        const std::string ident = Mail().GetNewsMessages().at(0)->ident;
        EXPECT_TRUE(
            Sl::Get<UpdateNewsManager>()->GetNewsInfoByIdent(ident)->sections.at(0).lines.at(1).buttons.at(0).action);
        Mail().SetReadNews(ident);
        Mail().SetReadSupport(Mail().GetFromSupportMessages().at(0)->id);
        Mail().MarkDefenceLogRead();
        game.Settle();
    }
    Driver game({.player = "grown", .device = device.path()});
    EXPECT_EQ(Mail().GetTotalUnreadCount(), 1);
    Mail().RemoveNewsMessageByIdent(Mail().GetNewsMessages().at(0)->ident);
    Mail().RemoveMessage(Mail().GetDefenceMessages().at(0)->GetId());
    Fetch(game);
    EXPECT_TRUE(Mail().GetNewsMessages().empty() && Mail().GetDefenceMessages().empty());
}

TEST(Mail, APlayersIdLeadsNowhereButToHisOwnFile)
{
    Driver game("grown");
    GameInfo& player = gc()->GetGameInfo();
    player.FromJson(JsonHelper::FromString(R"({"user":{"id":"/../../marks"}})"));
    ASSERT_EQ(player.GetId(), "/../../marks");
    EventBus::Instance()->m_gameReady.Call();
    Mail().SetReadNews("any");
    EXPECT_FALSE(engine::files::exists(engine::files::writablePath() + "marks"));
    EXPECT_TRUE(engine::files::exists(engine::files::writablePath() + "QXMarkers/Mail%2F%2E%2E%2F%2E%2E%2Fmarks"));
}

TEST(BattleMessage, TellsWhetherRevengeCanBeTaken)
{
    using enum BattleMessage::RevengeState;
    const struct
    {
        std::string type, members, attacker;
        BattleMessage::RevengeState state;
        const char* enemy;
    } cases[] = {{"defense", R"("avenged":0)", "", Available, "A"},
                 {"defense", R"("avenged":1,"battleType":"revenge")", "", WasRevenge, "A"},
                 {"defense", R"("avenged":2)", R"(,"online":true)", Avenged, "A"},
                 {"defense", R"("x":0)", R"(,"online":true,"underProtection":true)", EnemyUnderProtection, "A"},
                 {"defense", R"("x":0)", R"(,"online":true)", EnemyOnline, "A"},
                 {"attack", R"("x":0)", R"(,"online":true)", None, "D"},
                 {"crusade", R"("x":0)", "", None, "D"}};
    for (const auto& test : cases)
    {
        const std::string notice = R"({"type":"battle_log_)" + test.type + "\"," + test.members +
                                   R"(,"battleInfo":{"defender":{"id":"D"},"attacker":{"id":"A")" + test.attacker +
                                   "}}}";
        const BattleMessage report("1", JsonHelper::FromString(notice));
        EXPECT_EQ(report.GetRevengeState(), test.state) << notice;
        EXPECT_EQ(report.GetEnemyId(), test.enemy) << notice;
    }
}
