/*
 * Runs one slot of the army before a battle: shows it as locked, for sale, empty or filled, and
 * turns taps into choosing, emptying or buying. UpdateViewStates derives the look from the lock,
 * the pack and the selection, so it has to follow a change of any of them. SetSlot must have given
 * kind and order before the lock means anything, and the map id has to be there before SetPack.
 * The callbacks report to the pane, which deselects the other slots.
 */
#include "Crusade/raid/CrusadeDeployPreBattleItem.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "common/ccb/CCBClass.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"

#include "schemas/crusadeMaps_generated.h"

using namespace engine;

CCB_CLASS(CrusadeDeployPreBattleItem);

namespace
{
/// Of the layer that shows why there is no pack.
enum Sign
{
    NoSign,
    Empty,
    ForSale,
    Locked,
    TakeOut
};

// Null as well while there is no current event; SetPack then leaves the slot empty.
const Lib::CrusadeMap::Pack* FindPack(int mapId, Lib::CrusadeLib::SlotType type, int packId)
{
    const int eventId = Voyage().GetCurrentEventId();
    return eventId > 0 ? CrusadeTable().GetPack(eventId, mapId, type, packId) : nullptr;
}
} // namespace

void CrusadeDeployPreBattleItem::OnLoaded()
{
    CrusadeDeployItemView::OnLoaded();
    m_spriteFlash->setVisible(false);
}

void CrusadeDeployPreBattleItem::SetSlot(SlotType type, int order)
{
    m_type = type;
    m_order = order;
    UpdateLockState();
}

// With 2 unlocked slots of a kind, orders 1 and 2 are open, 3 is the one for sale, and 4 is locked
// without a price.
bool CrusadeDeployPreBattleItem::IsLocked() const
{
    return Voyage().GetUnlockedSlots(m_type) < m_order;
}

bool CrusadeDeployPreBattleItem::IsFirstLocked() const
{
    return Voyage().GetUnlockedSlots(m_type) + 1 == m_order;
}

// How it looks

void CrusadeDeployPreBattleItem::UpdateLockState()
{
    if (!Voyage().IsActive())
        return;
    const CostPair price = IsFirstLocked() ? Voyage().GetSlotUnlockCost(m_type) : CostPair();
    SetUnlockCost(price);
    // HasCost is asked too, because slots that aren't for sale have an empty price and must not
    // flash.
    const bool isAffordable = price.HasCost() && Resources().CheckResources(price);
    // The pane calls this at each change of resources, so a flash that already plays is left
    // alone; otherwise it would jump back to its start each time.
    if (!isAffordable)
        m_stateFlash->SetState(0);
    else if (!m_stateFlash->IsPlaying())
        m_stateFlash->Play(0, RSX::StateNode::c_lastState, true, 30);
    UpdateViewStates();
}

void CrusadeDeployPreBattleItem::UpdateViewStates()
{
    // State 0 is for a filled slot, followed by a pair for each kind, empty and locked: a kind
    // with the value 1 has 3 for empty and 4 for locked.
    const int empty = 1 + 2 * int(m_type);
    SetIconState(IsLocked() ? empty + 1 : m_packId ? 0 : empty);
    SetSignState(IsLocked() ? IsFirstLocked() ? ForSale : Locked : !m_packId ? Empty : IsSelected() ? TakeOut : NoSign);
}

void CrusadeDeployPreBattleItem::UpdateTutorState()
{
    const bool isWanted = m_type == SlotType::Unit && !IsLocked() && !m_packId;
    (isWanted && !Crusade::IsTutorStepCompleted(Crusade::FirstBattle) ? Crusade::SetBlinking
                                                                      : Crusade::SetUnblinking)(this);
}

void CrusadeDeployPreBattleItem::FlashIfEmpty()
{
    // A visible sprite means that a flash is still running; Hide at the end of the sequence makes
    // the next one possible.
    if (m_spriteFlash->isVisible() || IsLocked() || m_packId)
        return;
    m_spriteFlash->setVisible(true);
    m_spriteFlash->setOpacity(0);
    // ShowUnlocked leaves the sprite at 1.4 of its size.
    m_spriteFlash->setScale(1);
    const auto flash = [] { return Sequence::create(FadeTo::create(0.06f, 128), FadeTo::create(0.15f, 0)); };
    m_spriteFlash->runAction(Sequence::create(flash(), flash(), flash(), Hide::create()));
}

