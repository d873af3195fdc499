// What the crusade's shop shows when something is bought: the barrel opens, rations fly to what the player has, and
// both amounts count to their new values. A touch hurries it, then and from then on.

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeParticleSystem.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/windows/CrusadeShopDialog.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/economy/ResourceManager.h"
#include "utils/NumberFormat.h"

using namespace engine;

namespace
{
// States of the barrel.
constexpr int c_open = 6;
constexpr int c_empty = 25;

int64_t Held(int resourceId)
{
    return Resources().GetResource(resourceId);
}
} // namespace

void CrusadeShopDialog::Buy()
{
    if (m_refreshInProgress || !Voyage().ShopBuy(m_lot.id, m_sublot))
        return;
    Crusade::SetTutorStepCompleted(Crusade::ShopPaidLot, true);
    Crusade::SetUnblinking(m_button_Left.GetNode());
    RunRewardStartingAnimation();
}

void CrusadeShopDialog::RunRewardStartingAnimation()
{
    constexpr float c_pause = 0.4f; // so that a double tap buys once
    utils::sound::PlayClickSound();
    m_isAnimating = true;
    m_button_Left->setEnabled(false);
    if (m_skipsAnimations)
    {
        SimpleBuyAnim();
        return scheduleOnce([this](float) { OnAnimationEnded(); }, c_pause, "next");
    }
    m_button_OnClose->setEnabled(false);
    Play(0, c_open, &CrusadeShopDialog::StartAddBarrelsAnimation);
}

void CrusadeShopDialog::StartAddBarrelsAnimation()
{
    SimpleBuyAnim();
    if (m_skipsAnimations)
        return StartEndAnimation();
    Play(c_open, c_empty, &CrusadeShopDialog::StartEndAnimation);
    const auto count = [this, amount = m_reward.amount](float progress) {
        m_labelRewardAmountLeft->setString("x" + FormatGrouped(amount - int64_t(double(progress) * double(amount))));
    };
    m_labelRewardAmountLeft->runAction(FuncAnimation::create(count, 0.4f));
}

void CrusadeShopDialog::StartEndAnimation()
{
    Play(c_empty, RSX::StateNode::c_lastState, &CrusadeShopDialog::OnAnimationEnded);
    ApplyLotInfo();
}

void CrusadeShopDialog::OnAnimationEnded()
{
    m_animationConnection.Disconnect();
    m_isAnimating = false;
    m_button_OnClose->setEnabled(true);
    ApplyLotInfo(); // a new day may have come meanwhile
}

void CrusadeShopDialog::Play(int from, int to, void (CrusadeShopDialog::*next)())
{
    m_animationConnection = {};
    m_stateNodeBuyAnim->Play(from, to, false, 30);
    m_animationConnection =
        m_stateNodeBuyAnim->GetAnimationEndedConnection().Connect([this, next] { (this->*next)(); });
}

bool CrusadeShopDialog::onTouchBegan(Touch*, Event*)
{
    if (m_isPriceResting)
        RestPrice();
    if (!m_isAnimating || std::exchange(m_skipsAnimations, true))
        return true;
    if (m_stateNodeBuyAnim->GetTargetState() == c_empty)
        StartEndAnimation();
    return true;
}

// Both amounts hold the purchase already.

void CrusadeShopDialog::SimpleBuyAnim()
{
    AddBarrels();
    if (m_rewardAmount && m_reward.amount > 0)
        FloatChange(*m_rewardAmount, m_reward.amount, Held(m_reward.resourceId), 0.5f);
    if (m_premiumAmount && m_cost.HasCost() && m_cost.amount > 0)
        FloatChange(*m_premiumAmount, -m_cost.amount, Held(m_cost.resourceId), 0);
}

void CrusadeShopDialog::AddBarrels()
{
    auto* stream =
        m_rewardIcon ? CrusadeParticleSystem::Create("CrusadeShopEmmit.plist", {"CrusadeShopPull.plist"}) : nullptr;
    if (!stream || stream->emitDuration <= 0)
        return;
    const auto count = unsigned(m_reward.amount / 2);
    stream->removeWhenFinished = true;
    stream->setTotalParticles(count);
    stream->emissionRate = float(count + 1) / stream->emitDuration;
    const Size icon = m_rewardIcon->contentSize();
    stream->SetEmitterPositionForParams(
        0, m_nodeForBarrels->toNode(m_rewardIcon->toWorld({icon.width / 2, icon.height / 2})));
    m_nodeForBarrels->addChild(stream);
}

void CrusadeShopDialog::FloatChange(Label& amount, int64_t change, int64_t result, float delay)
{
    Label* text = CopyLabel(&amount);
    text->setString((change > 0 ? "+" : "") + FormatGrouped(change));
    text->setColor(change > 0 ? Color3B(140, 190, 30) : Color3B(255, 98, 66));
    text->setAnchor({0, amount.anchor().y});
    text->setPosition(amount.position() + Vec2(amount.boundingBox().width * (1 - amount.anchor().x) + 10, 0));
    text->setOpacity(40);
    amount.parent()->addChild(text, amount.z() + 1);
    text->runAction(easeOut(MoveBy::create(1, Vec2(change > 0 ? -30 : 30, 0)), 1.3f));
    text->runAction(
        Sequence::create({FadeIn::create(0.3f), Delay::create(0.4f), FadeOut::create(0.3f), RemoveSelf::create()}));
    motion::Restart(&amount, motion::After(delay, NumberUp::create(0.5f, int(result - change), int(result))));
}
