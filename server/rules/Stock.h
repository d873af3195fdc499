#pragma once

#include "server/data/GameData.h"
#include "server/state/Player.h"

namespace server
{

int64_t Held(const Player& player, int resource);
/// Never true for a cost with a negative part, which would pay the player.
bool CanPay(const Player& player, const Amounts& cost);

/// Takes the whole cost, or nothing when the player lacks a part of it.
bool Pay(Player& player, const Amounts& cost);
/// Takes the cost, or what the player has of it.
void PayWhatIsThere(Player& player, const Amounts& cost);
bool PayPremium(Player& player, int64_t amount);

void Give(Player& player, const Amounts& amounts);

/// The most the village's buildings hold of a resource; nothing limits a resource that no building stores.
int64_t Capacity(const GameData& data, const Player& player, int resource);

/// Amounts times a factor, each cut to whole pieces.
Amounts Times(const Amounts& amounts, double factor);

/// {"resource": [..], "starmoney": n}, as costs and rewards are written. A part that is empty is left out.
Json AmountsJson(const Amounts& amounts);

/// Reads what AmountsJson writes; other kinds of reward are passed over.
Amounts ReadAmounts(const Json& reward);

} // namespace server
