#pragma once

#include "common/utils/Signals.h"

#include <memory>

/// Tells when the app goes to the background and comes back. Found with Sl::Get.
class SystemEvents
{
public:
    static std::shared_ptr<SystemEvents> create();
    /// Registers a new one unless there is one already. Start-up calls it wherever the events are needed first.
    static SystemEvents* Provide();

    virtual Connectable<>& OnAppGoesToBackground() = 0;
    virtual Signal<>& SignalAppGoesToBackground() = 0;
    /// Fired when the app comes back, with the milliseconds it was away. Negative after the clock was set back.
    virtual Connectable<long>& OnAppGoesToForeground() = 0;
    virtual Signal<long>& SignalAppGoesToForeground() = 0;
    /// Fired in each frame after the program was asked to end. Whoever still has to tell the server something sets the
    /// flag and gets another frame, for a few seconds at most.
    virtual Connectable<bool&>& OnAppEnds() = 0;
    virtual Signal<bool&>& SignalAppEnds() = 0;
    virtual ~SystemEvents() = default;
};
