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
class RewardReceiver
{
public:
    virtual ~RewardReceiver() = default;

    virtual void AddUnits(const UnitBreeder& units) = 0;
    virtual void AddArtefact(int32_t id) = 0;
    virtual void AddSpell(int32_t id, int64_t amount) = 0;
    virtual void AddResource(int32_t id, int64_t amount) = 0;
    /// A building type can be built now that couldn't before.
    virtual void BuildingUnlocked(int32_t typeId) = 0;
    virtual void RequestBoosts() = 0;
    virtual void RequestConsumablesList() = 0;
    /// Takes the whole state from the server again.
    virtual void Recover() = 0;
};

/// Who gets the rewards from now on; null: nobody.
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