// Its pack

void CrusadeDeployPreBattleItem::SetPack(int packId)
{
    const auto* pack = packId > 0 ? FindPack(m_mapId, m_type, packId) : nullptr;
    m_packId = pack ? packId : 0;
    if (pack)
    {
        SetAsset(ArmyTile::GetAsset(packId, m_type == SlotType::Spell));
        SetAmount(pack->amount());
    }
    UpdateViewStates();
    UpdateTutorState();
}

ResourceMap CrusadeDeployPreBattleItem::GetCost() const
{
    const auto* pack = m_packId ? FindPack(m_mapId, m_type, m_packId) : nullptr;
    return utils::gift::ResourceMapFromFlat(pack ? pack->cost() : nullptr);
}

// Taps

void CrusadeDeployPreBattleItem::Select(bool selected)
{
    SetSelected(selected);
    UpdateViewStates();
    // Deselecting is silent: no sound and no callback.
    if (!selected)
        return;
    utils::sound::PlayClickSound();
    onSelected();
}

/// The first tap chooses the slot, the second takes its pack out.
void CrusadeDeployPreBattleItem::OnItem()
{
    if (IsLocked())
    {
        Select(true);
        return AskToUnlock();
    }
    // An open slot that is selected shows Empty or TakeOut, so its second tap gets past this line.
    // If there was no pack in it, the tap in effect just ends the choice.
    if (!IsSelected() || GetSignState() == NoSign)
        return Select(true);
    SetPack(0);
    utils::sound::PlayClickSound();
    onEmptied();
}

void CrusadeDeployPreBattleItem::AskToUnlock()
{
    if (!Voyage().IsActive())
        return;
    if (IsFirstLocked())
        return OfferSlot();
    gc()->AddNotification(tr("T_CRUSADE_UNLOCK_PREVIOUS_SLOT"));
    // No dialog is open here whose closing could end the choice, so a timer does it.
    scheduleOnce([this](float) { Select(false); }, 0.2f, "crusade_deploy_item_unselect");
}

void CrusadeDeployPreBattleItem::OfferSlot()
{
    const RefPtr<CrusadeDeployPreBattleItem> kept(this); // the scene may go first
    const std::string title = tr("T_CRUSADE_UNLOCK_SLOT");
    const CostPair price = Voyage().GetSlotUnlockCost(m_type);
    if (!Resources().CheckResources(price))
    {
        SmallDialog* refusal = SmallDialog::CreateForMessage(title, tr("T_CRUSADE_NOT_ENOUGH_RESOURCES"));
        // Without a dialog there is no closed callback to wait for, so the choice ends at once.
        if (!refusal)
            return Select(false);
        refusal->SetClosedCallback([kept] { kept->Select(false); });
        Dialogs().PushDialog(refusal);
        return;
    }
    const auto open = [kept] {
        if (Voyage().UnlockSlot(kept->m_type))
            kept->ShowUnlocked();
    };
    const Question question{.title = title,
                            .message = tr("T_CRUSADE_UNLOCK_SLOT_SURE"),
                            .yes = tr("T_OPEN"),
                            .price = utils::gift::ResourceMapFromPair(price),
                            .onYes = open,
                            .onNo = [kept] { kept->Select(false); }};
    if (!question.Ask())
        Select(false);
}

void CrusadeDeployPreBattleItem::ShowUnlocked()
{
    SoundHelper::GetDension()->PlaySound("sound/Dialog/TavernDialog/soldout.mp3");
    m_spriteFlash->setVisible(true);
    m_spriteFlash->setOpacity(0);
    m_spriteFlash->setScale(1);
    m_spriteFlash->runAction(Sequence::create(
        {FadeTo::create(0.2f, 255),
         Spawn::create(easeOut(ScaleTo::create(0.2f, 1.4f), 0.7853982f), easeOut(FadeTo::create(0.2f, 0), 0.7853982f)),
         Hide::create()}));
    // The slot was chosen while it was still locked. Selecting it again redraws its sign and sends
    // the pane's selection signal once more, now that the purchase has gone through.
    Select(true);
}
