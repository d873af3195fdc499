#pragma once

#include <cstdint>
#include <string>

namespace Ad
{
/// Of the rewarded video.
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

/// From where the player came to an ad or to the offers.
enum class Placement : int32_t
{
    Boost,
    RubyBubble,
    RubyChest,
    Store,
    HomeScreen,
    PromoIcon,
    No
};

/// What the ad log tells.
enum class Log : int32_t
{
    Init,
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

/// For rewarded videos and the offerwall.
std::string GetAppKey();
/// For native offers.
std::string GetApiKey();
} // namespace ads
