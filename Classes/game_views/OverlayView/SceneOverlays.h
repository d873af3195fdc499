#pragma once

#include "common/utils/Signals.h"
#include "game_views/ViewNode.h"

class GameObject;
class GameObjectHealthProgress;
class GameObjectView;
class PerksInfo;

namespace engine
{
class Label;
}

// What floats over objects in battles, in the editor and on visits.

/// The health bar of a unit or building, from its first wound until its end.
class BattleOverlayGameObjectView final : public ViewNode
{
public:
    /// Null for scenery and regions.
    static BattleOverlayGameObjectView* create(const GameObject& object);
    explicit BattleOverlayGameObjectView(const GameObject& object);

    /// What the caller shows over a building that is being looted; null for amounts below 1.
    static engine::Node* CollectReward(int resourceId, int amount);

    void update(float) override;

private:
    const GameObject& m_object;
    GameObjectHealthProgress* m_healthBar;
};

/// Hears what the player answers to the editor's bubble.
class IEditOverlayListener
{
public:
    virtual void BuildTempBuilding() = 0;
    virtual void RemoveTempBuilding() = 0;
    virtual void RemoveBuilding() = 0;

protected:
    ~IEditOverlayListener() = default;
};

/// The editor's one bubble; the layer places it over its selection.
class EditOverlayGameObjectView final : public ViewNode
{
public:
    /// Hidden at first; null without a listener.
    static EditOverlayGameObjectView* create(IEditOverlayListener* listener);
    explicit EditOverlayGameObjectView(IEditOverlayListener& listener);

    /// Shows yes and no for a building that comes from the stash, else the button that puts it there.
    void Select(bool fromStash);
    void Hide();

private:
    engine::Node* m_bubble;
    engine::Node* m_stash;
    engine::Node* m_confirm;
    engine::Label* m_caption;
};

/// How many perks the visited player has, over the building that keeps them. A tap asks for the comparison.
class VisitOverlayGameObjectView final : public engine::Node
{
public:
    static constexpr int c_perksBuildingType = 155;

    /// Null for a unit. Empty for buildings other than the one that keeps the perks.
    static VisitOverlayGameObjectView* create(const GameObject& object, const GameObjectView& mainView);

    void UpdatePerkInfo(const std::shared_ptr<PerksInfo>& perks);

private:
    void AddMarker(float y);

    engine::Label* m_perkLabel = nullptr;
    ScopedConnection m_perksConnection;
};
