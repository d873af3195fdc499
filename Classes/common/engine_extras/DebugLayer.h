#pragma once

#include "engine/render/DrawNode.h"
#include "engine/scene/Layer.h"

/// Something to draw shapes on, for debugging.
class DebugLayer : public engine::Layer
{
public:
    static DebugLayer* create() { return engine::make<DebugLayer>(); }
    DebugLayer() : m_canvas(engine::DrawNode::create()) { addChild(m_canvas); }

private:
    engine::DrawNode* m_canvas;
};
