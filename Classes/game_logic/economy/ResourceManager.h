#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/economy/Gift.h"

/// Reads and changes what the player holds, and tells who shows it. The amounts live in the player's record; a change
/// made here is a prediction that stands until the server's next state. Nothing is clamped: check before you remove.
class ResourceManager
{
public:
    static constexpr int c_anyResource = -1;

    int64_t GetResource(int id) const;
    const ResourceMap& GetResources() const;
    int64_t GetStarMoney() const { return GetResource(c_resourceStarMoney); }

    // Whether the player holds the whole cost. No cost is always held.

    bool CheckResources(const ResourceMap& cost) const;
    bool CheckResources(const Lib::Resources* cost) const;
    bool CheckResources(const CostPair& cost) const;

    // Each signals the resources that it changes, one by one.

    void SetResource(int id, int64_t amount);
    void AddResource(int id, int64_t delta);
    void AddResources(const ResourceMap& resources);
    void SetStarMoney(int64_t amount) { SetResource(c_resourceStarMoney, amount); }
    void AddStarMoney(int64_t delta) { AddResource(c_resourceStarMoney, delta); }

    // Each changes an amount without a signal.

    void SilentSetResource(int id, int64_t amount);
    void SilentAddResource(int id, int64_t delta);
    void SilentAddStarMoney(int64_t delta) { SilentAddResource(c_resourceStarMoney, delta); }

    // What the player spends. One signal for all resources, none without a cost.

    void RemoveResources(const ResourceMap& cost);
    /// Doesn't count for the perk tasks.
    void RemoveResources(const Lib::Resources* cost);

    /// The id of the resource that has changed, or c_anyResource.
    Connectable<int>& GetResourceChangedConnection() { return m_resourceChanged; }
    void SignalResourceChanged(int id) { m_resourceChanged.Call(id); }
    void SignalResourcesChanged() { SignalResourceChanged(c_anyResource); }

private:
    SafeSignal<int> m_resourceChanged;
};

inline ResourceManager& Resources()
{
    return *Sl::Get<ResourceManager>();
}
