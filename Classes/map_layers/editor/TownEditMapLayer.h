#pragma once

#include "game_views/OverlayView/SceneOverlays.h"
#include "map_layers/editable/CustomizableMapLayer.h"
#include "map_layers/editable/WallLine.h"

/// The layout in the editor. What the player does here goes to the TownEditManager, not to the server.
class TownEditMapLayer final : public CustomizableMapLayer, public IEditOverlayListener
{
public:
    /// Null while no layout is being edited.
    static TownEditMapLayer* create();
    TownEditMapLayer();
    using CustomizableMapLayer::init;
    bool init() override;

    void SelectBuilding(const GameBuilding* building) override;
    void CleanTempObjects() override;

    // The bubble's buttons: yes and no for a building from the stash, and into the stash.
    void BuildTempBuilding() override;
    void RemoveTempBuilding() override { CleanTempObjects(); }
    void RemoveBuilding() override;

private:
    void AddBuildingGizmo(engine::Vec2 cell);
    void ShowOverlay(bool isNew);
    void PlaceOverlay();
    void OnStashAll();

    void ShowPopupMenu(const GameBuilding* building) override;
    void HidePopupMenu() override;
    const GameBuilding* GetBuildingFromTouch(const engine::Touch* touch) const override;
    const GameBuilding* GetBuildingBySprite(const engine::Touch* touch) const override;
    bool CheckIsTouchEmpty() override;
    void OnSelectedMoved() override;
    void OnBuildingChanged(const GameBuilding* building) override;
    void OnGroupChanged() override;

    WallLine m_wallLine;
    EditOverlayGameObjectView* m_editOverlay = nullptr; // the bubble, a child; may be missing
};
