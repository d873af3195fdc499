/*
 * Animates the citadel's picture for the windows that show it, and runs the notice that the
 * citadel is destroyed. The glow of face and spheres is independent of the hands and sparkles:
 * InfiniteAnimate starts the first, AnimateHands the others, and ResetDed stops only the latter.
 * ResetDed also creates the sparkles, so it has to run before they can be emitted.
 */
#include "dialogs/vorlaith/citadel/CitadelGatesDed.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/citadel/CitadelMotions.h"
#include "dialogs/vorlaith/citadel/CitadelSparkles.h"
#include "engine/action/Ease.h"
#include "utils/Localization.h"

using namespace engine;
using motion::After;

CCB_CLASS(CitadelGatesClosed);

// Defined here because the header only declares CitadelSparkles, while the RefPtr to it needs the
// full type.
CitadelGatesDed::CitadelGatesDed() = default;
CitadelGatesDed::~CitadelGatesDed() = default;

void CitadelGatesDed::ResetDed()
{
    // The hands move by relative steps, so one stopped midway is off its place and must be put
    // back. Only the left one turns, so only its rotation is cleared.
    m_spriteDedHandRight->stopAllActions();
    m_spriteDedHandRight->setPosition(134, 140);
    m_spriteDedHandLeft->stopAllActions();
    m_spriteDedHandLeft->setPosition(-55, 160);
    m_spriteDedHandLeft->setRotation(0);
    if (!m_sparkles)
    {
        m_sparkles = make<CitadelSparkles>();
        m_sparkles->setPosition(1, 120);
        m_nodeDed->addChild(m_sparkles.get());
    }
    m_sparkles->stopAllActions();
}

void CitadelGatesDed::AnimateHands()
{
    constexpr float c_step = 2;
    // Each pair of steps cancels itself out: the right hand goes from (134, 140) to (114, 145) and
    // back in 4 seconds. Starting again without ResetDed would add a second movement to the first.
    m_spriteDedHandRight->runAction(
        RepeatForever::create(Sequence::create(MoveBy::create(c_step, {-20, 5}), MoveBy::create(c_step, {20, -5}))));
    m_spriteDedHandLeft->runAction(RepeatForever::create(
        Sequence::create(Spawn::create(MoveBy::create(c_step, {15, 5}), RotateBy::create(c_step, 2)),
                         Spawn::create(MoveBy::create(c_step, {-15, -5}), RotateBy::create(c_step, -2)))));
    AnimateSparkles();
}

void CitadelGatesDed::AnimateSparkles()
{
    if (!m_sparkles)
        return;
    // The bare pointer is enough, as the action runs on the sparkles themselves and ends with
    // them.
    const auto emit = [sparkles = m_sparkles.get()] { sparkles->Emit(); };
    motion::Restart(m_sparkles.get(), RepeatForever::create(Sequence::create(Call::create(emit), Delay::create(4))));
}

void CitadelGatesDed::InfiniteAnimate()
{
    constexpr float c_breath = 2.2f;
    float start = 0;
    // One round takes 2.2 + 2.2 + 8 = 12.4 seconds. The spheres glow from 0 to 4.4, 4 to 8.4 and 8
    // to 12.4, so each takes over from the last and the first follows the third.
    for (Sprite* sphere : {m_spriteDedSphere1.GetNode(), m_spriteDedSphere2.GetNode(), m_spriteDedSphere3.GetNode()})
    {
        sphere->stopAllActions();
        sphere->setOpacity(0);
        // Started by a callback, so that the initial delay isn't repeated with every round.
        const auto glow = [sphere] {
            sphere->runAction(RepeatForever::create(
                Sequence::create(FadeTo::create(c_breath, 200), FadeTo::create(c_breath, 0), Delay::create(8))));
        };
        sphere->runAction(After(start, glow));
        start += 4;
    }
    motion::Restart(m_spriteDedFace, RepeatForever::create(Sequence::create(FadeOut::create(2), FadeIn::create(2))));
}

void CitadelGatesClosed::OnLoaded()
{
    m_labelTitle->setString(tr("T_CITADEL_IS_DESTROYED"));
    m_labelText->setString(tr("T_PORTAL_WILL_OPEN"));
    UpdateLabel(m_labelButton, tr("T_OK"));
    utils::sound::PlayOpenSound();
}

void CitadelGatesClosed::OnAdded()
{
    InfiniteAnimate();
    SetIsDialog();
    AddDelegateWithCloseWide();

    motion::FadeIn(m_layerBg, 0, 0.5f, m_layerBg->opacity());
    // The target scale is read before the picture is shrunk to 0.1; the other way round it would
    // not grow.
    Action* grow = ScaleTo::create(0.3f, m_nodeDed->scaleX(), m_nodeDed->scaleY());
    m_nodeDed->setScale(0.1f);
    m_nodeDed->setVisible(false);
    m_nodeDed->runAction(
        Sequence::create(Delay::create(0.5f), Show::create(), easeElasticOut(grow, citadel::c_elasticPeriod)));
    citadel::PopIn(m_labelTitle, 3, 0.8f);
    citadel::PopIn(m_labelText, 3, 0.9f);
    citadel::RiseFrom(m_nodeButton, -40 * utils::GetResolutionScale(), 1.4f);
    citadel::ShowAfter(m_buttonClose, 1.4f);
}

void CitadelGatesClosed::OnCloseInternal()
{
    utils::sound::PlayCloseSound();
}

void CitadelGatesClosed::OnButton()
{
    Close();
}
