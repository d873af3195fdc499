#pragma once

#include "common/utils/Signals.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "map_layers/MapLayerBase.h"
#include "map_layers/editable/BuildingEffects.h"
#include "map_layers/editable/MapLayerObjectSelectors.h"

class ArrowNode;
class GameBuildingGroup;
class GameGroupView;

namespace engine
{
class RenderTarget;
}

enum class InteractionMode
{
    None,
    Selected,
    Group,      // a line of walls
    NewBuilding // one that is not on the map yet
};

/// A village whose buildings the player taps and drags: his own, the layout in the editor, one that he visits. What he
/// drags is a copy; the map changes when he lets go at a place that is free.
class CustomizableMapLayer : public MapLayerBase, public IHomeMapLayerSelectorListener
{
public:
    /// What the finger began on.
    enum class TouchKind
    {
        Custom, // see CheckCustomTouch
        Empty,
        Building,
        Selection
    };

    /// The one finger that is followed, and the selection.
    struct MapState
    {
        engine::RefPtr<engine::Touch> touch;
        TouchKind touchKind = TouchKind::Empty;
        const GameBuilding* touchedBuilding = nullptr;
        int64_t touchTime = 0;    // milliseconds
        engine::Vec2 touchOffset; // from the finger to the selection's corner
        bool moved = false;       // it has moved the camera
        bool dragging = false;    // it moves the selection

        InteractionMode mode = InteractionMode::None;
        bool placementValid = true;
        std::shared_ptr<GameBuilding> selected; // the copy, the group or the new building
        const GameBuilding* linked = nullptr;   // the map's building that it stands for, or the group
        View selectedView;                      // none for a group
        GameBuildingGroup* group = nullptr;

        void ForgetTouch();
        void Reset();
    };

    ~CustomizableMapLayer() override;

    const MapState& GetMapState() const { return m_mapState; }
    /// Does what a tap on the building does. Null only deselects.
    void ExecuteSelection(const GameBuilding* building);
    /// Selects a building; null deselects. Deselect before you select another one.
    void SelectBuilding(const GameBuilding* building) override;
    /// Selects the line of walls through the selected wall, or the line across the selected one.
    void SelectGroup();
    void RotateGroup();
    /// Ends the selection: what was not put down goes back, a new building goes.
    virtual void CleanTempObjects();
    void SetMoveArrowsVisible(const GameBuilding* building, bool visible) override;

    /// Takes a picture of the whole village, sized in pixels; null on failure. The camera isn't moved back.
    engine::RenderTarget* GetTownTexture(const engine::Size& size);

    // These also move the camera to the castle.
    bool SetUserBackground() override;
    bool SetCrusadeBackground() override;
    const GameObject* GetBuildingObject(int typeId, int level) const override;

    void ObjectAdded(const GameObject& object) override;
    void ObjectMoved(const GameObject& object) override;
    void ObjectRemoving(const GameObject& object) override;
    void BuildingsRemoved() override { CellsChanged(); }
    void UpdateGrid() override { GenerateBounds(); }

