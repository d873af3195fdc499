#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/treasures/ChestManager.h"
#include "tests/support/Holdings.h"
#include "tests/support/RubyAds.h"
#include "utils/EventBus.h"

namespace
{
TEST(Chests, PayOnceAndFillAgain)
{
    RubyAds ads;
    Driver game("grown");
    ChestManager& chests = *Sl::Get<ChestManager>();
    EXPECT_TRUE(chests.IsRubyChestVisible(true));
    const int64_t before = Held(0);

    chests.Farm(1);
    chests.Farm(1);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Held(0), before + 2);
    EXPECT_FALSE(chests.IsRubyChestVisible(true));

    Heard updated(chests.GetUpdateSignal());
    game.Skip(Driver::Seconds(chests.GetRubyChestCooldown() - 10));
    EXPECT_EQ(updated.count, 0);
    game.Skip(12s);
    EXPECT_EQ(updated.count, 1);
    EXPECT_TRUE(chests.IsRubyChestVisible(true));

    UserSettings().SetSetting("chest_farm_time", gc()->GetTime(60));
    EXPECT_FALSE(chests.IsRubyChestVisible(true));
}

TEST(Chests, OnlyAWatchedAdOpensTheRubyChest)
{
    using enum Ad::Event;
    RubyAds ads;
    Driver game("grown");
    ChestManager& chests = *Sl::Get<ChestManager>();
    chests.PlayAd(987654);
    EXPECT_EQ(ads.played, 0) << "no such building";

    // Its menu closes with its own video, not with another building's.
    const int chest = game.Record().buildings.front().id;
    const struct
    {
        bool asked;
        std::vector<Ad::Event> events;
        int closed;
        bool declines = false;
    } cases[] = {{true, {PlaybackStarting, PlaybackStarted, PlaybackFinished}, 1},
                 {true, {PlaybackStarted, PlaybackAborted, PlaybackStarted, PlaybackFinished}, 1},
                 {true, {PlaybackStarting, PlaybackAborted, PlaybackStarted, PlaybackFinished}, 0},
                 {true, {PlaybackStarted, PlaybackFinished}, 0, true},
                 {false, {PlaybackStarted, PlaybackFinished}, 0}};
    for (const auto& one : cases)
    {
        Heard closed(EventBus::Instance()->m_selectBuilding);
        ads.state = Ad::State::Ready;
        ads.declines = one.declines;
        if (one.asked)
            chests.PlayAd(chest);
        for (const Ad::Event event : one.events)
            ads.events.Call(event, ads.state);
        EXPECT_EQ(closed.count, one.closed) << &one - cases;
        EXPECT_FALSE(chests.CanBeFarmed()) << "it may have been closed too early";
    }

    ads.state = Ad::State::Starting;
    EXPECT_FALSE(chests.IsRubyChestVisible(true));
    EXPECT_TRUE(chests.IsRubyChestVisible(false));
    Heard opened(chests.GetFarmRubySignal());
    chests.OnAdWatched();
    EXPECT_EQ(opened.count, 1);
    EXPECT_TRUE(chests.CanBeFarmed());
    EXPECT_FALSE(chests.IsRubyChestVisible(false)) << "until it has filled again";
}
} // namespace
