#include "server/calls/Calls.h"

namespace server
{

const CallTable& AllCalls()
{
    static const CallTable table = [] {
        CallTable all;
        for (const auto add : {&AddAccountCalls, &AddStateCalls, &AddSettingsCalls})
            add(all);
        return all;
    }();
    return table;
}

} // namespace server
