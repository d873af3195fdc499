#pragma once

#include "tests/support/driver/Driver.h"

/// How much of a resource the game thinks the player has.
inline int64_t Held(int resourceId)
{
    return gc()->GetGameInfo().GetResource(resourceId);
}

/// An entry of 0 is as good as none.
template <class Map>
Map WithoutZeros(Map amounts)
{
    std::erase_if(amounts, [](const auto& entry) { return entry.second == 0; });
    return amounts;
}

#define EXPECT_SAME_RESOURCES(game)                                                                                    \
    do                                                                                                                 \
    {                                                                                                                  \
        const auto kept = WithoutZeros((game).Record().resources);                                                     \
        EXPECT_EQ(WithoutZeros(gc()->GetGameInfo().GetResources()), kept);                                             \
    } while (false)

/// Counts the calls of a signal and keeps what the last one carried.
template <class... Args>
struct Heard
{
    explicit Heard(Connectable<Args...>& signal)
        : connection(signal.Connect([this](Args... args) {
              ++count;
              last = {args...};
          }))
    {
    }
    const auto& Value() const { return std::get<0>(last); }

    int count = 0;
    std::tuple<std::decay_t<Args>...> last;
    ScopedConnection connection;
};
