#include "dialogs/vorlaith/widgets/Texts.h"

#include "common/utils/label/BLLabel.h"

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
    float x = (left->parent()->contentSize().width - left->boundingBox().width - gap - right->boundingBox().width) / 2;
    for (engine::Node* node : {left, right})
    {
        const engine::Rect box = node->boundingBox();
        node->setPositionX(node->positionX() + x - box.x);
        x += box.width + gap;
    }
}
