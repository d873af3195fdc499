/*
 * Turns queued perk task ids into panels that slide in, wait and slide out again. A queued entry
 * holds just the signed id; state and design data are looked up when the panel is created, so an
 * entry that is out of date by then yields none. SetTask fills the panel, then OnAdded places it
 * and starts the slide and the timer. Timer and close button meet in Dismiss.
 */
#include "dialogs/vorlaith/perks/PerksPopup.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/perks/PerksDialog.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/perks/PerksManager.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <cstdlib>
#include <numbers>

using namespace engine;
using std::to_string;
using Status = Lib::PerkTaskState::Status;

CCB_CLASS(PerksPopup);

namespace
{
void Report(const char* action, int taskId, StatManager::Parameters more = {})
{
    more.insert({{"info_action", action}, {"info_perkTaskId", to_string(taskId)}});
    gc()->GetStatManager()->Event("PerksPopup", more);
}

class PerksDialogPopup final : public DialogPopup
{
public:
    explicit PerksDialogPopup(int popupId) : m_popupId(popupId) {}
    // The sign picks the priority: 5 gives 1, while -5 and 0 give 2. CreatePopup takes the
    // absolute value, so 5 and -5 mean the same task.
    int GetPriority() const override { return m_popupId > 0 ? 1 : 2; }

    CCBLayer* CreatePopup() const override
    {
        PerksManager& perks = Perks();
        const Lib::PerksLib& lib = PerksTable();
        const int taskId = std::abs(m_popupId);
        const Lib::PerkTaskState* state = perks.GetTaskState(taskId);
        const Lib::PerkTask* task = lib.GetPerkTask(taskId);
        // The manager is asked with the signed id, the lookups with the plain one. The comparisons
        // rest on the order of the Status values.
        if (!perks.ShouldShowPopup(m_popupId) || !state || !task || state->status < Status::InProgress ||
            state->status > Status::Done)
            return nullptr;
        perks.TaskShown(taskId, task->progress, true, true);
        if (lib.GetPopupConfig().direction < Lib::PerkPopupConfig::Direction::X)
            return nullptr;
        auto* popup = Dialogs().Create<PerksPopup>("perks_popup.ccbi");
        if (popup)
            popup->SetTask(*state, *task);
        return popup;
    }

private:
    int m_popupId;
};
} // namespace

void PerksPopup::PushPopup(int popupId)
{
    Dialogs().PushPopup(std::make_shared<PerksDialogPopup>(popupId));
}

void PerksPopup::PushAllPopups()
{
    for (const int id : Perks().GetPopupsQueue())
        PushPopup(id);
}

void PerksPopup::OnLoaded()
{
    m_progress.Init(m_spriteProgress.GetNode(), m_labelProgress.GetNode());
}

void PerksPopup::SetTask(const Lib::PerkTaskState& state, const Lib::PerkTask& task)
{
    const bool isDone = state.status == Status::Done;
    const Lib::PerkDescription* perk = PerksTable().GetPerkDescription(task.perk);
    m_taskId = state.id;
    m_tab = perk ? perk->tab : 1;
    m_labelTitle->setString(tr("T_PERK_TASK_TITLE_" + to_string(state.id)));
    m_labelDescription->setString(isDone ? GetTaskBonus(task) : GetTaskDescription(task));
    m_spriteDone->setVisible(isDone);
    m_nodeProgress->setVisible(!isDone);
    // For a done task the goal replaces the stored progress, so the percentage reported at the end
    // is that of a full bar, though the bar is hidden.
    m_progress.SetProgress(isDone ? task.progress : state.progress, task.progress, true);
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), GetPerkPicture(task.perk, task.power));
    Report("show_window", m_taskId, {{"info_perkTaskProgress", to_string(m_progress.GetPercent())}});
}

void PerksPopup::OnCloseInternal()
{
    Report("close_window", m_taskId, {{"info_silent", "false"}});
}

/// Slides the panel from the nearest edge to where the design data wants it. Distances below 0 count from the right or
/// upper edge.
void PerksPopup::OnAdded()
{
    constexpr float c_slide = 0.7f; // seconds
    const Lib::PerksLib& lib = PerksTable();
    const Lib::PerkPopupConfig& config = lib.GetPopupConfig();
    const Size screen = contentSize();
    const Size panel = m_nodeContent->contentSize();
    const auto place = [](float distance, float room) { return distance < 0 ? room + distance : distance; };
    const float unit = Reader::resolutionScale;
    // posX is a percentage of the screen or a length in design units, posY is such a length in
    // both cases. On a screen 1000 wide, 30 percent rests at 300 and -30 at 700.
    const Vec2 rest(place(float(config.posX) * (config.percentX ? screen.width / 100 : unit), screen.width),
                    place(float(config.posY) * unit, screen.height));
    m_outside = rest;
    // One axis alone leaves the resting place, so the panel moves in straight. With a negative
    // posX the anchor is the right edge: a panel 300 wide gets x 1300 on a screen of 1000 and so
    // starts just outside. A percentage anchors the centre, half a panel further out.
    if (config.direction == Lib::PerkPopupConfig::Direction::X)
        m_outside.x = config.posX < 0 ? screen.width + panel.width : -panel.width;
    else
        m_outside.y = config.posY < 0 ? screen.height + panel.height : -panel.height;

    m_nodeContent->setAnchor({config.percentX ? 0.5f : float(config.posX < 0), float(config.posY < 0)});
    m_nodeContent->setPosition(m_outside);
    m_nodeContent->runAction(easeElasticOut(MoveTo::create(c_slide, rest), std::numbers::pi_v<float> / 5));
    // The timer starts together with the slide, so the slide's time is added to leave the whole
    // timeout for the panel at rest.
    runAction(motion::After(lib.GetPopupTimeout() + c_slide, [this] { Dismiss(); }));
    m_tap.onTap = [this] { OpenBook(); };
    m_tap.Listen(m_nodeContent.GetNode(), true);
    SoundHelper::GetDension()->PlaySound("sound/popup_open.mp3");
}

void PerksPopup::OpenBook()
{
    Report("popup_click", m_taskId);
    PerksDialog::ShowDialog("popup", m_tab, m_taskId);
}

// Stopping the layer's actions ends the timer, so closing by hand brings no second dismissal. The
// tap is cleared to keep a leaving panel from opening the book.
void PerksPopup::Dismiss()
{
    stopAllActions();
    m_tap.onTap = {};
    motion::Restart(m_nodeContent,
                    Sequence::create(easeBackIn(MoveTo::create(0.5f, m_outside)), Call::create([this] { Close(); })));
}

void PerksPopup::OnClose()
{
    Dismiss();
}
