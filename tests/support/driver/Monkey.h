#pragma once

#include "tests/support/driver/Driver.h"

#include <deque>
#include <map>
#include <random>

/// Plays without a plan: taps, holds, drags, pinches, types, presses the back key and lets time pass. He prefers what
/// can be touched, and of that what he has touched least. One seed always makes the same moves.
class Monkey
{
public:
    /// Starts the game, and again whenever it has ended itself. With `tells` each move is printed, and the game's log.
    Monkey(Driver::Options options, unsigned seed, bool tells);

    /// Another one after each new start.
    Driver& Game() { return *m_game; }

    void Move();
    /// As a player would, by the back key and the buttons that lead out. Ends the test when there is no way.
    void GoHome();

    /// The last moves, a line each.
    std::string Trail() const;
    /// The classes of the windows that he has had on top, and how many moves he made in each.
    const std::map<std::string, int>& Windows() const { return m_windows; }

private:
    struct Target
    {
        std::string name; // the same for things of one kind
        engine::Vec2 place;
    };

    void Launch();
    void RelaunchIfEnded();

    void Gesture();
    void Tap();
    void TapTwice();
    void TapTwoThings();
    void Hold();
    void Drag();
    void Pinch();
    void Interrupt();
    void Back();
    void Rest();
    void Jump();
    void Type();

    Target Aim();
    Target LeastTouched(const std::vector<Target>& targets);
    engine::Vec2 Within(const engine::Rect& box);
    std::vector<Target> Buttons(engine::Node& window);
    std::vector<Target> Pictures(engine::Node& window);
    std::vector<Target> Buildings();
    void TapAt(const engine::Vec2& place);
    bool TapWayOut();

    void Frames(int count);
    void Note(const std::string& move);
    void Note(const std::string& move, const Target& target);
    /// From 0 to below `count`.
    size_t Draw(size_t count) { return m_random() % count; }
    float Between(float least, float most) { return least + (most - least) * float(Draw(1000)) / 1000; }

    const TemporaryFolder m_device;
    Driver::Options m_options;
    std::unique_ptr<Driver> m_game;
    std::mt19937 m_random;
    const bool m_tells;
    int m_moves = 0;
    std::deque<std::string> m_trail;
    std::map<std::string, int> m_touched;
    std::map<std::string, int> m_windows;
};
