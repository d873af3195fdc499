/*
 * Clips in two phases. While nodes are visited, `begin` and `end` shrink and restore the
 * renderer's visible rectangle and queue a command before and after the children. When the
 * renderer runs those commands, `narrow` and `restore` change the view's scissor, so each phase
 * saves an outer value of its own. The commands are members that capture `this`, so the scope must
 * stay alive until they have run.
 */
#include "engine/render/ClippingRectNode.h"

#include "engine/scene/Director.h"

namespace engine
{

ScissorScope::ScissorScope()
{
    m_begin.function = [this] { narrow(); };
    m_end.function = [this] { restore(); };
    m_begin.changesState = m_end.changesState = false;
}

void ScissorScope::begin(Renderer& renderer, float globalZ, const Rect& region, const Mat4& transform)
{
    m_region = transform.toAffine().apply(region);
    m_begin.init(globalZ);
    renderer.add(&m_begin);

    // What is clipped away needn't be queued at all.
    m_outerVisible = renderer.visibleRect();
    renderer.setVisibleRect(m_outerVisible.intersection(m_region));
}

void ScissorScope::end(Renderer& renderer, float globalZ)
{
    renderer.setVisibleRect(m_outerVisible);
    m_end.init(globalZ);
    renderer.add(&m_end);
}

void ScissorScope::narrow()
{
    View& view = Director::instance().view();
    m_outerEnabled = view.isScissorEnabled();
    m_outer = view.scissorRect();
    // Cutting the region down to the outer scissor makes nested scopes intersect: 0 to 100 inside
    // 50 to 200 leaves 50 to 100.
    const Rect region = m_outerEnabled ? m_region.intersection(m_outer) : m_region;
    const bool isEmpty = region.width <= 0 || region.height <= 0;
    view.setScissorEnabled(true);
    view.setScissorRect(isEmpty ? Rect() : region);
}

void ScissorScope::restore()
{
    View& view = Director::instance().view();
    view.setScissorRect(m_outer);
    view.setScissorEnabled(m_outerEnabled);
}

ClippingRectNode* ClippingRectNode::create(const Rect& region)
{
    auto* node = make<ClippingRectNode>();
    if (node)
        node->m_region = region;
    return node;
}

void ClippingRectNode::visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags)
{
    if (!m_enabled || !isVisible())
    {
        Node::visit(renderer, parentTransform, parentFlags);
        return;
    }
    const uint32_t flags = updateTransform(parentTransform, parentFlags);
    m_scissor.begin(renderer, globalZ(), m_region, modelView());
    visitChildren(renderer, flags);
    m_scissor.end(renderer, globalZ());
}

} // namespace engine
