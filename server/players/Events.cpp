#include "server/players/Prepared.h"

#include "server/rules/Rewards.h"
#include "server/rules/events/BattlePass.h"

namespace server
{

namespace
{

/// The grown player has reached the first stations of the battle pass. The largest has reached all, and holds one
/// consumable item of each kind.
void AddEvents(Turn& turn, Growth growth)
{
    if (growth == Growth::Beginner)
        return;
    AddPassPoints(turn, growth == Growth::Largest ? 3200 : 120);
    for (int typeId = 1; growth == Growth::Largest && turn.game.data.Consumable(typeId); ++typeId)
        AddConsumable(turn, typeId);
}

const Preparation c_events("events", AddEvents);

} // namespace

} // namespace server
