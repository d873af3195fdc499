#pragma once

#include "game_views/ObjectView/RSXViewBase.h"
#include "game_views/ViewNode.h"

/// What lies on the ground under an object: a plate, a shadow, a ring.
class RSXUnderlayView : public ViewNode, public RSXViewBase
{
public:
    // Null when the design data has no underlay for it. A hero always gets his rune.
    static RSXUnderlayView* Create(const GameObject& object);
    // Underlays for windows, which play their default animation at once. Null when the design data has none.
    static RSXUnderlayView* CreateBuildingUnderlayForGui(int typeId, int level);
    static RSXUnderlayView* CreateUnitUnderlayForGui(int typeId);

    RSXUnderlayView() : ViewNode(MapLayerOrder::Underlay), RSXViewBase(static_cast<Node&>(*this)) {}

    virtual void UpdateState(const GameObject& object);
    /// The battle tells how far a hero's skill is: in percent, or with a negative value by the seconds it takes.
    virtual void SkillCounter(float /*seconds*/, int /*value*/, bool /*flash*/) {}

    engine::Rect GetArea() const;
    void SetTransparent(bool transparent);
    void PauseAnim();
    void ResumeAnim();
    void SetPlaybackSpeed(float speed);

    void setColor(const engine::Color3B& color) override;
    void setColors(uint8_t opacity, const engine::Color3B& color, const engine::Color4B& added) override;

private:
    static RSXUnderlayView* CreateForGui(GameObject::Type type, int typeId, int level);
};
