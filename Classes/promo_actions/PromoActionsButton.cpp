/*
 * Shows one sale at a time on the home screen, as the controller's action signal tells it to. An
 * action of type Undefined hides the button, the sale already shown only gets its data refreshed,
 * and another sale is swapped in with its picture, time and badge changing one after the other. A
 * timer renews the remaining time each second while a sale is shown, and m_swapping holds that
 * back until the old time has been flipped away.
 */
#include "promo_actions/PromoActionsButton.h"

#include "common/ccb/CCBClass.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "promo_actions/PromoActionsController.h"

using namespace engine;

namespace
{
constexpr const char* c_timer = "promo_actions_button_timer";
constexpr float c_pop = 1.15f;
constexpr float c_flipRate = 0.6283185f;
} // namespace

CCB_CLASS(PromoActionsButton);

void PromoActionsButton::OnLoaded()
{
    // Kept because showBadge moves this node, and a swap that starts in the middle of the slide
    // would otherwise take the shifted place for the right one.
    m_labelsX = m_nodeSaleLabels->position().x;
    m_spriteRays->runAction(RepeatForever::create(RotateBy::create(1, 4)));
    m_taps.onTap = [] {
        if (!tutor::Enabled()) // its locks reach only buttons
            Sl::Get<PromoActionsController>()->OnPromoButtonTouch();
    };
    m_taps.Listen(m_nodeForIcon->parent(), true);
    m_connections.AddConnection(gc()->GetGuiUpdateSignal().Connect([this] { SetSaleText(); }));
    m_connections.AddConnection(Sl::Get<PromoActionsController>()->GetActionSignal().Connect(
        [this](const PromoAction& action) { SetAction(action); }));
    // The button starts hidden and waits for the controller's first signal.
    Deactivate();
}

void PromoActionsButton::SetAction(const PromoAction& action)
{
    if (action.type == PromoAction::Type::Undefined)
        return Deactivate();
    if (action == m_action)
    {
        m_action = action; // the same sale may have got a new end
        return;
    }
    // Made before m_action is changed, so that a sale without a picture leaves the button as it
    // is.
    Sprite* picture = CreatePicture(action);
    if (!picture)
        return;
    m_action = action;
    // The view must come before the time: a swap sets m_swapping, and SetTime then leaves the old
    // sale's time standing until it is flipped.
    UpdateView(picture);
    SetTime();
    if (!isScheduled(c_timer))
        schedule([this](float) { SetTime(); }, c_timer, 1);
}

void PromoActionsButton::Deactivate()
{
    // Without this the same sale, when it comes back, would count as already shown and the button
    // would stay hidden.
    m_action = {};
    unschedule(c_timer);
    setVisible(false);
    m_nodeForIcon->removeAllChildren();
}

void PromoActionsButton::UpdateView(Sprite* picture)
{
    setVisible(true);
    // Just one child means that a picture is settled and can be faded out. In the middle of a swap
    // there are two, and after Deactivate none.
    if (m_nodeForIcon->childCount() == 1)
        return Swap(m_nodeForIcon->children().front().get(), picture);

    // The first picture, or one that comes in the middle of a swap: it must be the one that the time belongs to.
    m_nodeForIcon->removeAllChildren();
    m_nodeForIcon->addChild(picture);
    SetSaleText();
    motion::FadeIn(picture, 0, 0.3f);
    m_nodeForIcon->parent()->setScale(c_pop);
    motion::Restart(m_nodeForIcon->parent(), ScaleTo::create(0.1f, 1));
}

void PromoActionsButton::Swap(Node* old, Sprite* picture)
{
    m_swapping = true;
    // The old picture removes itself after 0.3 seconds, which brings the child count back to one
    // for the next swap.
    motion::Restart(old, Sequence::create(FadeOut::create(0.3f), RemoveSelf::create()));
    m_nodeForIcon->addChild(picture);
    motion::FadeIn(picture, 0.3f, 0.3f);
    motion::Restart(m_nodeForIcon->parent(),
                    Sequence::create(Delay::create(0.25f), ScaleTo::create(0.1f, c_pop), ScaleTo::create(0.1f, 1)));

    const auto showTime = [this] {
        m_swapping = false;
        SetTime();
    };
    // The time changes at 0.35 + 0.2 = 0.55 seconds, at the moment when the label is squeezed to
    // no height, so the player never sees the text jump. It is open again after 0.75.
    motion::Restart(m_labelTime->parent(),
                    Sequence::create(Delay::create(0.35f), easeIn(ScaleTo::create(0.2f, 1, 0), c_flipRate),
                                     Call::create(showTime), easeOut(ScaleTo::create(0.2f, 1), c_flipRate)));

    const auto showBadge = [this] {
        SetSaleText();
        const Vec2 place(m_labelsX, m_nodeSaleLabels->position().y);
        m_nodeSaleLabels->setPositionX(m_labelsX - 5 * utils::GetResolutionScale());
        m_nodeSaleLabels->runAction(MoveTo::create(0.3f, place));
    };
    // The badge is faded out by 0.2 seconds and gets its new text at 0.5, while it is invisible.
    // It then fades in as it slides to its place from slightly further left.
    motion::Restart(m_nodeSaleLabels, Sequence::create(RecursiveFadeTo::create(0.2f, 0), Delay::create(0.3f),
                                                       Call::create(showBadge), RecursiveFadeTo::create(0.4f, 255)));
}

void PromoActionsButton::SetTime()
{
    if (!m_swapping)
        UpdateLabel(m_labelTime, GetTimeText());
}
