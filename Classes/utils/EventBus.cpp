#include "utils/EventBus.h"

EventBus* EventBus::Instance()
{
    static auto* bus = new EventBus;
    return bus;
}
