#include "server/players/Prepared.h"

#include "server/rules/Settle.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

/// The largest has the best charge in every trap, the others the simplest and one trap of each kind left empty. One
/// such charge of each kind lies in store.
void AddCharges(Turn& turn, Growth growth)
{
    if (ChargeSlots(turn.game.data, turn.player) == 0)
        return;
    const bool isLargest = growth == Growth::Largest;
    std::map<int, int> chosen; // charges by trap type
    for (const Json& charge : Items(turn.game.data.library, "boostTrapCharge"))
        if (int& id = chosen[static_cast<int>(Int(charge, "buildingId"))]; id == 0 || isLargest)
            id = static_cast<int>(Int(charge, "boostId"));

    for (const auto& [trapType, id] : chosen)
    {
        for (int left = CountOf(turn.player, trapType, 1) - !isLargest; left > 0; --left)
            StoreCharge(turn, id);
        turn.player.charges[id] = 1;
    }
}

const Preparation c_traps("traps", AddCharges);

} // namespace

} // namespace server
