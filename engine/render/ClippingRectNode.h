#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine
{

/// Narrows the view's scissor around what is queued between `begin` and `end`; all clipping nodes use it.
class ScissorScope
{
public:
    ScissorScope();
    ScissorScope(const ScissorScope&) = delete;
    ScissorScope& operator=(const ScissorScope&) = delete;

    /// `region` in the space that `transform` maps to the world. A turned one clips to the box around it.
    void begin(Renderer& renderer, float globalZ, const Rect& region, const Mat4& transform);
    void end(Renderer& renderer, float globalZ);

private:
    void narrow();
    void restore();

    CustomCommand m_begin;
    CustomCommand m_end;
    Rect m_region; // in the world
    Rect m_outerVisible;
    Rect m_outer;
    bool m_outerEnabled = false;
};

/// Clips its children to a rectangle of its own space. Nested regions intersect; width 0 shows nothing.
class ClippingRectNode : public Node
{
public:
    static ClippingRectNode* create(const Rect& region = {});

    const Rect& clippingRegion() const { return m_region; }
    virtual void setClippingRegion(const Rect& region) { m_region = region; }
    bool isClippingEnabled() const { return m_enabled; }
    virtual void setClippingEnabled(bool enabled) { m_enabled = enabled; }

    void visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags) override;

private:
    ScissorScope m_scissor;
    Rect m_region;
    bool m_enabled = true;
};

} // namespace engine
