// How the window appears. Everything ends where, and as large as, the layout has it.

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/battle/FinishBattleDialog.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "utils/NumberFormat.h"

#include <cmath>

using namespace engine;
using namespace motion;

namespace
{
using Targets = std::initializer_list<Target>;

/// Comes from that factor of its size, and slows down.
void Settle(Target node, float delay, float factor, float duration, float rate = 3)
{
    node->runAction(After(delay, easeOut(ScaleBack(node, factor, duration), rate)));
}

void Stamp(Target label, float delay, float duration = 0.3f)
{
    Settle(label, delay, 2, duration);
    motion::FadeIn(label, delay, 0.5f);
}

void Bounce(Target node, float delay, float duration)
{
    node->runAction(After(delay, easeBounceOut(ScaleBack(node, 0.5f, duration))));
    motion::FadeIn(node, delay, duration);
}

/// From below the screen's edge.
void Rise(Target node, float delay)
{
    const Vec2 below(node->positionX(), -node->boundingBox().height - node->parent()->positionY());
    node->runAction(After(delay, easeOut(MoveBack(node, below, 0.5f), 3)));
}
} // namespace

void FinishBattleDialog::StartAnimation()
{
    for (const Target part : Targets{m_nodeResult, m_rewardParent, m_unitsParent, m_nodeButtons, m_enemyNode,
                                     m_nodeBonus, m_buttonClose, m_nodeShareReplay})
        part->setVisible(false);
    ShowBg();
}

void FinishBattleDialog::ShowBg()
{
    const Target background = IsWon() ? m_winBg : m_loseBg;
    motion::FadeIn(background, m_delay, 0.4f);
    background->runAction(After(m_delay, ScaleBack(background, 2, 0.5f)));
    background->runAction(After(m_delay + 0.4f, [this] { ShowResult(); }));
    motion::FadeIn(m_layerBg, m_delay + 0.3f, 0.2f, m_layerBg->opacity());
    if (!m_spriteFrame->isVisible())
        return;
    motion::FadeIn(m_spriteFrame, m_delay, 0.3f);
    m_spriteFrame->runAction(After(m_delay, ScaleBack(m_spriteFrame, 2, 0.5f)));
    m_spriteFrame->runAction(After(m_delay + 0.5f, [this] { AddDelegateWithClose(m_spriteFrame.GetNode()); }));
    for (const Target side : Targets{m_layerLeft, m_layerRight})
        motion::FadeIn(side, m_delay + 0.5f, 0.3f, side->opacity());
}

void FinishBattleDialog::ShowResult()
{
    m_nodeResult->setVisible(true);
    float delay = 0;
    for (const Target star : Targets{m_nodeStar1, m_nodeStar2, m_nodeStar3})
    {
        Settle(star, delay, 0.2f, 0.3f, 4);
        FadeInAll(star, delay, 0.2f);
        delay += 0.15f;
    }
    if (IsWon())
    {
        Stamp(m_winLabel, 0.5f);
        Stamp(m_percent, 1.0f);
    }
    else
    {
        const Size size = m_star0->contentSize();
        m_star0->setContentSize({size.width, 150});
        m_star0->runAction(easeOut(Unwrap::create(0.3f, size.height, 150, size.width, size.width), 2));
        motion::FadeIn(m_star0, 0, 0.3f);
        Stamp(m_loseLabel, 0.2f);
    }

    const bool hasBonus = m_result.topEventReward && m_result.topEventReward->multiplier >= 0;
    if (hasBonus)
        ShowBonus();
    m_nodeResult->runAction(After(hasBonus ? 2.6f : 0.6f, [this] { ShowCrusadeAdviser(); }));
}

/// The top event's reward: its label leaps from the stars to its place.
void FinishBattleDialog::ShowBonus()
{
    m_nodeBonus->setVisible(true);
    RecursiveSetOpacity(m_nodeBonus.GetNode(), 0);
    const Size& result = m_nodeResult->contentSize();
    const Vec2 start = m_nodeBonus->toNode(m_nodeResult->toWorld({result.width / 2, result.height / 2}));
    Action* way = Sequence::create(easeOut(MoveBy::create(0.2f, {0, 50 * utils::GetResolutionScale()}), 3),
                                   easeInOut(MoveBack(m_labelBonus, start, 0.4f), 3));
    Action* swell = Sequence::create(easeOut(ScaleTo::create(0.2f, 2), 3), easeInOut(ScaleTo::create(0.4f, 1), 3));
    m_labelBonus->setScale(0.2f);
    m_labelBonus->runAction(After(0.5f, Sequence::create(Spawn::create(engine::FadeIn::create(0.3f), swell, way),
                                                         Call::create([this] { ShowBonusFull(); }))));
}

