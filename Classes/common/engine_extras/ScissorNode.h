#pragma once

#include "engine/render/ClippingRectNode.h"

/// Shows its children only within its own content size, and within what clips around it.
class ScissorNode : public engine::ClippingRectNode
{
public:
    static ScissorNode* create() { return engine::make<ScissorNode>(); }

    void setContentSize(const engine::Size& size) override
    {
        ClippingRectNode::setContentSize(size);
        setClippingRegion({{}, size});
    }

    /// On the screen; for a turned node the box around it.
    engine::Rect GetViewRect() const { return nodeToWorld().apply(clippingRegion()); }
};