    void onTouchesBegan(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onTouchesMoved(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onTouchesEnded(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onTouchesCancelled(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onExit() override;
    void update(float elapsed) override;
    void draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags) override;

protected:
    explicit CustomizableMapLayer(std::shared_ptr<CompositeViewFactory> viewFactory);

    using MapLayerBase::init;
    /// Shows the map, with its grid and bound. False without one.
    bool init(const std::shared_ptr<GameCore::Map>& map);
    /// Adds the arrows and the view of a group, for layers on which the player moves buildings.
    void InitMoveNodes();
    /// Lets the tutorial lock the camera and the arrows from now on.
    void InitTutorialNodes();
    /// Shows the decor of this kind of map that lies wholly in wild regions, in place of the decor before.
    void AddDecorVisuals(const GameCore::Map& map, const std::string& mapType);

    /// None ends the selection.
    void SetMode(InteractionMode mode);
    /// Has the player place a building that is not on the map, beginning where it stands. The finger stays followed.
    void SelectNewBuilding(std::shared_ptr<GameBuilding> building);
    /// Keeps what is selected clear of the screen's edge, where buttons cover it. The camera moves no further than that
    /// takes, so that quick taps on the selection's own buttons don't miss.
    void FollowSelection();
    /// Stops following the finger. What it was dragging goes back, unless that is a new building.
    void CancelTouch();
    /// The cell under a finger.
    engine::Vec2 CellOf(const engine::Touch& touch) const;
    bool IsSwapInProgress() const { return m_swapInProgress; }
    bool AreArrowsAllowed() const;
    bool IsWheelEnabled() const override { return m_mapScrollElement.IsEnabled() && MapLayerBase::IsWheelEnabled(); }

    void AddObjectViewAndOverlay(const GameObject* object) override;
    void RemoveSelector(const GameObject* object) { m_selectors.erase(object); }
    const std::set<int>& GetOccupiedForUnitCells() const override { return m_map->GetOccupiedForUnitsCells(); }

    // What each kind of layer does in its own way

    virtual MapLayerObjectSelector CreateSelector(const GameBuilding& building);
    virtual void ShowPopupMenu(const GameBuilding*) {}
    virtual void HidePopupMenu() {}
    virtual void UnitRemoving(const GameObject&) {}

    /// Called when a finger has come down. True keeps the touch from the buildings.
    virtual bool CheckCustomTouch() { return false; }
    /// The building whose caption the finger is on, else one at the finger's cell or near it.
    virtual const GameBuilding* GetBuildingFromTouch(const engine::Touch* touch) const;
    /// Called when a finger has come down on no building. False: the layer has used the touch.
    virtual bool CheckIsTouchEmpty() { return true; }
    /// Whether the player may drag the building. If not, his finger moves the camera.
    virtual bool CanMoveBuilding(const GameBuilding&) const { return true; }
    /// The finger has dragged the selection to another cell.
    virtual void OnSelectedMoved();
    /// Called when the player has moved a building on the map. After a swap it is the one that he didn't drag.
    virtual void OnBuildingChanged(const GameBuilding*) {}
    /// The player has moved the selected group on the map.
    virtual void OnGroupChanged() {}
    /// Called when a tap has ended. True: the layer has used it, and the selection stays as it is.
    virtual bool CheckCustomTouchEnd() { return false; }
    /// Called for a tap, before the selection changes. Null for a tap on the ground.
    virtual void OnBuildingTouch(const GameBuilding*) {}

    std::shared_ptr<GameCore::Map> m_map;
    MapState m_mapState;
    ConnectionContainer m_connections;

private:
    struct Effects
    {
        std::optional<RangeEffect> range;
        std::optional<RangeHighlightEffect> highlight;
    };

    // The selection
    void RestoreViews();
    void FillGroupView();
    bool IsInSelection(const GameObject& object) const;
    bool IsDisplaced() const;
    void CellsChanged();
    void CheckPlacement();
    void ShowSelection();
    void CommitMove();

    // How it looks (CustomizableMapLayerFeedback.cpp)
    void TintSelection(const engine::Color3B& color);
    void UpdateSelectedColor(float progress);
    void VisualizeEffect();
    void HideEffect();

    // The finger (CustomizableMapLayerTouch.cpp)
    bool IsFollowed(const std::vector<engine::Touch*>& touches) const;
    void ClassifyTouch();
    bool IsTouchInCurrentView() const;
    void Drag();
    void Tap();
    const GameBuilding* GetNextBuilding() const;
    void DoSelectedBuildingClick(const GameBuilding* building);

    // Dropping a building on another of its size
    bool CanSwap() const;
    void TrySwapBuildings();
    void ForceBuildingSwap();
    void CancelBuildingSwap();
    void AnimateSwapMovement(const GameBuilding& building, const engine::Vec2& cell);
    void StopSwapMovement(const GameObject& building);

    std::map<const GameObject*, MapLayerObjectSelector> m_selectors;
    std::map<int, Effects> m_effects; // by building type, made when first shown
    std::optional<RangeEffectVisualizer> m_rangeVisualizer;
    std::optional<HighlightEffectVisualizer> m_highlightVisualizer;
    // Children
    ArrowNode* m_arrowNode = nullptr;
    GameGroupView* m_groupView = nullptr;
    std::vector<engine::Node*> m_decorVisuals;

    SimpleGuiElement m_arrowsElement;
    SimpleGuiElement m_mapScrollElement;
    engine::RefPtr<GuiCustomElementAnchor> m_unselectedAnchor; // clicked by taps that the tutorial didn't ask for

    const GameBuilding* m_swapCandidate = nullptr; // shown at the linked one's place
    bool m_swapInProgress = false;
    bool m_committing = false; // the map's moves are the player's own
};
