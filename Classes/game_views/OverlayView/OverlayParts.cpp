#include "game_views/OverlayView/OverlayParts.h"

#include "common/engine_extras/TouchableSprite/TouchHandler.h"
#include "common/utils/ImageUtils.h"
#include "common/utils/LabelUtils.h"
#include "common/utils/TextStyle.h"
#include "engine/render/Sprite.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"

using namespace engine;

namespace OverlayParts
{
Label* AddLabel(Node& parent, const std::string& text, int fontSize, const Color4B& color)
{
    Label* label = Label::createWithTTF(text, c_labelFont, fontSize);
    UpdateLabel(label, text);
    label->setTextColor(color);
    label->setAnchor({0.5f, 0});
    parent.addChild(label);
    return label;
}

Node* AddButton(Node& parent, const std::string& picture, const Vec2& anchor, const std::function<void()>& onTap)
{
    auto* button = TouchHandler<Node>::Create();
    if (Sprite* sprite = utils::image::CreateSpriteWithId(picture))
    {
        button->setContentSize(sprite->contentSize());
        sprite->setAnchor(Vec2::Zero);
        button->addChild(sprite);
    }
    button->setAnchor(anchor);
    button->GetClickedSignal().Connect(onTap);
    parent.addChild(button, 0, picture);
    return button;
}

Node* AddTutorAnchor(Node& parent, const std::string& element)
{
    GuiCustomElementAnchor* anchor = GuiCustomElementAnchor::create("HomeMap", element);
    anchor->SetRef(&parent);
    parent.addChild(anchor);
    return anchor;
}
} // namespace OverlayParts
