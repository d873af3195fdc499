#pragma once

#include "game_views/ViewNode.h"

class GameBuilding;
class GameObject;
class GameObjectProgress;

namespace engine
{
class Label;
}

/// What floats over a building at home: its name and level while it is selected, yes and no while it is being placed.
class HomeOverlayGameObjectView final : public ViewNode
{
public:
    /// Empty for a unit.
    HomeOverlayGameObjectView(const GameObject& object, bool selected);

    void SetSelected(bool selected);
    void update(float) override;

private:
    void AddInfoBubble();
    void AddConfirmBubble();
    void ShowLevel();

    const GameObject& m_object;
    engine::Node* m_info = nullptr;
    engine::Node* m_confirm = nullptr; // only for a building that isn't built
    engine::Label* m_nameLabel = nullptr;
    engine::Label* m_levelLabel = nullptr;
    int m_shownLevel = -1;
};

/// A timer bar over a region, for as long as it is being cleared.
class HomeRegionOverlay final : public ViewNode
{
public:
    explicit HomeRegionOverlay(const GameBuilding& region);

    void update(float) override;

private:
    const GameBuilding& m_region;
    GameObjectProgress* m_progress = nullptr;
};
