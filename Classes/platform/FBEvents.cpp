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
} // namespace

IFBEvents* IFBEvents::Instance()
{
    return Installed().get();
}

void IFBEvents::Install(std::unique_ptr<IFBEvents> events)
{
    Installed() = std::move(events);
}

void IFBEvents::SendEvent(const std::string& name, const Parameters& parameters)
{
    LoggerDoLog(ILogger::Debug, "FBEvents", "Event \"%s\" with args %s", name.c_str(),
                utils::string::ToString(parameters).c_str());
}