void FinishBattleDialog::ShowBonusFull()
{
    FadeInAll(m_nodeBonusImage, 0, 0.3f);
    m_nodeBonusImage->runAction(ScaleBack(m_nodeBonusImage, 0.2f, 0.3f));
    motion::FadeIn(m_spriteShine, 0, 0.4f, 200);
    Settle(m_spriteShine, 0, 0.8f, 0.4f);
    motion::FadeIn(m_spriteShineBack, 0.2f, 0.4f, 100);
    Settle(m_spriteShineBack, 0.2f, 0.8f, 0.4f);
    m_nodeShine->runAction(RepeatForever::create(RotateBy::create(6, 360)));

    const TopEventBattleReward& bonus = *m_result.topEventReward;
    const int multiplied = int(std::ceil(bonus.multiplier * float(bonus.initialAmount)));
    m_labelResource->setString(FormatGrouped(bonus.initialAmount));
    motion::FadeIn(m_labelResource, 0.2f, 0.4f);
    Settle(m_labelResource, 0.2f, 0.2f, 0.4f);
    m_labelResource->runAction(After(1.1f, easeOut(NumberUp::create(1, bonus.initialAmount, multiplied), 1.5f)));

    std::vector<Action*> beats;
    for (const float scale : {2.0f, 1.0f, 1.5f, 1.0f})
        beats.push_back(easeInOut(ScaleTo::create(0.3f, scale), 3));
    m_labelBonus->runAction(After(0.4f, Sequence::create(beats)));
}

void FinishBattleDialog::ShowReward()
{
    if (m_rewardParent->isVisible())
        return;
    m_rewardParent->setVisible(true);
    m_enemyNode->setVisible(true);
    FadeInAll(m_enemyNode, 0, 0.5f);

    const bool isEmpty = m_emptyLabel->isVisible(), isPrize = IsWon() && !isEmpty;
    m_winReward->setVisible(isPrize);
    m_stolenWinLabel->setVisible(isPrize);
    m_loseReward->setVisible(!isPrize);
    m_stolenLabel->setVisible(!isPrize && !isEmpty);
    for (const Target part : Targets{m_winReward, m_stolenWinLabel, m_loseReward, m_stolenLabel})
        motion::FadeIn(part, 0, 0.5f);

    const float step = std::min(1 / float(std::max<size_t>(m_unitItems.size(), 1)), 0.1f);
    float delay = 0.5f;
    for (const AwardData& award : m_awards)
    {
        Bounce(award.icon, delay, 0.4f);
        Bounce(award.label, delay + 0.1f, 0.4f);
        delay += step;
    }
    if (m_awards.empty())
    {
        m_loseReward->setScale(0.75f * m_loseReward->scaleX());
        Bounce(m_emptyLabel, 0.5f, 0.5f);
    }
    ApplyBonus();
    m_rewardParent->runAction(After(0.9f, [this] { ShowUnits(); }));
}

/// The top event's reward flies into the first award.
void FinishBattleDialog::ApplyBonus()
{
    if (!m_nodeBonus->isVisible())
        return;
    const Rect first = m_awards.empty() ? Rect() : m_awards.front().icon->boundingBox();
    const Vec2 goal = m_nodeBonus->parent()->toNode(m_awardSprites->toWorld({first.midX(), first.maxY()}));
    Action* flight = Spawn::create(easeIn(MoveTo::create(0.5f, goal), 3), easeIn(ScaleTo::create(0.5f, 0.1f), 3),
                                   After(0.4f, RecursiveFadeTo::create(0.1f, 0)));
    m_nodeBonus->runAction(
        After(0.2f, Sequence::create(flight, Hide::create(), Call::create([this] { m_nodeShine->stopAllActions(); }))));
}

void FinishBattleDialog::ShowUnits()
{
    m_unitsParent->setVisible(true);
    motion::FadeIn(m_spriteUnits, 0, 0.4f);
    Stamp(m_armyLabel, 0.2f, 0.5f);

    const float step = std::min(0.8f / float(std::max<size_t>(m_unitItems.size(), 1)), 0.08f);
    float delay = 0.5f;
    for (Node* tile : m_unitItems)
    {
        motion::FadeIn(tile, delay, 0.4f);
        Settle(tile, delay, 0.5f, 0.4f);
        delay += step;
    }
    m_unitsParent->runAction(After(0.2f, [this] { ShowLeagueLootBonus(); }));

    if (!m_nodeCost->isVisible())
        return;
    const float halfway = (0.5f + delay) / 2;
    const Vec2 above = m_nodeCost->position() + Vec2(0, 0.6f * m_nodeCost->contentSize().height);
    FadeInAll(m_nodeCost, halfway, 0.3f);
    Settle(m_nodeCost, halfway, 0.8f, 0.3f);
    m_nodeCost->runAction(After(halfway, easeOut(MoveBack(m_nodeCost, above, 0.3f), 3)));
}

void FinishBattleDialog::ShowLeagueLootBonus()
{
    if (WillShowLootBonus())
        m_leagueLootBonus->AnimateWithCallback(m_result.progress, [this] { ShowButtons(); });
    else
        ShowButtons();
}

void FinishBattleDialog::ShowButtons()
{
    for (const Target part : Targets{m_buttonClose, m_nodeButtons, m_nodeShareReplay})
        part->setVisible(true);
    Settle(m_buttonClose, 0.2f, 0, 0.5f);
    Rise(m_nodeOk, 0);
    Rise(m_nodeCitadel, 0.1f);
    Rise(m_nodeSharedAnim, 0.2f);

    const float patience = BattleSettingsTable().GetBattleFinishNotifyDelay();
    if (!m_gameFinished && patience >= 0)
        scheduleOnce([this](float) { CheckGameFinished(); }, patience, "CheckGameFinished");
}
