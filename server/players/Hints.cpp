#include "server/players/Prepared.h"

namespace server
{

namespace
{

/// They have seen the bubbles that explain the castle, traps and the arsenal.
void DismissHints(Turn& turn, Growth)
{
    for (const char* setting : {"townhallCapacityShown", "trapRechargeShown", "arsenalRechargeShown"})
        Set(turn.player.settings, setting, Json(true));
}

const Preparation c_hints("hints", DismissHints);

} // namespace

} // namespace server
