/*
 * Drives bars in two ways. ProgressBarController clips a filling at the share's edge and needs
 * Init before a value is shown. The classes on ProgressBarBase change the node itself through
 * Resize: SetValue and each step of AnimateValue end in Show, which stores the value, resizes the
 * node, writes the label and places the element.
 */
#include "dialogs/vorlaith/widgets/ProgressBars.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/render/NineSlice.h"
#include "engine/text/Label.h"
#include "game_logic/economy/Gift.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace engine;

namespace
{
constexpr float c_nothing = 0.00001f; // of a bar
constexpr float c_elementFrom = 0.2f; // of a bar: a shorter one shows its own round end
constexpr int c_countingTag = 0xBA2;
constexpr Color4B c_tooMuchTint{150, 80, 110, 0};

bool IsTooLarge(int64_t value)
{
    return value > CostPair::maxValue;
}
} // namespace

void ShowShare(Node& filling, const Size& full, float share)
{
    constexpr float c_ends = 1.3f; // heights
    filling.setVisible(share > 0);
    // Keeps room for both ends: at a full size of 200 by 20, a share of 0.1 would be 20 wide but
    // gets 26. Shares above 1 stay at 200.
    filling.setContentSize({std::max(full.width * std::min(share, 1.0f), full.height * c_ends), full.height});
}

ProgressBarController::ProgressBarController() = default;
ProgressBarController::~ProgressBarController() = default;

bool ProgressBarController::Init(Node* container, ClippingRectNode* clip, Sprite* endSprite)
{
    m_container = container;
    m_clip = clip;
    m_endSprite = endSprite;
    return container && clip;
}

void ProgressBarController::SetInfo(float maxValue, float value)
{
    m_maxValue = maxValue;
    UpdateValue(value);
}

void ProgressBarController::UpdateValue(float value)
{
    if (!QX_ASSERT(m_container && m_clip, "ProgressBarNew::UpdateValue: Using progressbar befor initing"))
        return;

    // A maximum of 0 counts as full, which also avoids the division. Otherwise 30 of 120 gives
    // 0.25.
    const float part = m_maxValue == 0 ? 1 : std::clamp(value / m_maxValue, 0.f, 1.f);
    const bool isEmpty = part < c_nothing;
    const bool isFull = part > 1 - c_nothing;
    m_clip->setVisible(!isEmpty);
    m_clip->setClippingEnabled(!isFull);
    if (m_endSprite)
        m_endSprite->setVisible(!isEmpty && !isFull && m_endSprite->parent());
    // The old clipping region may stay, since an empty bar is hidden and a full one isn't clipped.
    if (isEmpty || isFull)
        return;

    // The edge goes through world space because the container, the clip and the end sprite's
    // parent may each have their own place and scale. In a container 200 wide, a part of 0.25 puts
    // it at 50.
    const Vec2 end = m_container->toWorld({part * m_container->contentSize().width, 0});
    Rect region = m_clip->clippingRegion();
    region.width = std::round(m_clip->toNode(end).x);
    m_clip->setClippingRegion(region);
    if (m_endSprite && m_endSprite->parent())
        m_endSprite->setPositionX(m_endSprite->parent()->toNode(end).x);
}

ProgressBarBase::ProgressBarBase(Node& node) : m_node(&node) {}

ProgressBarBase::~ProgressBarBase()
{
    // The count's functions hold a bare pointer to this object, and the node may outlive it.
    m_node->stopActionsByTag(c_countingTag);
}

void ProgressBarBase::SetLabel(Label* label)
{
    m_label = label;
}

void ProgressBarBase::SetElement(Node* element)
{
    m_element = element;
}

void ProgressBarBase::SetValue(int64_t value)
{
    m_node->stopActionsByTag(c_countingTag);
    Show(value);
}

bool ProgressBarBase::AnimateValue(int64_t target, float seconds)
{
    // The flag is used up here even if the target would have been shown at once anyway.
    const bool skip = std::exchange(m_skipNextAnimation, false);
    if (skip || target == m_value || target < 0 || m_maxValue <= 0 || (IsTooLarge(m_value) && IsTooLarge(target)))
    {
        SetValue(target);
        return false;
    }
    // Asking again for the same target lets the running count go on instead of starting its time
    // anew.
    if (target == m_target && m_node->actionByTag(c_countingTag))
        return false;

    m_target = target;
    // Starts from m_value, which Show updates at each step, so a count that replaces another goes
    // on from the number on screen.
    Action* count = ProgressAnimation::create([this](int64_t value) { Show(value); }, m_value, target, seconds);
    // The closing call shows the exact target, whatever the last eased step gave.
    Action* action = Sequence::create(easeOut(count, 2), Call::create([this] { Show(m_target); }));
    action->tag = c_countingTag;
    m_node->stopActionsByTag(c_countingTag);
    m_node->runAction(action);
    return true;
}

float ProgressBarBase::GetPart(int64_t value) const
{
    // With this check first, the division below is reached only for a value above 0 and below the
    // maximum, so the maximum can't be 0 there.
    if (value <= 0)
        return 0;
    return value < m_maxValue ? float(value) / float(m_maxValue) : 1;
}

void ProgressBarBase::Show(int64_t value)
{
    m_value = value;
    // Has to come before the element is placed, as GetElementPosX reads the node's new width and
    // scale.
    Resize(value);
    if (m_label && !UpdateLocale(value))
        UpdateLabel(m_label.get(), FormatGrouped(value));
    if (!m_element)
        return;
    // With a maximum of 100 the element shows from 20 to 99.
    m_element->setVisible(value < m_maxValue && GetPart(value) >= c_elementFrom);
    m_element->setPositionX(GetElementPosX());
}

bool ProgressBarBase::UpdateLocale(int64_t value)
{
    if (IsTooLarge(value))
        UpdateLabel(m_label.get(), tr("T_ALOT_RESOURCE"));
    return IsTooLarge(value);
}

float ProgressBarBase::GetElementPosX() const
{
    const float anchor = m_node->anchor().x;
    const float width = m_node->contentSize().width * m_node->scaleX();
    // Finds the end that moves: the right one for an anchor up to 0.5, else the left. At position
    // 100 and width 80, an anchor of 0 gives 180 and an anchor of 1 gives 20.
    return m_node->positionX() + (anchor > 0.5f ? -anchor : 1 - anchor) * width;
}

ProgressBarScaleContent::ProgressBarScaleContent(Node& node) : ProgressBarBase(node), m_baseScale(node.scaleX()) {}

void ProgressBarScaleContent::Resize(int64_t value)
{
    GetBaseNode().setScaleX(m_baseScale * GetPart(value));
}

ProgressBarScale9::ProgressBarScale9(NineSlice& sprite)
    : ProgressBarBase(sprite),
      m_fullWidth(sprite.contentSize().width)
{
}

void ProgressBarScale9::Resize(int64_t value)
{
    Node& sprite = GetBaseNode();
    ShowShare(sprite, {m_fullWidth, sprite.contentSize().height}, GetPart(value));
    // The red part of the added colour serves as the mark that the tint is on, so the colour is
    // set only when the value crosses the limit.
    if (IsTooLarge(value) != (sprite.addedColor().r != 0))
        sprite.setAddedColor(IsTooLarge(value) ? c_tooMuchTint : Color4B{0, 0, 0, 0});
}
