#include "game_views/OverlayView/OverlayParts.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/engine_extras/TouchableSprite/TouchHandler.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"

#include <algorithm>

using namespace engine;

namespace
{
/// What the GUIs of the village and of its editor both leave free, in layout units from the edges of the screen.
constexpr struct
{
    float left, right, bottom, top;
} c_openAreas[] = {
    {250, 250, 240, 96},  // below the top bar
    {250, 100, 240, 135}, // beside the right column
    {10, 100, 240, 340},  // below the left one
};

constexpr float c_foot = 170; // of the screen, where the editor's strip and the large buttons cover the ground

/// What every building fills below its bubble.
constexpr Rect c_building{-60, -90, 120, 60};

/// The way on the screen to the nearest open place.
Vec2 WayIntoTheOpen(const Rect& box, const Size& screen)
{
    const float unit = utils::GetResolutionScale();
    const auto within = [unit](float value, float room, float before, float after) {
        return std::clamp(value, before * unit, std::max(before * unit, room - after * unit));
    };
    std::vector<Vec2> ways;
    for (const auto& [left, right, bottom, top] : c_openAreas)
        ways.push_back(Vec2(within(box.x, screen.width - box.width, left, right),
                            within(box.y, screen.height - box.height, bottom, top)) -
                       box.origin());
    return *std::ranges::min_element(ways, {}, &Vec2::length);
}

/// Out of sight it goes with its building, or it would seem to belong to another one.
void KeepInReach(Node& bubble)
{
    const Node& place = *bubble.parent();
    const Size screen = Director::instance().winSize();
    const AffineTransform toWorld = place.nodeToWorld();
    const float foot = c_foot * utils::GetResolutionScale();
    Vec2 way;
    if (toWorld.apply(c_building).intersects({0, foot, screen.width, screen.height - foot}))
    {
        const Rect box = GetBoundsByChildren(&bubble);
        way = WayIntoTheOpen(toWorld.apply(Rect(box.origin() - bubble.position(), box.size())), screen);
    }
    bubble.setPosition(place.toNode(way) - place.toNode({}));
}
} // namespace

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

Node* AddBubble(Node& parent)
{
    Node* bubble = Node::create();
    parent.addChild(bubble);
    bubble->schedule([bubble](float) { KeepInReach(*bubble); }, "KeepInReach");
    return bubble;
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
