/*
 * Holds the one replaceable event sender, and logs the events for as long as no other sender takes
 * its place. Both SendEvent overloads end in LogEvent.
 */
#include "platform/FBEvents.h"

#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"

namespace
{
std::unique_ptr<IFBEvents>& Installed()
{
    static auto events = std::make_unique<IFBEvents>();
    return events;
}

// A caller that sends exactly -1 gets a log line without a cost, as if it had passed no value.
constexpr double c_noValue = -1;

void LogEvent(const std::string& name, double value, const IFBEvents::Parameters& parameters)
{
    const std::string cost = value == c_noValue ? "" : " cost " + utils::string::toString(float(value));
    LoggerDoLog(ILogger::Debug, "FBEvents", "Event \"%s\"%s with args %s", name.c_str(), cost.c_str(),
                utils::string::ToString(parameters).c_str());
}
} // namespace

IFBEvents* IFBEvents::Instance()
{
    return Installed().get();
}

void IFBEvents::Install(std::unique_ptr<IFBEvents> events)
{
    // Destroys the previous sender, so a pointer taken earlier from Instance() must not be used
    // after this.
    Installed() = std::move(events);
}

void IFBEvents::SendEvent(const std::string& name, const Parameters& parameters)
{
    LogEvent(name, c_noValue, parameters);
}

void IFBEvents::SendEvent(const std::string& name, double value, const Parameters& parameters)
{
    LogEvent(name, value, parameters);
}
