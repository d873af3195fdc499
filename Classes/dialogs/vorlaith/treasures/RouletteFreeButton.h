#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/engine_extras/TouchableSprite/TouchHandler.h"

/// A button that starts a spin. While one runs it is pressed: it takes no touches, and shows how far the wheel is.
class RouletteFreeButton final : public TouchHandler<RSX::StateNode>
{
public:
    void SetPressed(bool pressed);
    bool IsPressed() const { return m_pressed; }
    /// From 0 to 1.
    void SetPressedProgress(float progress);

private:
    bool OnHandleTouchBegan(const engine::Vec2& point) override;
    void OnHandleTouchMoved(bool inside, const engine::Vec2& point) override;
    void OnHandleTouchEnded(const engine::Vec2& point) override;
    void ShowTouch(bool touched);

    bool m_pressed = false;
};
