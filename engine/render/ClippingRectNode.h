#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine
{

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
    Rect m_region;
    bool m_enabled = true;
};

/// Narrows the view's scissor around what is queued between `begin` and `end`; used by all clipping nodes.
class ScissorScope
{
public:
    /// `region` in the space that `transform` maps to the world.
    void begin(Renderer& renderer, float globalZ, const Rect& region, const Mat4& transform);
    void end(Renderer& renderer, float globalZ);

private:
    CustomCommand m_begin;
    CustomCommand m_end;
    Rect m_outer;
    bool m_outerEnabled = false;
};

} // namespace engine
