#pragma once

#include <cstdint>
#include <string>

/// Something that the ad network pays the player premium currency for.
struct Offer
{
    int64_t offerId = 0;
    int32_t rewards = 0;
    std::string title;
    std::string description;
    std::string clickUrl;
    std::string iconUrl;
};
