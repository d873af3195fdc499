// In a crusade the stop button gives way to two others: end the battle, and try again.

#include "Crusade/CrusadeManager.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/battle/BattleGuiLayer.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Price.h"
#include "engine/input/Listener.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/PromoEvents.h"
#include "haxe/IBattleWrapper.h"
#include "promo_actions/PromoActionsManager.h"
#include "utils/Localization.h"

using namespace engine;

namespace
{
// Serves both as the length of a slide and as the wait before the opposite one, so that one group
// has left when the other starts to move.
constexpr float c_slide = 0.15f; // seconds

void SlideOut(motion::Target buttons, const Vec2& to, float duration)
{
    motion::Restart(buttons, Sequence::create(easeIn(MoveTo::create(duration, to), 3), Hide::create()));
}

void SlideIn(motion::Target buttons, const Vec2& to, float delay)
{
    // SlideOut ends by hiding its node, so the node must be made visible again before it can be
    // seen moving.
    buttons->setVisible(true);
    motion::Restart(buttons, motion::After(delay, easeOut(MoveTo::create(c_slide, to), 3)));
}
} // namespace

void BattleGuiLayer::OfferExtraButtons()
{
    const EventScheduleInfo* event = PromoCalendar().GetCurrentEvent("crusade");
    m_extraOffered = event && event->eventId > 0;
    if (!m_extraOffered)
        return;
    m_extraDeadline = event->end;

    Node* onTop = Node::create();
    addChild(onTop);
    // A touch outside the two buttons puts them away. Returning false declines the touch, so this
    // node takes no further part in it.
    m_touches.Add(*onTop, false).began = [this](Touch* touch, Event*) {
        if (!IsTouched(m_nodeExtraButtons.GetNode(), touch))
            AnimateHideExtra();
        return false;
    };
}

void BattleGuiLayer::CheckTimeout()
{
    if (!m_extraOffered || gc()->GetTimeLeft(m_extraDeadline) > 0)
        return;
    // Has to come before the flag is cleared: AreExtraButtonsOut needs m_extraOffered, and without
    // it the hiding would return early and leave the stop button disabled.
    AnimateHideExtra();
    m_extraOffered = false;
}

bool BattleGuiLayer::AreExtraButtonsOut() const
{
    // There is no separate flag: the disabled stop button stands for "out", so showing and hiding
    // must switch it together with the slides.
    return m_extraOffered && !m_finishConfirmed && !m_stopControl->isEnabled();
}

void BattleGuiLayer::EnableExtraButtons(bool enable)
{
    m_buttonExtra1->setEnabled(enable);
    m_buttonExtra2->setEnabled(enable);
}

void BattleGuiLayer::AnimateShowExtra()
{
    if (AreExtraButtonsOut())
        return;
    utils::sound::PlayClickSound();
    m_stopControl->setEnabled(false);
    EnableExtraButtons(true);
    ShowPrice(m_nodeRetryPrice.GetNode(), {{c_resourceGold, ChangeSceneManager::GetPayableBattlePrice()}});
    SlideOut(m_nodeStop, StopPlace(true), c_slide);
    SlideIn(m_nodeExtraButtons, StopPlace(false), c_slide);
}

void BattleGuiLayer::AnimateHideExtra()
{
    if (!AreExtraButtonsOut())
        return;
    utils::sound::PlayCloseSound();
    m_stopControl->setEnabled(true);
    EnableExtraButtons(false);
    // The stop button counts as gone at nine tenths of its height above its base. With a base of
    // 20 and a height of 100 that is from 110 on. Below that the extra buttons are still waiting
    // to come in, so both motions shrink to 0.01 seconds and the stop button turns back almost at
    // once.
    const bool isStopGone = m_nodeStop->positionY() - m_stopBaseY >= 0.9f * m_nodeStop->contentSize().height;
    const float change = isStopGone ? c_slide : 0.01f;
    SlideOut(m_nodeExtraButtons, StopPlace(true), change);
    SlideIn(m_nodeStop, StopPlace(false), change);
}

/// Ends the battle. When it has brought nothing there is no result to show.
void BattleGuiLayer::OnExtra1()
{
    if (m_finishConfirmed || m_battle->IsFinished())
        return;
    utils::sound::PlayCloseSound();
    const CrusadeManager& crusade = Voyage();
    if (!m_looted && crusade.IsActive())
        m_ignoreFinish = Scenes().OpenCrusadeVisitMap(crusade.GetLastBattleMapId(), false, false);
    ConfirmedFinish();
}

/// Attacks the same island again, with the same army.
void BattleGuiLayer::OnExtra2()
{
    if (m_finishConfirmed || m_battle->IsFinished())
        return;
    utils::sound::PlayCloseSound();
    CrusadeManager& crusade = Voyage();
    const int mapId = crusade.GetLastBattleMapId();
    // Without a clan the portal island can't be attacked again, so the current battle goes on and
    // the buttons slide back.
    if (mapId == crusade.GetNextPortalMap() && !gc()->GetGameInfo().IsInClan())
    {
        gc()->AddNotification(tr("CRUSADE_PORTAL_NO_CLAN"));
        return AnimateHideExtra();
    }
    m_ignoreFinish = crusade.StartBattle(mapId, crusade.GetLastBattlePacks());
    if (m_ignoreFinish)
        m_refusalConnection = gc()->GetCantStartBattle().Connect([this] { OnNextBattleRefused(); });
    ConfirmedFinish();
}

/// This battle then ends as any other.
void BattleGuiLayer::OnNextBattleRefused()
{
    // The exchange clears the flag, so a second refusal does nothing. If the battle is already
    // completed, its end passed while the flag was set and the dialog is opened here.
    if (std::exchange(m_ignoreFinish, false) && m_battle->IsCompleted())
        ShowEndBattleDialog();
}
