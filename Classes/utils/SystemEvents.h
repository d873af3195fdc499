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
    /// With the milliseconds spent in the background; negative after the clock was set back.
    virtual Connectable<long>& OnAppGoesToForeground() = 0;
    virtual Signal<long>& SignalAppGoesToForeground() = 0;
    virtual ~SystemEvents() = default;
};
