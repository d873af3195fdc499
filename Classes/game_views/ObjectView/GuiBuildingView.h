#pragma once

#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ViewNode.h"
#include "map_layers/MapLayers.h"

/// A building's picture for windows. CompositeViewFactory::CreateForGUI makes and places it.
class GuiBuildingView final : public ViewNode, public CompositeGameObjectView, public MapLayers
{
public:
    /// The height at which a building stands in a node, as a share of the node's height.
    static constexpr float c_defaultBasePosY = 0.33f;

    /// Empty for a type without animations.
    static GuiBuildingView* Create(int typeId, int level, int viewLevel);

    /// The rectangle around the building and what lies under it.
    engine::Rect GetRect() const;
    engine::Size GetSize() const { return GetRect().size(); }
    MapLayers& GetMapLayers() { return *this; }

    /// Adds the view to the node. The building stands at `base`, a share of the node's height, as large as fits above.
    void PlaceInNode(engine::Node* node, int level, float base, float maxScale);
    /// Centres it in the node, as large as fits inside the margin. The caller adds it.
    void InscribeInNode(engine::Node* node, int level, float maxScale, float margin);
    void PauseAnimation() { PauseView(); }
};
