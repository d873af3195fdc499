#include "server/calls/Calls.h"

namespace server
{

namespace
{

Json State(Turn&)
{
    return Object();
}

} // namespace

void AddStateCalls(CallTable& table)
{
    table.calls.insert({{"state", State}});
}

} // namespace server
