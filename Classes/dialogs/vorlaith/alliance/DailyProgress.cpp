/*
 * Draws one chest's bar, which fills from below as stars come in, with the chest on top. A
 * clipping node uncovers the filling, so the picture isn't stretched as it grows. The maximum has
 * to be set before SetReward, which sizes the bar and empties it, and the active flag before any
 * progress, as it decides whether a full bar shows its big chest. Progress then comes at once or
 * animated, and both ways end in OnFull when the maximum is reached.
 */
#include "dialogs/vorlaith/alliance/DailyProgress.h"

#include "common/ccb/CCBClass.h"
#include "common/engine_extras/ScissorNode.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "utils/Localization.h"

#include <algorithm>

CCB_CLASS(DailyProgress);

using namespace engine;
using std::to_string;

namespace
{
// Layout units
constexpr float c_baseHeight = 60;
constexpr float c_step = 25;
constexpr float c_highStep = 30; // of a bar from the third on, for each before it
constexpr float c_rim = 12;      // of the background, above and below the filling together
} // namespace

void DailyProgress::OnLoaded()
{
    m_labelReward->setString(tr("T_YOU_REWARD_CHEST"));
    m_labelEpic->setString(tr("T_EPICDAY_TEXT"));
    m_spriteSpark->setVisible(false);
    m_fillClip = ScissorNode::create();
    // Holds the filling while it has no parent; removing it could otherwise destroy it before the
    // clip takes it over.
    const RefPtr<Node> fill(m_spriteFill.GetNode());
    Node* parent = fill->parent();
    // The clip takes over the filling's lower left corner, and the filling then sits at the clip's
    // origin, so it stays where the layout had it.
    m_fillClip->setPosition(fill->boundingBox().x, fill->boundingBox().y);
    fill->removeFromParent(false);
    parent->addChild(m_fillClip);
    m_fillClip->addChild(fill.get());
    fill->setPosition(0, 0);
    // The clip was added last and would cover these. They are raised in turn, which leaves the
    // stars on top.
    for (Node* above : {static_cast<Node*>(m_spriteSpark.GetNode()), m_nodeArtHolder.GetNode(), m_nodeStars.GetNode()})
        above->moveToFront();
}

void DailyProgress::SetReward(int number, bool epic)
{
    m_number = number;
    // Later chests stand on higher bars: numbers 1 to 4 give 85, 110, 150 and 180.
    const float height = c_baseHeight + (number < 3 ? c_step : c_highStep) * float(number);
    m_spriteFill->setPreferredSize({m_spriteFill->preferredSize().width, height});
    for (NineSlice* back : {m_spriteBack.GetNode(), m_spriteBackEpic.GetNode()})
        if (back)
            back->setPreferredSize({back->preferredSize().width, height + c_rim});
    m_spriteBack->setVisible(!epic);
    m_spriteBackEpic->setVisible(epic);
    m_nodeEpic->setVisible(epic);
    // Measured after the resizing above, so that the chest stands on the upper edge of the new
    // height.
    const Rect back = m_spriteBack->boundingBox();
    m_nodeArtHolder->setPositionY(back.y + back.height);
    ShowChest(false);
    ShowFill(0);
    m_labelStars->setString(to_string(m_max));
    CentreRow(m_spriteStar.GetNode(), m_labelStars.GetNode(), 2);
}

void DailyProgress::ShowChest(bool big)
{
    // The small chest gives way to the big one, so there is one at a time.
    if (m_chestSprite)
        m_chestSprite->removeFromParent();
    m_chestSprite =
        utils::image::CreateSpriteWithId("daily_chest_" + to_string(m_number) + (big ? "_big.png" : "_mini.png"));
    if (!m_chestSprite)
        return;
    const float scale = utils::GetResolutionScale();
    m_chestSprite->setAnchor({0.5f, 0.15f});
    m_chestSprite->setScale(0.9f * scale);
    m_chestSprite->setOpacity(0);
    m_chestSprite->runAction(FadeIn::create(0.4f));
    m_chestSprite->runAction(
        EaseAction::create(ScaleTo::create(1, scale), [](float t) { return ease::elasticOut(t, ElasticPeriod); }));
    m_nodeArtHolder->addChild(m_chestSprite);
    if (!big)
        return;
    m_nodeEpic->setVisible(false); // the label takes its place
    // The splash fades in once and then pulses between 155 and 255 for as long as it lives.
    m_spriteRewardSplash->runAction(
        Sequence::create(FadeIn::create(0.5f), Call::create([this] {
                             m_spriteRewardSplash->runAction(RepeatForever::create(
                                 easeInOut(Sequence::create(FadeTo::create(1, 155), FadeTo::create(1, 255)), 1.5f)));
                         })));
    m_labelReward->runAction(FadeIn::create(0.5f));
}

void DailyProgress::ShowFill(float part)
{
    const Rect fill = m_spriteFill->boundingBox();
    // Of a filling 150 high, 0.4 uncovers the lower 60. Parts outside 0 to 1 are cut, so surplus
    // stars don't run over the top.
    const float height = fill.height * std::clamp(part, 0.0f, 1.0f);
    m_fillClip->setContentSize({fill.width, height});
    // The spark rides on the edge of the filling, and is hidden when the bar is empty or full.
    m_spriteSpark->setVisible(part > 0 && part < 1);
    m_spriteSpark->setPositionY(m_fillClip->positionY() + height);
}

void DailyProgress::ShowStars(int stars)
{
    // Kept up to date during the animation too, so a later SetProgress starts from the number on
    // show.
    m_progress = stars;
    m_labelStars->setString(to_string(stars) + "/" + to_string(m_max));
    CentreRow(m_spriteStar.GetNode(), m_labelStars.GetNode(), 2);
}

void DailyProgress::OnFull()
{
    m_nodeStars->setVisible(false);
    m_nodeEpic->setVisible(false);
    // Other full bars keep their small chest and merely lose the star count.
    if (m_active)
        ShowChest(true);
}

void DailyProgress::SetProgressInstant(int stars)
{
    // Without a maximum there is nothing to divide by.
    if (m_max < 1)
        return;
    ShowFill(float(stars) / float(m_max));
    ShowStars(stars);
    if (stars >= m_max)
        OnFull();
}

void DailyProgress::SetProgress(int stars)
{
    if (m_max < 1)
        return;
    // Taken before the animations start, as ShowStars changes m_progress while they run. From 5 to
    // 15 of 20 stars, the filling goes from 0.25 to 0.75.
    const float from = float(m_progress) / float(m_max);
    const float to = float(stars) / float(m_max);
    runAction(
        easeInOut(FuncAnimation::create([=, this](float t) { ShowFill(from + (to - from) * t); }, m_fillTime), 2));
    // Runs beside the filling with the same time and easing, so number and height keep together.
    // The chest opens only after the count has ended.
    runAction(Sequence::create(easeInOut(ProgressAnimation::create([this](int64_t value) { ShowStars(int(value)); },
                                                                   m_progress, stars, m_fillTime),
                                         2),
                               Call::create([this, stars] {
                                   if (stars >= m_max)
                                       OnFull();
                               })));
}
