#pragma once

#include <cstdint>
#include <vector>

struct Gift;
struct UnitBreeder;

namespace Lib
{
struct Rewards;
}

/// The parts of the game that keep what rewards bring, and ask the server for what only it can tell.
/// A test stands in here.
class RewardReceiver
{
public:
    virtual ~RewardReceiver() = default;

    virtual void AddUnits(const UnitBreeder& units);
    virtual void AddArtefact(int32_t id);
    virtual void AddSpell(int32_t id, int64_t amount);
    virtual void AddResource(int32_t id, int64_t amount);
    /// A building type can be built now that couldn't before.
    virtual void BuildingUnlocked(int32_t typeId);
    virtual void RequestBoosts();
    virtual void RequestConsumablesList();
    /// Takes the whole state from the server again.
    virtual void Recover();
};

/// Sets who gets the rewards from now on. Null: the game itself.
void SetRewardReceiver(RewardReceiver* receiver);

struct CollectOptions
{
    bool addResources = false;      // else the server's next state brings them
    bool throughPortal = false;     // units appear on the map
    float delay = 0;                // seconds until they do
    bool skipCartResources = false; // leave out what goes into the reward cart
};

/// Gives the player rewards that the server has granted.
void CollectGifts(const std::vector<Gift>& gifts, const CollectOptions& options);
void CollectGifts(const Lib::Rewards* rewards, const CollectOptions& options);

/// Whether rewards can be collected before the server has answered.
bool CanInstantCollectGifts(const Lib::Rewards* rewards);
