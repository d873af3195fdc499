#include "dialogs/vorlaith/army/ArmyQueueItem.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"
#include "game_logic/army/ArmyManager.h"
#include "utils/TextValues.h"

using namespace army_gui;
using engine::Event;
using engine::Touch;

CCB_CLASS(ArmyQueueItem);

namespace
{
constexpr const char* c_progressTimer = "progress";
constexpr float c_progressInterval = 0.25f;
constexpr float c_holdInterval = 0.5f;
constexpr float c_pressedScale = 1.1f;
} // namespace

ArmyQueueItem* ArmyQueueItem::create()
{
    return Dialogs().CreateFromModel<ArmyQueueItem>("Dialogs/TwoArmies/ArmyQueueItem.rsa", "ArmyQueueItem", c_sheet);
}

void ArmyQueueItem::OnLoaded()
{
    m_progressRect = m_spriteProgress->textureRect();
    m_tooltip->setVisible(false);
    engine::OneByOneListener& listener = m_touches.Add(*m_spriteMinus, true);
    listener.began = [this](Touch* touch, Event*) { return OnTouchDown(touch); };
    listener.moved = [this](Touch* touch, Event*) {
        if (!IsTouchInBB(touch, this))
            Release();
    };
    listener.ended = listener.cancelled = [this](Touch*, Event*) { Release(); };
}

void ArmyQueueItem::Fill(State state, int typeId, bool isSpell, CurrentArmy army)
{
    Release();
    m_typeId = typeId;
    m_isSpell = isSpell;
    m_army = std::move(army);
    m_nodeForIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), IconId(typeId, isSpell));
    SetState(state);

    const auto update = state == InArmy ? &ArmyQueueItem::UpdateAmount : &ArmyQueueItem::UpdateReplenishAmount;
    m_armyConnection = Armies().GetItemChangedConnection().Connect([this, update](int number, bool spell, int type) {
        if (number == *m_army && spell == m_isSpell && type == m_typeId)
            (this->*update)();
    });
    (this->*update)();
}

void ArmyQueueItem::SetEmpty(bool replenish)
{
    Release();
    m_armyConnection.Disconnect();
    SetState(replenish ? EmptyMissing : EmptyInArmy);
}

void ArmyQueueItem::SetState(State state)
{
    m_state = state;
    m_stateNode->SetState(state);
    ShowProgress(false);
    unschedule(c_progressTimer);
}

/// Shows the progress in place of the amount, which the progress tells too.
void ArmyQueueItem::ShowProgress(bool show)
{
    m_nodeProgress->setVisible(show);
    m_labelAmount->setVisible(!show);
}

const ArmyItemInfo& ArmyQueueItem::Counts() const
{
    return Armies().GetArmy(*m_army).GetTypeInfo(m_isSpell).Get(m_typeId);
}

void ArmyQueueItem::SetMinusVisible(bool visible)
{
    m_spriteMinus->setVisible(visible && MayShow(m_state == InArmy ? "ItemCancel" : "ItemCancelReplenish"));
}

void ArmyQueueItem::UpdateAmount()
{
    const ArmyItemInfo& item = Counts();
    m_labelAmount->SetText(std::to_string(item.ready) + "x");
    m_tooltip->SetString(tr("T_ARMY_ITEMS_LEFT", item.count));
    ShowProgress(item.Queued() > 0);
    m_labelProgress->SetText(std::to_string(item.ready) + "/" + std::to_string(item.count));
    UpdateProgressBar();
    if (item.Queued() > 0 && Armies().GetActiveItemId(*m_army, m_isSpell) == m_typeId)
        schedule([this](float) { UpdateProgressBar(); }, c_progressTimer, c_progressInterval);
    else
        unschedule(c_progressTimer);
}

void ArmyQueueItem::UpdateReplenishAmount()
{
    m_labelAmount->SetText("x" + std::to_string(Counts().missing));
    m_tooltip->SetString(tr("T_ARMY_ITEMS_LEFT", Counts().missing));
}

/// The bar is cut off, not squeezed.
void ArmyQueueItem::UpdateProgressBar()
{
    const bool isActive = Armies().GetActiveItemId(*m_army, m_isSpell) == m_typeId;
    engine::Rect part = m_progressRect;
    part.width *= isActive ? Armies().GetActiveItemProgress(*m_army, m_isSpell) : 0;
    m_spriteProgress->setTextureRect(part);
}

bool ArmyQueueItem::OnTouchDown(Touch* touch)
{
    if (m_hold.IsRunning() || !m_spriteMinus->isVisibleOnStage() || !IsTouchInBB(touch, this) || !Minus())
        return false;
    if (!m_minusTried)
    {
        // That was the last one: the place shows something else now, which the finger didn't mean.
        engine::TouchDispatcher::instance().breakQuickTaps();
        return true;
    }

    utils::sound::PlayClickSound();
    m_spriteMinus->setScale(c_pressedScale);
    m_tooltip->setVisible(true);
    m_raised = parent() ? int(parent()->childCount()) : 0; // its tooltip reaches over the next place
    setZ(z() + m_raised);
    m_hold.Start(c_holdInterval, [this] { UpdateMinus(); });
    return true;
}

bool ArmyQueueItem::Minus()
{
    if (m_state != InArmy && m_state != Missing)
        return false;
    m_minusTried = true;
    const auto remove = m_state == InArmy ? &ArmyManager::Remove : &ArmyManager::RemoveReplenish;
    return (Armies().*remove)(*m_army, m_typeId, m_isSpell) == ArmyManager::Status::Ok;
}

void ArmyQueueItem::UpdateMinus()
{
    if (!Minus())
        SetEmpty(m_state == Missing);
}

void ArmyQueueItem::Release()
{
    m_hold.Stop();
    m_spriteMinus->setScale(1);
    m_tooltip->setVisible(false);
    setZ(z() - std::exchange(m_raised, 0));
    if (!std::exchange(m_minusTried, false))
        return;
    utils::sound::PlayClickSound();
    Armies().Flush();
}
