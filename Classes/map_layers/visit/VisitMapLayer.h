#pragma once

#include "map_layers/editable/CustomizableMapLayer.h"

struct UserInfo;

/// Another player's village. The visitor selects buildings, and moves none.
class VisitMapLayer final : public CustomizableMapLayer
{
public:
    /// Null without a map. `crusade` asks for the decor of the crusade's islands.
    static VisitMapLayer* createWithMap(const std::shared_ptr<GameCore::Map>& map, const UserInfo& user, bool crusade);
    explicit VisitMapLayer(const UserInfo& user);

private:
    /// Adds the perks' marker over the building that keeps the host's perks, if he has one.
    void AddPerksMarker(const GameCore::Map& map);

    bool CanMoveBuilding(const GameBuilding&) const override { return false; }
    void ShowPopupMenu(const GameBuilding* building) override;
    void HidePopupMenu() override { ShowPopupMenu(nullptr); }
};
