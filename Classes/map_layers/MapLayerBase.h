#pragma once

#include "common/engine_extras/CCLayerPanZoom.h"
#include "game_logic/village/map/MapListener.h"
#include "game_views/ViewNode.h"
#include "map_layers/BoundOutlines.h"
#include "map_layers/IGameMap.h"
#include "map_layers/MapLayers.h"

#include <map>
#include <memory>
#include <optional>
#include <unordered_map>

class CompositeGameObjectView;
class CompositeViewFactory;
class GameObjectView;
class GridNode;

namespace engine
{
class DrawNode;
}

/// Shows a village or a battle: it keeps a view for each object, follows the map's events, and is the camera on it.
/// "Iso" points are in cells, all others in the layer's own space.
class MapLayerBase : public CCLayerPanZoom, public GameCore::Map::Listener, public MapLayers, public IGameMap
{
public:
    using View = std::shared_ptr<CompositeGameObjectView>;

    ~MapLayerBase() override;
    bool init() override;

    // Views. Null for an object without one.

    GameObjectView* GetObjectView(const GameObject* object) const;
    GameObjectView* GetObjectView(int serverId) const;
    View GetCompositeObjectView(const GameObject* object) const;
    ViewNode* GetObjectOverlay(const GameObject* object) const;
    /// The nearest building whose picture is under the finger.
    virtual const GameBuilding* GetBuildingBySprite(const engine::Touch* touch) const;
    /// Puts any node where a view of that footprint would stand.
    static void PlaceObject_v2(engine::Node* node, const engine::Vec2& iso, const engine::Size& size,
                               ViewNode::MapLayerOrder order);

    // The camera

    /// The layer's position that brings a cell to the middle of the screen.
    engine::Vec2 PositionOfIso(const engine::Vec2& iso) const;
    /// The point of the layer, not the cell, in the middle of the screen.
    engine::Vec2 IsoOfCurrentPos() const;
    /// The cell under a point of the screen.
    engine::Vec2 CellAt(const engine::Vec2& point) const { return Isometry::IsoPositionFor(toNode(point)); }
    void LookAtIso(const engine::Vec2& iso);
    /// Moves the camera to the castle; without one, to where a castle usually stands.
    void LookAtCastle(IGameObjectIterator* objects);
    void LookAtBuildingType(const std::shared_ptr<GameCore::Map>& map, int typeId, bool animate);
    // Let the camera glide, in place of an earlier glide. For a duration of 0 the length of the way decides.
    void LookAtIsoAction(const engine::Vec2& iso, float duration);
    void LookAtIsoAndZoomAction(const engine::Vec2& iso, float scale, float duration);
    void LookAtPosAndZoomAction(const engine::Vec2& point, float scale, float duration);
    /// The layer's scale for a zoom from 0 (farthest) to 1 (closest).
    float ScaleOfZoom(float zoom) const { return std::lerp(minScale(), maxScale(), zoom); }

    // The background, set once. It limits the camera.

    virtual bool SetUserBackground();
    bool SetFitBackground(IGameObjectIterator* objects);
    virtual bool SetCrusadeBackground();
    /// The cells that a fit background leaves room for; the whole map without a background.
    engine::Rect GetBackgroundIsoRect() const;

    // The bound: the outlines of the cells that units keep off, and the grid

    /// Has the outlines and the grid made anew, after the cells that units keep off have changed.
    void GenerateBounds();
    const std::vector<Outline>& GetBounds();
    /// Shows the outlines and the grid. They fade by themselves.
    void ShowBound();
    void HideBound() { m_boundTime = 0; }

    void HighliteSquare(const engine::Rect& cells, const engine::Vec2& point) override;
    void ClearHighlight() override;
    const GameCore::Map::Limits& GetHighlight() const { return m_highlights; }
    engine::Node* GetBuildingNode(const GameObject* object) const override;
    engine::Node* GetBuildingTopNode(const GameObject* object) const override;
    const GameObject* GetBuildingObject(int typeId, int level) const override;

    // The map's events

