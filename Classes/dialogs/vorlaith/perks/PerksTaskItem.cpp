/*
 * Fills one task card of the perk book and answers its taps. SetTask must come first: it stores
 * the page and the task id that the handlers use, and picks the look for a locked, running or done
 * task. Each handler does nothing unless the page is active. Collecting hands the picture over to
 * the page, while following a task or going to the castle closes all dialogs before the action
 * starts.
 */
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/perks/PerksDialogPage.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

using namespace engine;
using std::to_string;
using Status = Lib::PerkTaskState::Status;

CCB_CLASS(PerksTaskItem);

void PerksTaskItem::OnLoaded()
{
    m_progress.Init(m_spriteProgress.GetNode(), m_labelProgress.GetNode());
    m_seal.drop = TapArea::Drop::OnDrag;
    m_seal.onTap = [this] { Turn(); };
    m_seal.Listen(m_nodeIcon.GetNode());
}

void PerksTaskItem::SetTask(PerksDialogPage& page, const Lib::PerkTaskState& state)
{
    const Lib::PerksLib& lib = PerksTable();
    const Lib::PerkTask* task = lib.GetPerkTask(state.id);
    // The passed state may be older than the manager's, so the manager decides whether the task
    // has been farmed.
    const Lib::PerkTaskState* now = Perks().GetTaskState(state.id);
    setVisible(task && now && !now->farmed); // one that is flying to its bookmark is still in the list
    if (!isVisible())
        return;
    m_page = &page;
    m_taskId = state.id;
    m_isCollected = false;
    // Stopping a turn halfway would leave the card squeezed flat, so its scale is put back too.
    m_nodeCard->stopAllActions();
    m_nodeCard->setScale(1);

    const bool isDone = state.status == Status::Done;
    const bool isLocked = state.status == Status::Locked;
    const Lib::PerkTaskTemplate* kind = lib.GetPerkTaskTemplate(task->templateId);
    m_nodeDone->setVisible(isDone);
    m_nodeSpecial->setVisible(state.status == Status::InProgressSpecial);
    // Has to come before the locked case, as it shows the face and the mark that the next lines
    // hide again for a locked task.
    ShowSide(true);
    m_nodeFace->setVisible(!isLocked);
    m_spriteInfo->setVisible(!isLocked);
    m_nodeLocked->setVisible(isLocked);
    m_nodeIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeIcon.GetNode(), GetPerkPicture(task->perk, task->power));
    // The picture is already in place here, which ShowLocked needs in order to grey it. A locked
    // task is not reported as shown.
    if (isLocked)
        return ShowLocked();

    m_labelTitle->setString(tr("T_PERK_TASK_TITLE_" + to_string(state.id)));
    m_labelDescription->setString(GetTaskDescription(*task));
    m_labelBonus->setString(GetTaskBonus(*task));
    m_labelBack->setString(tr("T_PERK_TASK_TEMPLATE_LONG_DESC_" + to_string(task->templateId)));
    m_progress.SetProgress(isDone ? task->progress : state.progress, task->progress);
    ShowButton(m_buttonCollect, isDone);
    ShowButton(m_buttonFollow, !isDone && kind && kind->follow);
    Perks().TaskShown(state.id, task->progress, false, true);
}

void PerksTaskItem::ShowLocked()
{
    renderGrey(m_nodeIcon.GetNode(), true);
    // The text names the next castle level: with a castle of level 4 it asks for 5.
    const int level = Buildings().GetCastleLevel() + 1;
    m_labelLock->setString(tr("T_PERK_TASK_LOCK_CASTLE", level));
}

/// The mark on the seal tells that it turns the card.
void PerksTaskItem::ShowSide(bool front)
{
    m_nodeFace->setVisible(front);
    m_labelBack->setVisible(!front);
    m_spriteInfo->setVisible(front);
    m_spriteBackSide->setVisible(!front);
}

void PerksTaskItem::Turn()
{
    constexpr float c_halfTurn = 0.15f;
    // The action count turns away a second tap during a turn, which would otherwise start a rival
    // scaling of the same card.
    if (!m_page->IsActive() || m_nodeLocked->isVisible() || m_isCollected || m_nodeCard->runningActionCount() > 0)
        return;
    // The sides change places at scale 0, when the card is too flat to be seen; the whole turn
    // takes 0.3 seconds.
    m_nodeCard->runAction(Sequence::create(ScaleTo::create(c_halfTurn, 1, 0),
                                           Call::create([this] { ShowSide(!m_nodeFace->isVisible()); }),
                                           ScaleTo::create(c_halfTurn, 1, 1)));
}

/// The list takes the row away once the picture has arrived.
void PerksTaskItem::OnCollect()
{
    // The flag is set only once the page is found active, so a tap on a resting page does not use
    // up the card. A second tap finds it set and returns; SetTask clears it.
    if (!m_page->IsActive() || std::exchange(m_isCollected, true))
        return;
    const Lib::PerkTask* task = PerksTable().GetPerkTask(m_taskId);
    Sprite* picture = utils::image::CreateSpriteWithId(GetPerkPicture(task->perk, task->power));
    // The flying picture gets the width of the icon: 160 shrinks by 0.5 to fit an icon of 80. Its
    // start is the icon's centre in world coordinates.
    const Size size = m_nodeIcon->contentSize();
    if (picture)
        picture->setScale(size.width / picture->contentSize().width);
    const Vec2 place = m_nodeIcon->toWorld({size.width / 2, size.height / 2});
    setVisible(false);
    m_page->Collect(m_taskId, picture, place);
}

void PerksTaskItem::CloseBook(const char* reason)
{
    gc()->GetStatManager()->Event("PerksDialog", {{"info_action", "close_window"},
                                                  {"info_source", reason},
                                                  {"info_perkTaskId", to_string(m_taskId)},
                                                  {"info_perkTaskProgress", to_string(m_progress.GetPercent())}});
    Dialogs().CloseAllDialogs();
}

void PerksTaskItem::OnFollow()
{
    if (!m_page->IsActive())
        return;
    const Lib::PerksLib& lib = PerksTable();
    // SetTask shows the button just for templates with an action, and this line relies on that.
    // The local shared pointer keeps the action alive while the book closes, and nothing of this
    // card is used afterwards.
    const std::shared_ptr<GuiAction> follow = lib.GetPerkTaskTemplate(lib.GetPerkTask(m_taskId)->templateId)->follow;
    CloseBook("follow");
    follow->DoAction();
}

void PerksTaskItem::ToCastle()
{
    if (!m_page->IsActive())
        return;
    // Built as a local, so that it can run after the dialogs have closed without touching this
    // card.
    UpgradeBuildingAction toCastle;
    toCastle.buildingId = BuildingTypes::c_castle;
    CloseBook("locked");
    toCastle.DoAction();
}
