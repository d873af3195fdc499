#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"

class GuiOrientationAdapter;

/// Shown while a spell is aimed: the screen's edges darken, and in its lower left corner letting go cancels the spell.
class SpellAimGui final : public CCBNode
{
public:
    /// Null when there is no model for it.
    static SpellAimGui* CreateFromRSA();

    void ShowSpellDropZone();
    void HideSpellDropZone();
    bool IsShown() const { return m_nodeSpellDrop->isVisible(); }
    /// Whether letting go at this point of the screen, above this cell, casts the spell. If not, the zone that cancels
    /// lights up.
    bool CanCast(const engine::Vec2& point, const engine::Vec2& cell);
    /// Sets how far the zone moves in each orientation, and moves it by `offset` for good. In points.
    void PrepareOrientationAdapter(GuiOrientationAdapter* adapter, const engine::Vec2& shiftLeft,
                                   const engine::Vec2& shiftRight, const engine::Vec2& offset);

protected:
    void OnStarted() override;

private:
    bool IsClearOfZone(const engine::Vec2& point) const;
    void Highlight(bool on);
    void FadeShade(uint8_t opacity);

    CCB_MEMBER(engine::Node, m_nodeSpellDrop);
    CCB_MEMBER(RSX::StateNode, m_stateNodeCancel);
    CCB_MEMBER(engine::NineSlice, m_spriteAimShade);

    engine::Vec2 m_castLimit; // nothing is cast to the right of it, or above
};