    void ObjectAdded(const GameObject& object) override { AddObjectViewAndOverlay(&object); }
    void ObjectMoved(const GameObject& object) override;
    void ObjectStateChanged(const GameObject& object) override;
    void OnObjectReplaced(const GameObject& object, const GameObject& replaced, bool hideReplaced) override;
    void ObjectRemoving(const GameObject& object) override { RemoveObjectView(&object); }
    void LocalObjectsChanged(const std::vector<GameCore::Map::Remains>& remains) override;
    void BuildingsRemoving(const GameCore::Map::BuildingList& buildings) override;
    void BuildingsRemoved() override {}
    void ObjectEffectsChanged(const GameObject& object, const ViewEffects& effects) override;
    void Stick(const GameObject& object, const GameObject& target) override;
    void Unstick(const GameObject& object) override { m_stuckObjects.erase(&object); }
    void NewUnitTarget(const GameObject& unit, const GameObject& target) override;
    void StartAttack(const GameObject&) override {}
    void MissileAttackLaunch(const Battle::Attack&) override {}
    void MissileAttackArrive(const Battle::Attack&) override {}
    void ObjectDied(const GameObject&) override {}
    void ObjectHealthChanged(const GameObject&, bool) override {}

protected:
    static constexpr float c_boundTime = 2; // seconds
    static constexpr engine::Vec2 c_usualCastleCell{21, 21};

    explicit MapLayerBase(std::shared_ptr<CompositeViewFactory> viewFactory);

    /// Shows the map's buildings and remains, and listens to the map. Units get their views as they are added.
    void AttachMap(const std::shared_ptr<GameCore::Map>& map);
    /// Shows the buildings among the objects.
    void AttachMap(IGameObjectIterator& objects);
    void DetachMap(const std::shared_ptr<GameCore::Map>& map);
    /// Drops all views and children. Views must go before their objects do.
    void Detach();

    virtual void AddObjectViewAndOverlay(const GameObject* object);
    /// Makes a view of the object and puts it on the map. The caller must keep the view.
    View CreateObjectViewAndPlaceOnMap(const GameObject& object);
    void RemoveObjectView(const GameObject* object) { m_views.erase(object); }
    /// Calls the function with the view's picture, overlay and underlay, as far as it has them. The view may be null.
    static void ForViewNodes(const View& view, FunctionRef<void(ViewNode&)> function);
    /// Has the views show the state that depends on others, such as a wall's neighbours. Call it once all views stand.
    void DoInitialUpdateViews();

    bool IsWheelEnabled() const override;
    /// Stops the camera, even when the game itself lets it glide somewhere.
    void StopKineticScroll() override;

    virtual const std::set<int>& GetOccupiedForUnitCells() const = 0;
    /// Lets the outlines and the grid fade.
    void FadeBound(float elapsed) { m_boundTime = std::max(m_boundTime - elapsed, 0.0f); }
    /// Draws the outlines and shows the grid, the weaker the less of their time is left. Called by a layer's `draw`.
    void DrawBound(float outlineAlpha);

    std::unordered_map<const GameObject*, View> m_views; // none is empty
    std::vector<engine::Node*> m_remainsViews;           // tagged with their type
    // Children of this layer. Null unless the derived class makes them.
    engine::DrawNode* m_boundDrawNode = nullptr;
    GridNode* m_gridNode = nullptr;
    float m_boundTime = 0; // seconds left

private:
    bool InitBackground(CompositeBackground* background);
    void Glide(const engine::Vec2& to, std::optional<float> toScale, float duration);
    void PlaceOn(const GameObject* stuck, const GameObject& target);

    std::shared_ptr<CompositeViewFactory> m_viewFactory;
    std::map<const GameObject*, int> m_stuckObjects; // to the server id of what they stick to
    std::map<int, int64_t> m_aimTimes;               // by target: the millisecond from which it may be marked again
    GameCore::Map::Limits m_highlights;
    engine::DrawNode* m_highlightDrawNode = nullptr;
    std::optional<std::vector<Outline>> m_bounds; // traced when asked for
};
