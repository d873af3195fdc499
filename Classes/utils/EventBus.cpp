#include "utils/EventBus.h"

EventBus* EventBus::Instance()
{
    static EventBus* const instance = new EventBus; // never destroyed: listeners may outlast main
    return instance;
}
