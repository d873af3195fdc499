/*
 * Holds the app's life-cycle signals and gives each out twice: as a Connectable to those who
 * listen and as a Signal to those who fire it. Both refer to the same member.
 */
#include "utils/SystemEvents.h"

#include "common/utils/MasterSLocator.h"

namespace
{
class SystemEventsImpl final : public SystemEvents
{
public:
    Connectable<>& OnAppGoesToBackground() override { return m_appGoesToBackground; }
    Signal<>& SignalAppGoesToBackground() override { return m_appGoesToBackground; }
    Connectable<long>& OnAppGoesToForeground() override { return m_appGoesToForeground; }
    Signal<long>& SignalAppGoesToForeground() override { return m_appGoesToForeground; }
    Connectable<bool&>& OnAppEnds() override { return m_appEnds; }
    Signal<bool&>& SignalAppEnds() override { return m_appEnds; }

private:
    Signal<> m_appGoesToBackground;
    Signal<long> m_appGoesToForeground;
    Signal<bool&> m_appEnds;
};
} // namespace

std::shared_ptr<SystemEvents> SystemEvents::create()
{
    return std::make_shared<SystemEventsImpl>();
}

SystemEvents* SystemEvents::Provide()
{
    // Registers only when nothing is there, because a replacement would lose the listeners already
    // connected. Calling create alone registers nothing.
    if (!Sl::TryGet<SystemEvents>())
        Sl::Register<SystemEvents>(create());
    return Sl::Get<SystemEvents>();
}
