/*
 * Gives the windows of the pass their shared helpers for model paths, taps, texts and flying
 * points. MakeText draws glyphs at the resolution scale and shrinks the label back, so a text's
 * raw size is not its shown size; WidthOf accounts for that, and FlyPoints relies on both to
 * centre its figure.
 */
#include "battle_pass/windows/BattlePassParts.h"

#include "battle_pass/BattlePassLib.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/action/Actions.h"
#include "engine/input/Touch.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

using namespace engine;

namespace battle_pass
{
std::string Model(const std::string& name)
{
    return "Dialogs/BattlePass/" + name + ".rsa";
}

bool IsTap(const Touch& touch)
{
    constexpr float c_slip = 50;
    // Only the start and the present place are compared, so a finger that wandered off and came
    // back still taps.
    return (touch.location() - touch.startLocation()).length() < c_slip * utils::GetResolutionScale();
}

Label* MakeText(const std::string& text, float size, const LabelConfig& look)
{
    const float scale = utils::GetResolutionScale();
    // At a scale of 2, size 30 is drawn at 60 and shown at half that, which keeps it sharp.
    Label* label = Label::createWithTTF("", c_labelFont, size * scale);
    UpdateLabel(label, text, look);
    label->setScale(1 / scale);
    label->setAnchor({0, 0.5f});
    return label;
}

float WidthOf(const Label& text)
{
    return text.textSize().width * text.scaleX();
}

void MakeGrey(Node& node)
{
    node.setColors(255, {127, 127, 127}, {115, 89, 52, 0});
}

void FlyPoints(Node& place, int points, float delay, std::function<void()> onStart)
{
    constexpr float c_time = 1.6f;
    constexpr float c_gap = 6;
    Label* plus = MakeText("+", 40);
    Sprite* icon = getResourceSprite(BattlePassTable().GetEventResource(), ResourceSpriteSize::Small);
    Label* amount = MakeText(FormatGrouped(points), 30);

    Node* figure = Node::create();
    // Lets the fading of the figure reach its three parts.
    figure->setCascadeColor(true);
    figure->setCascadeOpacity(true);
    icon->setAnchor({0, 0.5f});
    const float iconWidth = icon->contentSize().width + c_gap;
    // Starts half the total width to the left. Widths of 20, 46 and 60 put the parts at -63, -43
    // and 3.
    float x = -(WidthOf(*plus) + iconWidth + WidthOf(*amount)) / 2;
    for (const auto& [part, width] : {std::pair<Node*, float>{plus, WidthOf(*plus)}, {icon, iconWidth}, {amount, 0}})
    {
        part->setPosition(x, 0);
        figure->addChild(part);
        x += width;
    }
    // Keeps the figure unseen during the delay.
    figure->setOpacity(0);
    place.addChild(figure);
    // The rise takes 1.6 seconds: the figure fades in during the first 0.32, fades out over the
    // rest, and shrinks from 0.8 on.
    figure->runAction(Sequence::create(
        Delay::create(delay), Call::create([onStart = std::move(onStart)] {
            if (onStart)
                onStart();
        }),
        Spawn::create(MoveTo::create(c_time, {0, 60}),
                      Sequence::create(FadeTo::create(c_time * 0.2f, 255), FadeTo::create(c_time * 0.8f, 0)),
                      Sequence::create(Delay::create(c_time / 2), ScaleTo::create(c_time / 2, 0.75f))),
        RemoveSelf::create()));
}
} // namespace battle_pass
