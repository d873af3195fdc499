#pragma once

#include "game_views/CompositeView/CompositeViewBaseAspects.h"
#include "game_views/OverlayView/OverlayController.h"
#include "game_views/ViewNode.h"

/// The part of a composite view that floats over the object: it holds whatever the controller has chosen.
class ObjectOverlayAspect final : public NodeAspect<ViewNode>
{
public:
    /// The main view may be null.
    ObjectOverlayAspect(const GameObject& object, const GameObjectView* mainView,
                        std::shared_ptr<const OverlayControllerConstructor> constructor);

    /// Shows the first overlay.
    void SetParent(CompositeGameObjectView* parent) override;
    void Select(bool selected);
    void UpdateState(const GameObject& object, const GameObjectView* mainView);

    /// What is shown now; null for nothing.
    engine::Node* GetOverlay() const;

private:
    void StandOn(const GameObject& object, const GameObjectView* mainView);
    void UpdateView();

    engine::Node* m_container = engine::Node::create();
    OverlayController m_controller;
    ScopedConnection m_updateConnection;
};
