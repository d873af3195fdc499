/*
 * Shows a number on six columns of digits that slide behind a clipping window. OnLoaded builds the
 * columns and lists them from the units up, SetValue takes the number apart in that order, and
 * GetWay measures how far each column has to move. JackpotSummNumberUp passes its values on with a
 * speed of 0, which makes the wheels jump.
 */
#include "dialogs/vorlaith/rewards/JackpotSummItem.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/Assert.h"
#include "dialogs/vorlaith/widgets/Motions.h"

#include <cmath>

using namespace engine;

CCB_CLASS(JackpotSummItem);

void JackpotSummItem::OnLoaded()
{
    m_clippingNode->setClippingRegion(m_nodeClippingRect->boundingBox());
    m_clippingNode->setClippingEnabled(true);

    std::string digits = "9"; // a wheel that swings too far shows a neighbour
    for (const char digit : std::string_view("01234567890"))
        digits += std::string("<br/>") + digit;
    m_wheels = {m_labelJackpotSum1.GetNode(), m_labelJackpotSum2.GetNode(), m_labelJackpotSum3.GetNode(),
                m_labelJackpotSum4.GetNode(), m_labelJackpotSum5.GetNode(), m_labelJackpotSum6.GetNode()};
    for (label::BLLabel* wheel : m_wheels)
    {
        wheel->SetDimensions({wheel->GetDimensions().width, 0}, label::ResizeMode::FixedWidth);
        wheel->SetText(digits);
        // Starts at 0 to match m_value, as SetValue(0) would return without moving anything.
        wheel->setPositionY(wheel->positionY() + GetWay(*wheel, 0));
    }
}

float JackpotSummItem::GetWay(const label::BLLabel& wheel, int digit) const
{
    const auto lines = wheel.GetLines();
    if (size_t(digit) + 1 >= lines.size())
        return 0;
    const auto middleOf = [&](const Node& node) {
        // Both middles are taken in the space of the wheel's parent, where its position is set.
        // The way counts from where the wheel is now, even halfway through a roll.
        return wheel.parent()->toNode(node.toWorld(Vec2(node.contentSize()) / 2)).y;
    };
    return middleOf(*m_nodeClippingRect) - middleOf(*lines[size_t(digit) + 1]);
}

float JackpotSummItem::SetValue(int64_t value, float speed)
{
    const int64_t before = std::exchange(m_value, value);
    if (value == before)
        return 0;

    const float pace = scaleY() * speed;
    float delay = 0;
    float time = 0; // of the last wheel that rolls
    // A negative sum shows as zeros, and 1234567 as 234567.
    int64_t rest = std::max<int64_t>(value, 0);
    for (label::BLLabel* wheel : m_wheels)
    {
        // An old roll left running would add its remaining way to the new one.
        wheel->stopAllActions();
        const float way = GetWay(*wheel, int(rest % 10));
        rest /= 10;
        if (pace <= 0.0001f || std::abs(way) <= 0.1f)
        {
            wheel->setPositionY(wheel->positionY() + way);
            continue;
        }
        // Longer ways take longer, but less than in proportion: at a pace of 100, a way of 50
        // takes 0.5 seconds and one of 200 about 1.15.
        time = std::pow(std::abs(way) / 50, 0.6f) * 50 / pace;
        Action* roll = EaseBackOutWithParam::create(MoveBy::create(time, {0, way}), 50 / std::abs(way) + 0.7f);
        wheel->runAction(motion::After(value > before ? 0 : delay, roll));
        // Each wheel starts when the one before is 70% through. Two rolls of 1 second start at 0
        // and 0.7 and end at 0.7 + 0.7 + 0.3 = 1.7.
        delay += 0.7f * time;
    }
    return delay + 0.3f * time;
}

JackpotSummNumberUp* JackpotSummNumberUp::create(float duration, int start, int end)
{
    auto* action = new JackpotSummNumberUp;
    action->autorelease();
    action->init(duration, start, end);
    return action;
}

void JackpotSummNumberUp::startWithTarget(Node* target)
{
    // Stays null for any other kind of target, and SetValue then does nothing.
    m_counter = dynamic_cast<JackpotSummItem*>(target);
    QX_ASSERT(m_counter, "You can only JackpotSummNumberUp with JackpotSummItem!");
    NumberUpBase::startWithTarget(target);
}

void JackpotSummNumberUp::SetValue(int value)
{
    if (m_counter)
        m_counter->SetValue(value, 0);
}
