#pragma once

#include "engine/scene/Layer.h"

#include <cstdint>
#include <vector>

/// The layer under every map: one finger drags it, two or the mouse's wheel zoom it, a swipe sets it gliding. It stays
/// where its bounds cover the window, which every change of position sees to.
class CCLayerPanZoom : public engine::Layer
{
public:
    static CCLayerPanZoom* layer();
    CCLayerPanZoom();

    /// What must cover the window, usually the map's background, in the layer's own space. Set it before a position.
    void setBoundsRect(const engine::Rect& bounds) { m_bounds = bounds; }
    const engine::Rect& boundsRect() const { return m_bounds; }

    // The scale is kept between the limits; when they cross, the upper one holds.
    void setMinScale(float scale);
    void setMaxScale(float scale);
    float minScale() const { return m_minScale; }
    float maxScale() const { return m_maxScale; }
    virtual float minPossibleScale() const { return m_minScale; }

    using Layer::setPosition;
    void setPosition(float x, float y) override;
    using Layer::setScale;
    void setScale(float x, float y) override;

    /// The fingers on the layer, in the order in which they came.
    const std::vector<engine::RefPtr<engine::Touch>>& gettouches() const { return m_touches; }
    /// How far a single finger has moved since the first one came down; infinite once two have moved.
    float gettouchDistance() const { return m_touchDistance; }

    // Subclasses call these from their own handlers.
    void onTouchesBegan(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onTouchesMoved(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onTouchesEnded(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onTouchesCancelled(const std::vector<engine::Touch*>& touches, engine::Event* event) override;

    void onEnter() override;
    void onExit() override;
    void update(float elapsed) override;

protected:
    /// Where the dragging finger was, noted each time it got some way further.
    struct TouchSample
    {
        engine::Vec2 location;
        int64_t time;   // microseconds
        float distance; // from the sample before
        float duration; // seconds since then
    };

    /// Whether the mouse's wheel may zoom the map. Asked at each turn, as windows don't swallow it like touches.
    virtual bool IsWheelEnabled() const { return true; }
    /// Asked when a swipe ends.
    virtual bool isKineticScrollEnabled() { return true; }
    /// Starts a glide as fast as the finger was.
    virtual void RunKineticScroll();
    /// One frame of the glide.
    virtual void UpdateKineticScroll(float elapsed);
    /// Ends the glide when a finger, the wheel or another movement takes over.
    virtual void StopKineticScroll();
    void UpdateWheelZoom(float elapsed);

    std::vector<TouchSample> m_samples; // the last ones, newest at the end
    engine::Vec2 m_kineticVelocity;     // points per second
    float m_kineticTime = 0;            // seconds left

private:
    void Pan(const engine::Touch& touch);
    void Pinch(const engine::Touch& first, const engine::Touch& second);
    void ZoomAt(const engine::Vec2& point, float factor);
    void OnWheel(const engine::Vec2& location, float notches);
    void AddSample(const engine::Vec2& location);
    void Forget(const std::vector<engine::Touch*>& touches);

    std::vector<engine::RefPtr<engine::Touch>> m_touches;
    engine::Rect m_bounds;
    float m_touchDistance = 0;
    engine::Vec2 m_wheelPoint;
    float m_wheelNotches = 0; // still to be zoomed by
    float m_minScale = 0.5f;
    float m_maxScale = 1.5f;
};
