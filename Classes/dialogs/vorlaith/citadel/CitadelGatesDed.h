#pragma once

#include "common/ccb/CCBElement.h"

class CitadelSparkles;

/// The picture of the citadel, which is alive: its face and three souls glow, its hands move, and its gate breathes.
/// The base of the windows that show it.
class CitadelGatesDed : public CCBLayer
{
public:
    ~CitadelGatesDed() override;

protected:
    CitadelGatesDed();

    /// Puts the hands at rest and stops the breath. The glow stays.
    void ResetDed();
    /// Moves the hands and starts the breath, for ever.
    void AnimateHands();
    void AnimateSparkles();
    void InfiniteAnimate();

    CCB_MEMBER(engine::Node, m_nodeDed);

private:
    CCB_MEMBER(engine::Sprite, m_spriteDedHandRight);
    CCB_MEMBER(engine::Sprite, m_spriteDedHandLeft);
    CCB_MEMBER(engine::Sprite, m_spriteDedFace);
    CCB_MEMBER(engine::Sprite, m_spriteDedSphere1);
    CCB_MEMBER(engine::Sprite, m_spriteDedSphere2);
    CCB_MEMBER(engine::Sprite, m_spriteDedSphere3);

    engine::RefPtr<CitadelSparkles> m_sparkles; // once it was at rest
};

/// Shown in place of the citadel's window between two events.
class CitadelGatesClosed final : public CitadelGatesDed
{
protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;

private:
    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelText);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::ColorLayer, m_layerBg);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::Node, m_nodeButton);
    CCB_MEMBER(engine::ControlButton, m_btnButton);
};
