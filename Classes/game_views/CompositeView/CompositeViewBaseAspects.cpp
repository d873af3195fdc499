/*
 * Defines the base aspects where the view types are complete, and lets a special aspect reach the
 * main picture through its parent to set a state id.
 */
#include "game_views/CompositeView/CompositeViewBaseAspects.h"

#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ObjectView/RSXUnderlayView.h"
#include "game_views/ObjectView/SpecialBuildingViews.h"

ObjectViewAspect::ObjectViewAspect(GameObjectView* view) : NodeAspect(view) {}
ObjectViewAspect::~ObjectViewAspect() = default;

ObjectUnderlayAspect::ObjectUnderlayAspect(RSXUnderlayView* view) : NodeAspect(view) {}
ObjectUnderlayAspect::~ObjectUnderlayAspect() = default;

// Must run after the aspect has joined a view, as the parent is used at once. A missing picture is
// reported with a fixed text, a picture of another kind with the caller's.
RSXAspectControlledView* ISpecialViewAspect::GetControlledView(const char* message) const
{
    const auto* objectViewAspect = GetParent()->GetComponent<ObjectViewAspect>();
    if (!QX_ASSERT(objectViewAspect, "No object view Aspect!"))
        return nullptr;
    auto* view = dynamic_cast<RSXAspectControlledView*>(objectViewAspect->GetView());
    QX_ASSERT(view, "%s", message);
    return view;
}

void ISpecialViewAspect::ShowStateId(int stateId, const char* message) const
{
    if (RSXAspectControlledView* view = GetControlledView(message))
        view->UpdateStateId(stateId);
}
