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
using OverlayParts::GuiEdges;

/// What every building fills below its bubble.
constexpr Rect c_building{-60, -90, 120, 60};

/// The way out of a corner that the GUI covers, from so far inside it. The shorter way leads out; where both are alike
/// they mix, or the bubble would leap.
Vec2 WayAround(float aside, float upright)
{
    aside = std::max(aside, 0.0f);
    upright = std::max(upright, 0.0f);
    return {std::clamp(2 * upright - aside, 0.0f, aside), std::clamp(2 * aside - upright, 0.0f, upright)};
}

/// The way on the screen from under the GUI. Between the lower corners there is none to go: a bubble stands above its
/// building.
Vec2 WayIntoTheOpen(const Rect& box, const Size& screen, const GuiEdges& gui)
{
    const float unit = utils::GetResolutionScale();
    const float right = screen.width - box.width;
    const float top = screen.height - box.height;
    Vec2 place(std::max(std::min(box.x, right - gui.right * unit), 0.0f), box.y);

    Vec2 way = WayAround(gui.leftColumn.width * unit - place.x, place.y - top + gui.leftColumn.height * unit);
    place += Vec2(way.x, -way.y);
    way = WayAround(gui.lowerLeft.width * unit - place.x, gui.lowerLeft.height * unit - place.y);
    place += way;
    way = WayAround(place.x - right + gui.lowerRight.width * unit, gui.lowerRight.height * unit - place.y);
    place += Vec2(-way.x, way.y);
    place.y = std::min(place.y, top - gui.top * unit);
    return place - box.origin();
}

/// Keeps a bubble on the screen while its building is in sight. Later it goes with the building, or it would seem to
/// belong to another one.
void KeepInReach(Node& bubble, const GuiEdges& gui)
{
    const Node& place = *bubble.parent();
    const Size screen = Director::instance().winSize();
    const AffineTransform toWorld = place.nodeToWorld();
    Vec2 way;
    if (toWorld.apply(c_building).intersects({{}, screen}))
    {
        const Rect box = GetBoundsByChildren(&bubble);
        way = WayIntoTheOpen(toWorld.apply(Rect(box.origin() - bubble.position(), box.size())), screen, gui);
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

Node* AddBubble(Node& parent, const GuiEdges& gui)
{
    Node* bubble = Node::create();
    parent.addChild(bubble);
    bubble->schedule([bubble, gui](float) { KeepInReach(*bubble, gui); }, "KeepInReach");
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
