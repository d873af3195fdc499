/*
 * Keeps the books of a player's resources and turns amounts into JSON and back. Payments and gifts
 * all end in Book, which changes the balance and marks it to be told again. Pay checks the whole
 * cost through CanPay before it books anything. Giving doesn't look at Capacity, so a caller who
 * wants stores to limit a gift has to cut it first.
 */
#include "server/rules/Stock.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "server/rules/Village.h"

namespace server
{

/// The game often books the same by itself. Even when the sum ends where it was, the next state has to tell it.
static void Book(Player& player, int resource, int64_t change)
{
    player.resources[resource] += change;
    // All resources but the premium one share a single entry.
    player.known.erase(resource == Resource::c_premium ? "starmoney" : "resource");
}

int64_t Held(const Player& player, int resource)
{
    const auto found = player.resources.find(resource);
    return found == player.resources.end() ? 0 : found->second;
}

bool CanPay(const Player& player, const Amounts& cost)
{
    // An empty cost can be paid by anyone.
    return std::all_of(cost.begin(), cost.end(),
                       [&](const auto& part) { return part.second >= 0 && Held(player, part.first) >= part.second; });
}

bool Pay(Player& player, const Amounts& cost)
{
    if (!CanPay(player, cost))
        return false;
    for (const auto& [resource, amount] : cost)
        Book(player, resource, -amount);
    return true;
}

void PayWhatIsThere(Player& player, const Amounts& cost)
{
    // Of a cost of 50 with 30 held, 30 are taken. A negative cost takes nothing, and a balance
    // below zero counts as none, which also keeps the clamp's bounds in order.
    for (const auto& [resource, amount] : cost)
        Book(player, resource, -std::clamp<int64_t>(amount, 0, std::max<int64_t>(Held(player, resource), 0)));
}

bool PayPremium(Player& player, int64_t amount)
{
    return Pay(player, {{Resource::c_premium, amount}});
}

void Give(Player& player, const Amounts& amounts)
{
    for (const auto& [resource, amount] : amounts)
        Book(player, resource, amount);
}

int64_t Capacity(const GameData& data, const Player& player, int resource)
{
    int64_t capacity = 0;
    // Tells a store that holds 0, which is a limit, from no store at all, which is none.
    bool stored = false;
    for (const Building& building : player.buildings)
    {
        const BuildingLevel* level = data.BuildingStep(building.typeId, building.level);
        if (!level)
            continue;
        const auto part = level->capacity.find(resource);
        if (part == level->capacity.end())
            continue;
        stored = true;
        // Gains add up instead of multiplying: two of 0.1 make 1000 into 1200.
        double factor = 1;
        for (const auto& [boost, gain] : AreaBoosts(data, player, building, resource))
            factor += gain;
        capacity += std::llround(static_cast<double>(part->second) * factor);
    }
    // Without a store this is the largest number there is; adding to it would overflow.
    return stored ? capacity : std::numeric_limits<int64_t>::max();
}

Amounts Times(const Amounts& amounts, double factor)
{
    Amounts scaled;
    // The cast cuts towards zero: 15 times 0.5 gives 7.
    for (const auto& [resource, amount] : amounts)
        scaled[resource] = static_cast<int64_t>(static_cast<double>(amount) * factor);
    return scaled;
}

Json AmountsJson(const Amounts& amounts)
{
    Json json = Object();
    Json resources = Array();
    for (const auto& [resource, amount] : amounts)
    {
        if (resource == Resource::c_premium)
            Add(json, "starmoney", ToJson(amount));
        else
            Append(resources, Object({{"id", resource}, {"amount", amount}}));
    }
    if (!resources.Empty())
        Add(json, "resource", std::move(resources));
    return json;
}

// Both premium entries go into one sum, and a sum of 0 leaves no entry. Resources may come as one
// object or as a list; parts with the same id add up, so 5 and 7 give 12.
Amounts ReadAmounts(const Json& reward)
{
    Amounts amounts;
    if (const int64_t premium = Int(reward, "starmoney") + Int(reward, "starmoneyPayed"))
        amounts[Resource::c_premium] = premium;
    const Json& resource = Get(reward, "resource");
    if (resource.IsObject())
        amounts[static_cast<int>(Int(resource, "id"))] += Int(resource, "amount");
    for (const Json& part : Items(resource))
        amounts[static_cast<int>(Int(part, "id"))] += Int(part, "amount");
    return amounts;
}

} // namespace server
