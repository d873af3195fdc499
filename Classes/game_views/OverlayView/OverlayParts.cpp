#include "game_views/OverlayView/OverlayParts.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/engine_extras/TouchableSprite/TouchHandler.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/render/Sprite.h"
#include "flat/RSXFlatPlayer.h"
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

Node* CreateButton(const std::string& picture, const std::function<void()>& onTap)
{
    auto* button = TouchHandler<Node>::Create();
    if (Sprite* sprite = utils::image::CreateSpriteWithId(picture))
    {
        button->setContentSize(sprite->contentSize());
        sprite->setAnchor(Vec2::Zero);
        button->addChild(sprite);
    }
    button->setName(picture);
    button->setAnchor({0.5f, 0});
    button->GetClickedSignal().Connect(onTap);
    return button;
}

Node* AddButton(Node& parent, const std::string& picture, const Vec2& anchor, const std::function<void()>& onTap)
{
    Node* button = CreateButton(picture, onTap);
    button->setAnchor(anchor);
    parent.addChild(button);
    return button;
}

Node* AddPicture(Node& parent, const std::string& picture, const Vec2& position)
{
    Sprite* sprite = utils::image::CreateSpriteWithId(picture);
    if (!sprite)
        return nullptr;
    sprite->setPosition(position);
    parent.addChild(sprite, 0, picture);
    return sprite;
}

void AddRipples(Node& parent, const Vec2& position)
{
    SFLI::FrameLoader::Instance().LoadFile("Tutorial_pkm.sfli");
    auto* ripples = RSX::FlatPlayer::Create("rsx/anims/tutor_bubble_animation.rsaf", "Anim2");
    if (!ripples)
        return;
    ripples->PlayCurrentAnimation(RSX::Player::Looped, 0);
    ripples->setPosition(position);
    parent.addChild(ripples, -1);
}

Node* AddTutorAnchor(Node& parent, const std::string& element)
{
    GuiCustomElementAnchor* anchor = GuiCustomElementAnchor::create("HomeMap", element);
    anchor->SetRef(&parent);
    parent.addChild(anchor);
    return anchor;
}
} // namespace OverlayParts
