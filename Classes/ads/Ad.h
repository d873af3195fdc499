#pragma once

#include <cstdint>
#include <string>

namespace Ad
{
/// The building on the home map that a video opens.
constexpr int c_rubyChestType = 1002;

/// The state of the rewarded video.
enum class State : int32_t
{
    NoAd,
    Ready,
    Starting,
    Playing
};

/// Why the state has changed.
enum class Event : int32_t
{
    AvailabilityChanged,
    PlaybackStarting,
    PlaybackStarted,
    PlaybackFinished,
    PlaybackAborted,
    RewardReceived
};

/// The place in the game from which the player opened an ad or the offers.
enum class Placement : int32_t
{
    Boost,
    RubyBubble,
    RubyChest,
    IapStore,
    HomeScreen,
    PromoIcon,
    No
};

/// The kinds of entries in the ad log.
enum class Log : int32_t
{
    SdkInit,
    Impression,
    Open,
    Click,
    Aborted,
    Rejected
};

enum class Format : int32_t
{
    None,
    RewardedVideo,
    Offerwall
};

/// The timing of videos, in seconds.
struct FineTuneOptions
{
    float firstDelay = 0;    // from the login to the SDK's start
    float nextDelay = 0;     // before the next video is fetched
    float cooldown = 180;    // after a video, while nothing can be sped up
    int64_t skipTime = 0;    // what a video takes off an army's queue
    int32_t minTimeLeft = 0; // of a job that is worth a video
};

// Names; empty for unknown values. Those of placements, logs and formats go to the ad network and to analytics.

const char* GetStateName(State state);
const char* GetEventName(Event event);
const char* GetPlacementName(Placement placement);
const char* GetLogName(Log log);
const char* GetFormatName(Format format);
} // namespace Ad

namespace ads
{
// The installation's keys for the ad network. There are no ads without them.

/// The ad network's key for rewarded videos and the offerwall.
std::string GetAppKey();
/// The ad network's key for native offers.
std::string GetApiKey();
} // namespace ads
