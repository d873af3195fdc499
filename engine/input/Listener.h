#pragma once

#include "engine/base/Ref.h"

#include <functional>
#include <vector>

namespace engine
{

class Event;
class Touch;
struct Vec2;

/// Codes of keys that the game hears of.
namespace Keys
{
inline constexpr int Back = 6; // Escape counts as it
}

class Listener : public Ref
{
};

/// Claims single touches; only a claimed touch brings the rest of its events. Any function may be empty.
class OneByOneListener : public Listener
{
public:
    static OneByOneListener* create();

    std::function<bool(Touch*, Event*)> began;
    std::function<void(Touch*, Event*)> moved;
    std::function<void(Touch*, Event*)> ended;
    std::function<void(Touch*, Event*)> cancelled;
    /// A mouse's wheel was turned by so many notches; above 0 away from the player. True hides that from everything
    /// below.
    std::function<bool(const Vec2& location, float notches)> wheel;
    /// Hides a claimed touch from everything below, all-at-once listeners included.
    bool swallow = false;
};

/// Hears all touches nobody swallowed, once a frame.
class AllAtOnceListener : public Listener
{
public:
    static AllAtOnceListener* create();

    using Handler = std::function<void(const std::vector<Touch*>&, Event*)>;
    Handler began;
    Handler moved;
    Handler ended;
    Handler cancelled;
    /// A mouse's wheel was turned by so many notches, and no one-by-one listener has taken that.
    std::function<void(const Vec2& location, float notches)> wheel;
};

class KeyListener : public Listener
{
public:
    static KeyListener* create();

    std::function<void(int code, Event*)> released;
};

} // namespace engine
