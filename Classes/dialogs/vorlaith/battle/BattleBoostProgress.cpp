/*
 * Plays the comparison of boosts as a chain in which the end of each animation starts the next
 * step. The background comes first, then both bars run through an intro, a balance and an outcome,
 * and a timer closes the window after some time for reading. Without animation SetData shows the
 * final states at once. ResourceIconAnim is a separate node that goes through its three phases in
 * the same way and then removes itself.
 */
#include "dialogs/vorlaith/battle/BattleBoostProgress.h"

#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/render/ParticleSystem.h"
#include "haxe/BattleData.h"
#include "utils/Localization.h"

#include <cmath>

CCB_CLASS(BattleBoostProgress);
CCB_CLASS(ResourceIconAnim);

using RSX::StateNode;

namespace
{
constexpr const char* c_model = "Dialogs/BattleBoostProgress.rsa";
constexpr const char* c_frames = "BattleBoostProgress";
constexpr float c_rate = 30;
constexpr float c_readingTime = 2; // seconds

enum BarSet
{
    Intro,
    Balance,
    LeftWins,
    RightWins
};
} // namespace

void BoostProgressBar::SetData(Type type, float left, float right, bool animated)
{
    // Boosts of 30 and 10 give the left side 0.75. When both are close to zero the share is 0.5, a
    // draw, which also avoids a division by zero.
    m_leftShare = left + right > 0.0001f ? left / (left + right) : 0.5f;
    m_stateIconLeft->SetState(type == Resource ? 0 : 2);
    m_stateIconRight->SetState(type == Resource ? 1 : 3);
    m_stateParent->SetMulti(Intro);
    // The duration is that of the selected set, so Intro must be selected first. The 0 without
    // animation makes ProgressAnim jump to its end state.
    m_introTime = animated ? m_stateParent->GetDuration(c_rate) : 0;
    if (!animated)
        m_stateParent->SetState(SelectOutcome());
}

void BoostProgressBar::Start(bool animated)
{
    // Without animation there is nothing to start, since SetData has already set the outcome.
    if (animated)
        PlaySet(Intro, &BoostProgressBar::BalanceAnim);
}

void BoostProgressBar::PlaySet(int set, void (BoostProgressBar::*next)())
{
    // The old handler goes before the set changes, and the new one is connected before Play, so
    // that the end of this set leads to its own next step.
    m_setEnded = {};
    m_stateParent->SetMulti(set);
    m_setEnded = m_stateParent->GetAnimationEndedConnection().Connect([this, next] { (this->*next)(); });
    m_stateParent->Play(0, StateNode::c_lastState, false, c_rate);
}

void BoostProgressBar::BalanceAnim()
{
    PlaySet(Balance, &BoostProgressBar::ProgressAnim);
    auto* stars = engine::ParticleSystem::create("stars.plist");
    if (!stars)
        return;
    stars->removeWhenFinished = true;
    stars->positionType = engine::ParticleSystem::PositionType::Grouped;
    stars->setPosition(m_stateParent->position());
    addChild(stars);
}

void BoostProgressBar::ProgressAnim()
{
    m_setEnded = {};
    // Also switches to the winner's set, so it must run before the states are counted below.
    const int last = SelectOutcome();
    // The speed is chosen so that the full set would last as long as the intro. With 60 states and
    // 1 second it is 60 states a second, and a bar that ends halfway stops after about half a
    // second.
    if (m_introTime > 0)
        m_stateParent->Play(0, last, false, float(m_stateParent->GetStateCount()) / m_introTime);
    else
        m_stateParent->SetState(last);
}

int BoostProgressBar::SelectOutcome()
{
    m_stateParent->SetMulti(m_leftShare >= 0.5f ? LeftWins : RightWins);
    // The distance from a draw picks the state: with 61 states, a share of 0.75 gives 0.5 * 60 =
    // 30, a draw gives 0 and a share of 0 or 1 gives the last, 60.
    return int(std::min(1.0f, std::abs(2 * m_leftShare - 1)) * float(m_stateParent->GetStateCount() - 1));
}

const StateNode& BoostProgressBar::WinnerIcon() const
{
    return *(m_leftShare >= 0.5f ? m_stateIconLeft : m_stateIconRight);
}

BattleBoostProgress* BattleBoostProgress::create()
{
    return Dialogs().CreateFromModel<BattleBoostProgress>(c_model, "BattleBoostProgress", c_frames);
}

void BattleBoostProgress::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_BOOST_COMPARATION"));
}

void BattleBoostProgress::SetData(const Battle::VisualBoost& attacker, const Battle::VisualBoost& defender,
                                  bool animated)
{
    m_animated = animated;
    m_multiProgress1->SetData(BoostProgressBar::Resource, attacker.resource, defender.resource, animated);
    m_multiProgress2->SetData(BoostProgressBar::Power, attacker.power, defender.power, animated);
    if (!animated)
    {
        m_stateBg->SetState(m_stateBg->GetStateCount() - 1);
        return CloseAfter(c_readingTime);
    }
    // The bars wait for the background: OnBgShowed starts them and only then sets the time of
    // closing.
    m_bgShown = m_stateBg->GetAnimationEndedConnection().Connect([this] { OnBgShowed(); });
    m_stateBg->Play(0, StateNode::c_lastState, false, c_rate);
}

void BattleBoostProgress::OnBgShowed()
{
    m_bgShown = {};
    m_multiProgress1->Start(m_animated);
    m_multiProgress2->Start(m_animated);
    CloseAfter(m_multiProgress1->GetProgressAnimTime() + c_readingTime);
}

void BattleBoostProgress::CloseAfter(float seconds)
{
    scheduleOnce([this](float) { Close(); }, seconds, "close");
}

float BattleBoostProgress::GetProgressAnimTime() const
{
    return m_animated ? m_multiProgress1->GetProgressAnimTime() + m_stateBg->GetDuration(c_rate) : 0;
}

ResourceIconAnim* ResourceIconAnim::create()
{
    return Dialogs().CreateFromModel<ResourceIconAnim>(c_model, "ResourceIconAnim", c_frames);
}

void ResourceIconAnim::PlayThenRemove(int iconState, const engine::Vec2& target)
{
    m_target = target;
    m_stateIcon->SetState(iconState);
    PlayPhase(Rise);
}

void ResourceIconAnim::PlayPhase(int phase)
{
    m_phaseEnded = {};
    // Land is the last phase. The node is removed by an action rather than directly, because this
    // call comes from a signal of its own child.
    if (phase > Land)
    {
        runAction(engine::RemoveSelf::create());
        return;
    }
    m_multiParent->SetMulti(phase);
    m_phaseEnded = m_multiParent->GetAnimationEndedConnection().Connect([this, phase] { PlayPhase(phase + 1); });
    // The flight lasts exactly as long as the Fly set, so the icon reaches the target as Land
    // begins. The landing is signalled at the start of that phase, not at its end.
    if (phase == Fly)
        runAction(engine::easeIn(engine::MoveTo::create(m_multiParent->GetDuration(c_rate), m_target), 3));
    else if (phase == Land)
        m_landed.Call();
    m_multiParent->Play(0, StateNode::c_lastState, false, c_rate);
}
