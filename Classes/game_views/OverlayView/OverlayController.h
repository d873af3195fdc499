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
    /// Without a constructor it never shows anything.
    OverlayController(const GameObject& object, std::shared_ptr<const OverlayControllerConstructor> constructor);
    ~OverlayController();

    const GameObject& GetObject() const { return m_object; }
    bool IsSelected() const { return m_selected; }

    // These take the factories of the object's present state, and choose.
    void Reset();
    void SetSelected(bool selected);
    /// Units keep theirs.
    void UpdateState();

    /// Chooses again, unless the shown factory is more important than that order.
    void Update(int order);
    /// Null when no factory is visible.
    engine::Node* CreateOverlay(const GameObjectView& view) const;
    /// Another factory is shown, or none.
    Connectable<>& GetOverlayUpdateSignal() { return m_updateSignal; }

    // For the constructor.

    /// -1 before the first fill.
    int GetState() const { return m_state; }
    void SetState(int state) { m_state = state; }
    /// In the order of their importance.
    void AddFactory(const std::shared_ptr<IOverlayFactory>& factory);
    /// The shown one stays until the next choice.
    void RemoveAllFactories();

    // For a factory that is being added; both last until it is removed.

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
