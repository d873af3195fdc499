#pragma once

#include "component/Component.h"
#include "engine/base/Ref.h"

class CompositeGameObjectView;
class GameObjectView;
class RSXAspectControlledView;
class RSXUnderlayView;

using ViewAspect = ce::Component<CompositeGameObjectView>;

/// Holds one node of a composite view, and takes it off the map when it goes.
template <class View>
class NodeAspect : public ViewAspect
{
public:
    explicit NodeAspect(View* view) : m_view(view) { QX_ASSERT(view, "No view!"); }
    ~NodeAspect() override
    {
        if (m_view)
            m_view->removeFromParent();
    }

    View* GetView() const { return m_view.get(); }

private:
    engine::RefPtr<View> m_view;
};

class ObjectViewAspect final : public NodeAspect<GameObjectView>
{
public:
    explicit ObjectViewAspect(GameObjectView* view);
    ~ObjectViewAspect() override;
};

class ObjectUnderlayAspect final : public NodeAspect<RSXUnderlayView>
{
public:
    explicit ObjectUnderlayAspect(RSXUnderlayView* view);
    ~ObjectUnderlayAspect() override;
};

/// Drives a building's picture from what the map doesn't know. A view has at most one.
class ISpecialViewAspect : public ViewAspect
{
public:
    /// Shows the present state; called once all views of a map stand.
    virtual void Update() = 0;

protected:
    /// The main view, if a state id can be set on it; else null, and the message is reported.
    RSXAspectControlledView* GetControlledView(const char* message) const;
    void ShowStateId(int stateId, const char* message) const;
};
