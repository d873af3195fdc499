#pragma once

#include "common/utils/Signals.h"
#include "game_views/CompositeView/CompositeViewBaseAspects.h"

class GameBuilding;
class GameObject;
class IStorageViewController;
class MapLayers;
struct Plunder;

namespace engine
{
class Node;
}

/// Shows what a storage controller tells: how full the building is, resources that fly out, and a running boost.
class StorageViewAspect final : public ISpecialViewAspect
{
public:
    /// Makes the aspect of a store, farm or reward cart that stands, and of a castle in a battle. Null for all others.
    static std::shared_ptr<StorageViewAspect> Create(const GameObject& object, const MapLayers& layers, bool isCastle);
    StorageViewAspect(const GameBuilding& building, const MapLayers& layers, bool isCastle);
    ~StorageViewAspect() override;

    void SetContoller(std::unique_ptr<IStorageViewController> controller);
    void Update() override;

    /// Empty for a resource without particles.
    static std::string GetEffectNameByResourceId(int resourceId);

private:
    void Emit(const Plunder& plunder);
    void EmitInternal(int resourceId, float offset);
    void ShowAmountLabel(int64_t amount);
    void OnBoostChanged();

    const GameBuilding& m_building;
    bool m_isCastle; // its loot bursts out at once, and wider
    engine::RefPtr<engine::Node> m_effectsLayer;
    engine::RefPtr<engine::Node> m_boostEffect;
    bool m_isBoosted = false;
    std::unique_ptr<IStorageViewController> m_storageController;
    ConnectionContainer m_connections;
};
