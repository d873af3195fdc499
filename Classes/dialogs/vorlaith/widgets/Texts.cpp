#include "dialogs/vorlaith/widgets/Texts.h"

#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/label/BLLabel.h"

namespace
{
/// The width of what is seen: a label's box may be wider than its text.
float WidthOf(const engine::Node& node)
{
    const auto* label = dynamic_cast<const engine::Label*>(&node);
    return (label ? label->textSize().width : node.contentSize().width) * node.scaleX();
}
} // namespace

label::BLLabel* ReplaceWithRichText(engine::Label* label)
{
    LabelConfig config(label->outline() ? label->outline()->color : engine::Color4B{});
    config.outline = label->outline().has_value();
    auto* rich = label::BLLabel::createWithReplace(label, &config);
    const engine::Color3B& tint = label->color();
    if (tint != engine::Color3B::White) // it would dye the spans and pictures too
        rich->SetTextColor({tint.r, tint.g, tint.b, 255});
    rich->setColor(engine::Color3B::White);

    const engine::Size& room = label->fitSize();
    if (room.width > 0)
        rich->SetDimensions({room.width, 0}, label::ResizeMode::FixedWidth);
    if (room.height > 0 && label->lineHeight() > 0)
        rich->SetMaxLines(std::max(1, int(room.height / label->lineHeight())));
    return rich;
}

void CentreRow(engine::Node* left, engine::Node* right, float gap)
{
    if (!left || !right || !left->parent())
        return;
    float x = (left->parent()->contentSize().width - WidthOf(*left) - gap - WidthOf(*right)) / 2;
    for (engine::Node* node : {left, right})
    {
        if (auto* label = dynamic_cast<engine::Label*>(node))
            LinearLayoutNode::RepositionLabel(label, x);
        else
            LinearLayoutNode::RepositionNode(node, x);
        x += WidthOf(*node) + gap;
    }
}
