#pragma once

#include "map_layers/editable/CustomizableMapLayer.h"
#include "map_layers/editable/WallLine.h"
#include "map_layers/home/HomeMapLayerListener.h"

class CCBLayer;

/// The player's own village: what he does with its buildings goes to the server. The game controller knows the one that
/// was made last.
class HomeMapLayer final : public CustomizableMapLayer, public HomeMapLayerListener
{
public:
    /// Null without a map.
    static HomeMapLayer* createWithMap(const std::shared_ptr<GameCore::Map>& map);
    HomeMapLayer();
    ~HomeMapLayer() override;
    using CustomizableMapLayer::init;
    bool init(const std::shared_ptr<GameCore::Map>& map);

    GameBuilding* AddBuildingGizmo(int typeId) override;
    GameBuilding* AddBuildingGizmo(int typeId, const std::vector<engine::Vec2>& candidates) override;
    void CleanTempObject() override { CleanTempObjects(); }
    bool IsInNewBuildingMode() const override { return m_mapState.mode == InteractionMode::NewBuilding; }
    /// The new building that the player is placing, or null.
    const GameBuilding* GetNewBuilding() const { return IsInNewBuildingMode() ? m_mapState.selected.get() : nullptr; }
    void RunNewbieCloverAnimation() override;
    void RunEventCloverAnimation(std::function<void()> onTap, const std::string& cloverName) override;

    /// Opens the gate through which new units come. They may step out after GetPortalOpeningTime, in seconds.
    void OpenPortal(const engine::Vec2& cell);
    static constexpr float GetPortalOpeningTime() { return 0.5f; }

    void ObjectStateChanged(const GameObject& object) override;
    void ObjectRemoving(const GameObject& object) override;
    void update(float elapsed) override;

private:
    using Remains = GameCore::Map::Remains;

    void ListenToGame();
    void LookAtPortal();
    void ShowDecor(const GameCore::Map& map);
    void OnDialogPushed(const CCBLayer* dialog);
    void BuildTempObject(bool instant);
    void ProposeNextWall(const engine::Vec2& cell);

    bool isKineticScrollEnabled() override { return m_mapState.moved; }
    MapLayerObjectSelector CreateSelector(const GameBuilding& building) override;
    void ShowPopupMenu(const GameBuilding* building) override;
    void HidePopupMenu() override;
    void UnitRemoving(const GameObject& unit) override;
    bool CanMoveBuilding(const GameBuilding& building) const override;
    void OnBuildingChanged(const GameBuilding* building) override;
    void OnGroupChanged() override;
    void OnBuildingTouch(const GameBuilding* building) override;

    // What lies on the ground (HomeMapLayerRewards.cpp)
    bool CheckCustomTouch() override { return GetRemainsFromTouch() != nullptr; }
    bool CheckCustomTouchEnd() override;
    const Remains* GetRemainsFromTouch() const;
    void FarmRemains();
    void FarmTopEventDailyGifts();
    void TakeRemains(Remains::Type type, int resourceId);
    void SpawnFarmedResource(int resourceId, int amount, const engine::Vec2& position);
    const GameBuilding* GetLastFarmedBuilding() const;

    WallLine m_wallLine;
    bool m_isMenuOfSite = false; // made while its building was worked on
};
