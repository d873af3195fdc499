#pragma once

#include <map>
#include <vector>

#include "server/calls/Calls.h"

namespace server
{

/// Stones beyond what their last level asks for become scrolls, which the reward's resources count already.
struct Conversion
{
    int fromId = 0;
    int64_t fromAmount = 0;
    int id = 0; // the scrolls'
    int64_t amount = 0;
};

/// What a player can get, all of it named: chances are decided before a reward is made.
struct Reward
{
    Amounts resources{};
    std::map<int, int64_t> units{};
    std::map<int, int64_t> spells{};
    std::map<int, int64_t> artefacts{};
    std::map<int, int64_t> consumables{};
    std::vector<int> boosts{};
    std::vector<Conversion> converted{};

    void Add(const Reward& other);
    bool IsEmpty() const;
};

/// As the game reads rewards. It knows no other members than these.
Json ToReward(const Reward& reward);

/// Reads a reward of the game data or of an answer; random parts are drawn now, among what the player can still use.
Reward ReadReward(Turn& turn, const Json& json);
Reward ReadReward(Turn& turn, const Lib::Rewards* rewards);

/// How many more of a resource the player can use. An ornament that stands counts with those that he may still place.
int64_t Room(const Turn& turn, int resource);

/// Relics aside.
std::vector<int> MissingArtefacts(const Turn& turn);
/// For whoever has all of them.
int64_t RunesForArtefact(const GameData& data);

/// Turns the hero stones that the player can't use into scrolls: at least one for each kind.
void ConvertStones(const Turn& turn, Reward& reward);

/// The same for portals, which must not give more scrolls than they take: fewer than ten stones just stay.
void ConvertPortalStones(const Turn& turn, Reward& reward);

/// Turns the shards of finished relics into runes, one for one. The day's chest keeps them: the game books it by
/// itself, as the design data names it.
void ConvertShards(const Turn& turn, Reward& reward);

/// Puts everything into the player's hands.
void Grant(Turn& turn, const Reward& reward);

void AddConsumable(Turn& turn, int typeId);

/// Starts a boost; building 0 stands for the whole village.
void AddBoost(Turn& turn, int typeId, int buildingId);

/// What a relic chest holds at the player's castle level.
Reward OpenChest(Turn& turn, int chestId);

/// Price in premium currency; -1 for an unknown chest.
int64_t ChestPrice(const GameData& data, int chestId);

/// What an item does in place of a payment. One kind pays for any of them.
enum class Pays
{
    Building = 9,
    UnitLevel = 10,
    SpellLevel = 11,
    Anything = 12,
    RouletteSpin = 13,
};

/// Uses up a held item that can pay for this; false when it can't or the player has no such item.
bool PayByItem(Turn& turn, int itemId, Pays purpose);

/// Takes a held item out of the list and tells its type; 0 when the player has no such item.
int TakeConsumable(Player& player, int itemId);

} // namespace server
