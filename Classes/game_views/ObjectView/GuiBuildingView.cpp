/*
 * Builds a building's picture for use in windows and scales it to a given node. The view serves as
 * its own set of map layers, so the building and its underlay are hung into it as on a map.
 * PlaceInNode and InscribeInNode are two ways to fit the result.
 */
#include "game_views/ObjectView/GuiBuildingView.h"

#include "game_views/CompositeView/CompositeViewBaseAspects.h"
#include "game_views/ObjectView/RSXObjectView.h"
#include "game_views/ObjectView/RSXUnderlayView.h"

using namespace engine;

namespace
{
/// How often a length goes into the room; an empty picture keeps its size.
float Fit(float room, float length)
{
    return length > 0 ? room / length : 1;
}
} // namespace

GuiBuildingView* GuiBuildingView::Create(int typeId, int level, int viewLevel)
{
    auto* view = MakeView<GuiBuildingView>();
    view->AddAllToParent(view);
    // Without a building picture the view is returned empty but not null, so the code below has to
    // allow for a missing object view.
    RSXObjectView* building = RSXObjectView::CreateBuildingForGui(typeId, level, viewLevel);
    if (!building)
        return view;

    Node* objects = view->GetLayer(MapZOrder::Objects);
    view->AddComponent(ce::make_component<ObjectViewAspect>(building));
    objects->addChild(building);
    if (RSXUnderlayView* underlay = RSXUnderlayView::CreateBuildingUnderlayForGui(typeId, level))
    {
        view->AddComponent(ce::make_component<ObjectUnderlayAspect>(underlay));
        objects->addChild(underlay, -1);
    }
    return view;
}

Rect GuiBuildingView::GetRect() const
{
    const Rect area = GetObjectView() ? GetObjectView()->GetArea() : Rect();
    return GetUnderlayView() ? area.unite(GetUnderlayView()->GetArea()) : area;
}

void GuiBuildingView::PlaceInNode(Node* node, int level, float base, float maxScale)
{
    if (!node)
        return;
    constexpr float c_filled = 0.9f;
    Size size = GetSize();
    // Height is measured to the overlay point, and the share is applied here and again below. In a
    // node 300 high with base 0.33, 201 is left above; a point at 100 gives a scale of about 1.63
    // and ends up at 163, or 81% of that room.
    if (GetObjectView())
        size.height = GetObjectView()->GetOverlayPosition(level).y / c_filled;

    const Size& room = node->contentSize();
    const float scale = std::min(Fit(room.width, size.width), Fit((1 - base) * room.height, size.height)) * c_filled;
    setScale(std::min(scale, maxScale));
    setAnchor({0.5f, 0.5f});
    setPosition(room.width / 2, room.height * base);
    node->addChild(this);
}

void GuiBuildingView::InscribeInNode(Node* node, int level, float maxScale, float margin)
{
    if (!node)
        return;
    Rect rect = GetRect();
    if (GetObjectView())
        rect.height = GetObjectView()->GetHpBarPosition(level).y - rect.y;

    const Size& room = node->contentSize();
    // The view's origin goes to the node's middle, so the longer side must fit into half the
    // width. With x at -30 and a width of 100, the right side counts, with 70.
    const float widerHalf = std::max(rect.x + rect.width, -rect.x);
    const float scale =
        std::min({Fit(room.height - 2 * margin, rect.height), Fit(room.width / 2 - margin, widerHalf), maxScale});
    setScale(scale);
    // Subtracting the scaled bottom edge centres the rectangle rather than the origin. In a room
    // 200 high, a rectangle from -20 with height 100 at scale 1 gives 70, so it spans 50 to 150.
    setPosition(room.width / 2, (room.height - rect.height * scale) / 2 - rect.y * scale);
}
