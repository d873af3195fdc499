#pragma once

#include <cstdint>

/// The categories of the shop, by the numbers that links, texts and analytics know.
enum class ShopTab : int32_t
{
    Resources = 1,
    Economy,
    Decor,
    Army,
    Defence,
    Shields,
    Main // the page that lists them
};
