#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/treasures/ChestManager.h"
#include "tests/support/Holdings.h"
#include "tests/support/RubyAds.h"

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

    ads.declines = true;
    for (const Ad::State state : {Ad::State::Ready, Ad::State::Starting}) // declined: the video is another building's
    {
        ads.state = state;
        chests.PlayAd(game.Record().buildings.front().id);
        for (const Ad::Event event : {PlaybackStarted, PlaybackFinished, RewardReceived})
            ads.events.Call(event, ads.state);
        EXPECT_FALSE(chests.CanBeFarmed());
    }

    ads.declines = false;
    const struct
    {
        bool asked;
        std::vector<Ad::Event> events;
        bool opens;
    } cases[] = {{true, {PlaybackStarting, PlaybackStarted, PlaybackFinished, RewardReceived}, true},
                 {true, {PlaybackStarting, PlaybackStarted, PlaybackFinished}, false}, // closed too early
                 {true, {PlaybackStarted, PlaybackFinished, PlaybackStarting, RewardReceived}, false},
                 {true, {PlaybackFinished, RewardReceived}, false},
                 {true, {PlaybackStarted, PlaybackAborted, PlaybackFinished, RewardReceived}, false},
                 {true, {PlaybackStarting, PlaybackAborted, PlaybackStarted, PlaybackFinished, RewardReceived}, false},
                 {false, {PlaybackStarted, PlaybackFinished, RewardReceived}, false}};
    for (const auto& one : cases)
    {
        Heard opened(chests.GetFarmRubySignal());
        ads.state = Ad::State::Ready;
        if (one.asked)
            chests.PlayAd(game.Record().buildings.front().id);
        for (const Ad::Event event : one.events)
            ads.events.Call(event, ads.state);
        EXPECT_EQ(chests.CanBeFarmed(), one.opens) << &one - cases;
        EXPECT_EQ(opened.count, int(one.opens)) << &one - cases;
        chests.FinishFarm();
    }

    ads.state = Ad::State::Starting;
    EXPECT_FALSE(chests.IsRubyChestVisible(true));
    EXPECT_TRUE(chests.IsRubyChestVisible(false));
}
} // namespace
