/*
 * Measures a row of children once and then sets it up again with their current widths.
 * `SetLabelLayout` notes the designed text widths, `Initialize` turns positions into gaps and a
 * middle, and `UpdateLayout` places the visible nodes by these. The row holds plain pointers, so
 * its children must stay alive as long as it is used.
 */
#include "common/engine_extras/LinearLayoutNode.h"

#include "common/utils/scene/NodeUtils.h"
#include "engine/render/DrawNode.h"

#include <algorithm>

using engine::HAlign;

namespace
{
/// The part of the room that lies left of something aligned in it.
float LeftPart(HAlign alignment)
{
    return alignment == HAlign::Right ? 1.0f : alignment == HAlign::Center ? 0.5f : 0.0f;
}
} // namespace

LinearLayoutNode* LinearLayoutNode::create()
{
    return engine::make<LinearLayoutNode>();
}

void LinearLayoutNode::SetLabelLayout(engine::Label* label, float width)
{
    // A centred text of 120 in a box of 200 leaves 80, so it starts 40 from the box's left edge.
    const float room = label->dimensions().width * label->scaleX() - width;
    m_texts[label] = {room * LeftPart(label->horizontalAlignment()), width};
}

void LinearLayoutNode::Initialize()
{
    std::vector<engine::RefPtr<Node>> sorted = children();
    if (sorted.empty())
        return;
    std::stable_sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) {
        return a->positionX() != b->positionX() ? a->positionX() < b->positionX() : a->z() < b->z();
    });

    for (const auto& node : sorted)
    {
        const auto text = m_texts.find(node.get());
        const float offset = text != m_texts.end() ? text->second.offset : 0;
        const float width = text != m_texts.end() ? text->second.width : node->contentSize().width * node->scaleX();
        const float left = node->positionX() - node->anchorInPoints().x * node->scaleX() + offset;
        // A gap is known only once the next node has been measured, so the last entry keeps 0.
        // Nodes that overlap get a negative gap.
        if (!m_row.empty())
            m_row.back().gap = left - m_row.back().left - m_row.back().width;
        m_row.push_back({node.get(), dynamic_cast<engine::Label*>(node.get()), left, width, 0});
    }
    const Entry& last = m_row.back();
    m_centreOffset = (m_row.front().left + last.left + last.width) / 2 - anchorInPoints().x;
}

void LinearLayoutNode::UpdateLayout(HAlign alignment)
{
    float total = 0;
    for (Entry& entry : m_row)
    {
        // Measured anew on each call, since texts may have changed. A hidden node drops out
        // together with the gap after it, and those behind it move up.
        const float width = entry.label ? entry.label->textSize().width : entry.node->contentSize().width;
        entry.width = width * entry.node->scaleX();
        if (entry.node->isVisible())
            total += entry.width + entry.gap;
    }

    float x = 0;
    // With the anchor at 100, no offset and a total of 90, the row starts at 55.
    if (alignment == HAlign::Center)
        x = anchorInPoints().x - total / 2 + m_centreOffset;
    else if (alignment == HAlign::Right)
        x = contentSize().width - total;

    for (Entry& entry : m_row)
    {
        if (!entry.node->isVisible())
            continue;
        if (entry.label)
            RepositionLabel(entry.label, x);
        else
            RepositionNode(entry.node, x);
        entry.left = x;
        x += entry.width + entry.gap;
    }
}

void LinearLayoutNode::RepositionLabel(engine::Label* label, float x)
{
    // The box is often wider than its text. It is moved left by the empty part before the text, so
    // that the text itself begins at x.
    const float emptyPart = label->contentSize().width - label->textSize().width;
    RepositionNode(label, x - emptyPart * LeftPart(label->horizontalAlignment()) * label->scaleX());
}

void LinearLayoutNode::RepositionNode(engine::Node* node, float x)
{
    node->setPositionX(x + node->anchorInPoints().x * node->scaleX());
}

void LinearLayoutNode::DrawRects()
{
    // The canvases become children but not members of the row, so later layouts leave them where
    // they are. Each call adds new ones.
    for (const Entry& entry : m_row)
    {
        const float bottom = entry.node->positionY() - entry.node->anchorInPoints().y;
        auto* canvas = engine::DrawNode::create();
        DrawRect(canvas, {entry.left, bottom, entry.width, entry.node->contentSize().height}, {1, 0, 0, 1});
        addChild(canvas);
    }
}
