/*
 * Writes the remaining time into a label from a timer scheduled on that label. The public Run
 * overloads differ just in how they set the text; the private one does the work on copies of the
 * fields, so the Countdown itself may be a temporary.
 */
#include "dialogs/vorlaith/widgets/Countdown.h"

#include "common/utils/StringUtils.h"
#include "common/utils/Time.h"
#include "utils/TimeFormat.h"

#include <algorithm>

namespace
{
constexpr const char* c_timer = "countdown";
constexpr float c_interval = 0.25f; // seconds: none is skipped
constexpr int64_t c_day = 24 * 60 * 60;
} // namespace

std::string Countdown::Format(int64_t seconds)
{
    return utils::timeFormat::formatTimeBasic(seconds);
}

// 86399 and 86400 seconds give a clock, 86401 gives words.
std::string Countdown::ClockUpToADay(int64_t seconds)
{
    return seconds == c_day ? Clock(seconds) : Format(seconds);
}

std::string Countdown::Words(int64_t seconds)
{
    return utils::timeFormat::formatTime(seconds);
}

std::string Countdown::Clock(int64_t seconds)
{
    return utils::timeFormat::formatTimeHMS(seconds);
}

void Countdown::Run(engine::Label* label) const
{
    Run(label, [label](const std::string& time) { label->setString(time); });
}

void Countdown::Run(label::BLLabel* label) const
{
    Run(label, [label](const std::string& time) { label->SetText(time); });
}

void Countdown::Stop(engine::Node* label)
{
    if (label)
        label->unschedule(c_timer);
}

void Countdown::Run(engine::Node* node, std::function<void(const std::string&)> show) const
{
    if (!node)
        return;
    // Both runs would share one timer name, so the older goes first.
    Stop(node);
    const auto tick = [end = end, text = text, format = format, onShow = onShow, show = std::move(show)] {
        // Past the end the time stays at zero: an end of 100 at second 103 shows 0, not -3.
        const int64_t left = std::max<int64_t>(end - utils::time::ServerSeconds(), 0);
        show(text.empty() ? format(left) : utils::string::replace(text, "%param%", format(left)));
        if (onShow)
            onShow();
        return left > 0;
    };
    // Fills the label at once. The result is ignored here, so onEnd waits for the timer even if
    // the time is up.
    tick();
    node->schedule(
        [tick, node, onEnd = onEnd](float) {
            if (tick())
                return;
            const engine::RefPtr<engine::Node> keep(node);
            const std::function<void()> callback = onEnd; // the timer's own goes with it
            // Stopping before the callback lets the callback start a new countdown on the same
            // label.
            Stop(node);
            if (callback)
                callback();
        },
        c_timer, c_interval);
}
