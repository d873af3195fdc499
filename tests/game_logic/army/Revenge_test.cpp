#include "game_logic/army/RevengeManager.h"
#include "game_logic/mail/MessageManager.h"
#include "tests/game_logic/army/Sample.h"
#include "utils/EventBus.h"

TEST(Revenge, NeedsAReportAndSoldiersAndMarksWhatTheServerRefuses)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.armies = {};
        turn.player.heroes.clear();
        server::Notice& report = turn.player.notices.emplace_back();
        report.id = "777";
        report.type = "battle_log_defense";
        report.ts = turn.now;
        report.details = server::Parse(R"({"battleId":"5","battleInfo":{"attacker":{"id":"42"}}})");
    });
    RevengeManager& revenge = *Sl::Get<RevengeManager>();
    Heard notifications(gc()->GetNotificationSignal());
    EXPECT_FALSE(revenge.StartRevenge("6"));
    EXPECT_FALSE(revenge.IsRevengeToggled());

    EXPECT_FALSE(revenge.StartRevenge("5"));
    EXPECT_EQ(notifications.count, 1);
    EXPECT_TRUE(revenge.IsRevengeToggled());
    EXPECT_EQ(game.Sent("clientStat").back(),
              R"({"type":".client.revenge","info":{"attackerId":"42","battleId":"5","result":"failed"}})");

    using enum BattleMessage::RevengeState;
    for (const auto& [code, state] : {std::pair{"BUSY", Available},
                                      {"BATTLE_USER_ONLINE", EnemyOnline},
                                      {"BATTLE_USER_PROTECTED", EnemyUnderProtection}})
    {
        revenge.OnRevengeError(code);
        EXPECT_EQ(Sl::Get<MessageManager>()->GetDefenceMessage("5")->GetRevengeState(), state) << code;
    }
    EventBus::Instance()->m_homeSceneReady.Call();
    EXPECT_FALSE(revenge.IsRevengeToggled());
}
