/*
 * Passes reads and changes of the player's resources on to the game info and signals the changes.
 * It holds no amounts itself: the silent methods write, and the others add the signal after the
 * write, so that listeners read the new amount.
 */
#include "game_logic/economy/ResourceManager.h"

#include "common/utils/Saturate.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"

GAME_MANAGER(ResourceManager);

int64_t ResourceManager::GetResource(int id) const
{
    return gc()->GetGameInfo().GetResource(id);
}

const ResourceMap& ResourceManager::GetResources() const
{
    return gc()->GetGameInfo().GetResources();
}

bool ResourceManager::CheckResources(const ResourceMap& cost) const
{
    return gc()->GetGameInfo().CheckResources(cost);
}

bool ResourceManager::CheckResources(const Lib::Resources* cost) const
{
    return CheckResources(utils::gift::ResourceMapFromFlat(cost));
}

bool ResourceManager::CheckResources(const CostPair& cost) const
{
    return !cost.HasCost() || GetResource(cost.resourceId) >= cost.amount;
}

void ResourceManager::SetResource(int id, int64_t amount)
{
    SilentSetResource(id, amount);
    SignalResourceChanged(id);
}

void ResourceManager::AddResource(int id, int64_t delta)
{
    SilentAddResource(id, delta);
    SignalResourceChanged(id);
}

void ResourceManager::AddResources(const ResourceMap& resources)
{
    // Listeners are called between the entries and can see a reward that is only partly added.
    for (const auto& [id, amount] : resources)
        AddResource(id, amount);
}

void ResourceManager::SilentSetResource(int id, int64_t amount)
{
    gc()->GetGameInfo().SetResource(id, amount);
}

void ResourceManager::SilentAddResource(int id, int64_t delta)
{
    // The sum stops at the limits of int64_t instead of overflowing.
    SilentSetResource(id, utils::SaturatedSum(GetResource(id), delta));
}

void ResourceManager::RemoveResources(const ResourceMap& cost)
{
    if (cost.empty())
        return;
    gc()->GetGameInfo().RemoveResources(cost);
    SignalResourcesChanged();
}

void ResourceManager::RemoveResources(const Lib::Resources* cost)
{
    const ResourceMap amounts = utils::gift::ResourceMapFromFlat(cost);
    if (amounts.empty())
        return;
    // The entries are changed silently and announced together: a cost of 500 gold and 300 food
    // changes two amounts and signals c_anyResource once.
    for (const auto& [id, amount] : amounts)
        SilentAddResource(id, -amount);
    SignalResourcesChanged();
}
