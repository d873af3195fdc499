#pragma once

#include "common/utils/label/BLLabel.h"
#include "engine/text/Label.h"

#include <cstdint>
#include <functional>
#include <string>

/// Lets a label tell how long something lasts. It rests while its window is off the stage, ends with the label, and a
/// new one takes its place:
///
///     Countdown{.end = event.end, .onEnd = [this] { Close(); }}.Run(m_labelTimer);
struct Countdown
{
    int64_t end = 0; // server time
    /// Called once, in a later frame, also when the time was up before.
    std::function<void()> onEnd = {};
    /// A text whose "%param%" is the time. Without it the label shows the time alone.
    std::string text = {};
    std::string (*format)(int64_t seconds) = Format;
    /// Called after each change of the label, for those that line up with it.
    std::function<void()> onShow = {};

    /// "hh:mm:ss" below a day, else in words.
    static std::string Format(int64_t seconds);
    /// "hh:mm:ss" up to a whole day, which is "24:00:00", else in words.
    static std::string ClockUpToADay(int64_t seconds);
    /// Always in words.
    static std::string Words(int64_t seconds);
    /// Always "hh:mm:ss".
    static std::string Clock(int64_t seconds);

    /// Takes a label, or a layout's label member.
    void Run(engine::Label* label) const;
    void Run(label::BLLabel* label) const;
    void Run(const auto& member) const { Run(member.GetNode()); }
    /// Leaves the label as it is.
    static void Stop(engine::Node* label);

private:
    void Run(engine::Node* node, std::function<void(const std::string&)> show) const;
};
