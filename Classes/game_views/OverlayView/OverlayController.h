#pragma once

#include "common/utils/Signals.h"

class GameObject;
class GameObjectView;
class IOverlayFactory;
class OverlayControllerConstructor;

namespace engine
{
class Node;
}

/// Chooses the one overlay of an object: that of the first visible factory among those of the object's state.
class OverlayController
{
public:
    /// Gets its factories from the constructor. When that is null, it never shows anything.
    OverlayController(const GameObject& object, std::shared_ptr<const OverlayControllerConstructor> constructor);
    ~OverlayController();

    const GameObject& GetObject() const { return m_object; }
    bool IsSelected() const { return m_selected; }

    // These take the factories for the object's present state, and choose the overlay anew.
    void Reset();
    void SetSelected(bool selected);
    /// Call it when the object's state has changed. A unit keeps its factories.
    void UpdateState();

    /// Chooses again, unless the shown factory is more important than that order.
    void Update(int order);
    /// Makes the node of the overlay that is chosen. Null when none is.
    engine::Node* CreateOverlay(const GameObjectView& view) const;
    /// Fired when another overlay is to be shown, or none.
    Connectable<>& GetOverlayUpdateSignal() { return m_updateSignal; }

    // Called by OverlayControllerConstructor.

    /// Tells for which kind and state of object the factories are; -1 before there are any.
    int GetState() const { return m_state; }
    void SetState(int state) { m_state = state; }
    /// Adds a factory. The most important one has to be added first.
    void AddFactory(const std::shared_ptr<IOverlayFactory>& factory);
    /// Drops all factories. What is shown stays until the next choice.
    void RemoveAllFactories();

    // Called by a factory's OnAdded. Both last until the factory is dropped.

    void AddUpdatableFactory(IOverlayFactory& factory);
    void AddUpdateConnection(ScopedConnection connection) { m_connections.AddConnection(std::move(connection)); }

private:
    void UpdateTime();

    const GameObject& m_object;
    std::shared_ptr<const OverlayControllerConstructor> m_constructor;
    std::vector<std::shared_ptr<IOverlayFactory>> m_factories;
    std::vector<IOverlayFactory*> m_updatableFactories;
    std::shared_ptr<IOverlayFactory> m_current;
    int m_state = -1;
    bool m_selected = false;
    Signal<> m_updateSignal;
    ConnectionContainer m_connections;
};
