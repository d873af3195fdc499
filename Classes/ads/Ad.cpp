/*
 * Turns the ad enums into text and reads the ad network's keys from the configuration. Each table
 * is looked up by position, so its names must stand in the order of the enumerators in the header,
 * and a new enumerator needs its name at the same index.
 */
#include "ads/Ad.h"

#include "common/utils/Config.h"
#include "utils/EnumNames.h"

namespace Ad
{
const char* GetStateName(State state)
{
    static constexpr std::array names = {"NoAd", "Ready", "Starting", "Playing"};
    return NameOf(names, state);
}

const char* GetEventName(Event event)
{
    static constexpr std::array names = {
        "AvailabilityChanged", "PlaybackStarting", "PlaybackStarted",
        "PlaybackFinished",    "PlaybackAborted",  "RewardReceived",
    };
    return NameOf(names, event);
}

const char* GetPlacementName(Placement placement)
{
    static constexpr std::array names = {
        "boost", "ruby_bubble", "ruby_chest", "IAP_Store", "Home_Screen", "Promo_Icon", "no",
    };
    return NameOf(names, placement);
}

const char* GetLogName(Log log)
{
    static constexpr std::array names = {
        "ads_sdk_init_foradformat", "ads_placement_impression", "ads_placement_open",
        "ads_placement_click",      "ads_placement_ad_aborted", "ads_placement_ad_rejected",
    };
    return NameOf(names, log);
}

const char* GetFormatName(Format format)
{
    // None has an empty name, as an unknown value has, so AdLog::Flush compares the enumerator to
    // tell the two apart.
    static constexpr std::array names = {"", "RV", "OW"};
    return NameOf(names, format);
}
} // namespace Ad

std::string ads::GetAppKey()
{
    return config::Text("ads.appKey", "");
}

std::string ads::GetApiKey()
{
    return config::Text("ads.apiKey", "");
}
