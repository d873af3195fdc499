/*
 * Draws a spin button as one row of states, running from idle and touched through the progress of
 * the spin to the release, with m_pressed keeping touches from changing the picture during a spin.
 */
#include "dialogs/vorlaith/treasures/RouletteFreeButton.h"

#include <algorithm>

namespace
{
enum Look
{
    Idle = 0,
    Touched = 1,
    SpinBegins = 3,
    SpinEnds = 97 // the release follows
};
} // namespace

void RouletteFreeButton::SetPressed(bool pressed)
{
    m_pressed = pressed;
    if (pressed)
        SetState(SpinBegins);
    else
        Play(SpinEnds, c_lastState, false, 30);
}

void RouletteFreeButton::SetPressedProgress(float progress)
{
    // Progress 0.5 gives 3 + 47 = state 50; the clamp keeps any other value within 3 to 97, short
    // of the release.
    SetState(SpinBegins + int(std::clamp(progress, 0.0f, 1.0f) * float(SpinEnds - SpinBegins)));
}

bool RouletteFreeButton::OnHandleTouchBegan(const engine::Vec2&)
{
    ShowTouch(true);
    return !m_pressed;
}

void RouletteFreeButton::OnHandleTouchMoved(bool inside, const engine::Vec2&)
{
    ShowTouch(inside);
}

void RouletteFreeButton::OnHandleTouchEnded(const engine::Vec2&)
{
    ShowTouch(false);
}

void RouletteFreeButton::ShowTouch(bool touched)
{
    if (!m_pressed)
        SetState(touched ? Touched : Idle);
}
