/*
 * Builds a task's card and plays the moment it turns to done. A card is filled once, at creation:
 * the given state, the tables and the player's progress decide its picture, points and bar. From
 * then on the state node holds how it looks, and the popup's text and the unseen check read it
 * back from there.
 */
#include "battle_pass/windows/BattlePassTaskItem.h"

#include "battle_pass/windows/BattlePassPopup.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "game_logic/perks/PerksManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

using namespace battle_pass;

static const CCBClass<BattlePassTaskItem> s_item("TaskItem");

namespace
{
constexpr int c_turned = 15; // the state that ends the turning over
constexpr const char* c_waitPicture = "BattleTaskImages/BattleTaskWait.png";
} // namespace

BattlePassTaskItem* BattlePassTaskItem::CreateItem(int value, State state)
{
    auto* item = Dialogs().CreatePart<BattlePassTaskItem>(Model("BattlePassTasks"), "TaskItem");
    if (item)
        item->SetData(value, state);
    return item;
}

// A locked place takes its points straight from the value and keeps template 0 and a progress of 0
// / 0. A task that isn't found leaves the card as its model made it, yet CreateItem still returns
// it.
void BattlePassTaskItem::SetData(int value, State state)
{
    if (state == State::Locked)
        m_score = value;
    else if (!SetTask(value, state))
        return;
    m_stateNode->SetState(int(state));
    const Lib::PerkTaskTemplate* kind = PerksTable().GetPerkTaskTemplate(m_templateId);
    const std::string picture = kind && kind->asset >= 1
                                    ? "BattleTaskImages/BattleTaskTemplate_" + std::to_string(kind->asset) + ".png"
                                    : c_waitPicture;
    InstallSprite(m_nodeForIcon.GetNode(), utils::image::CreateSpriteWithId(picture));
    m_labelTaskScore->setString(FormatGrouped(m_score));
    ShowProgress();
}

bool BattlePassTaskItem::SetTask(int taskId, State& state)
{
    const Lib::PerkTaskState* progress = Perks().GetTaskState(taskId);
    const Lib::PerkTask* task = PerksTable().GetPerkTask(taskId);
    if (!QX_ASSERT(progress && task, "Broken bp perk tast(%d)", taskId))
        return false;
    // Overrules the state asked for, so callers can pass Active for a task that was finished but
    // not seen.
    if (progress->IsFinished() && progress->clientData < 1)
        state = State::UnseenCompleted;
    m_score = task->value;
    m_templateId = task->templateId;
    m_max = task->progress;
    // Progress past the goal is cut: 12 of 10 shows as 10 / 10, and the bar stays within its
    // background.
    m_current = std::min(progress->progress, m_max);
    return true;
}

void BattlePassTaskItem::ShowProgress()
{
    constexpr int64_t c_mostCounted = 999;
    constexpr float c_leastShown = 0.05f;
    // The goal alone picks the format, so both numbers match: 20 / 999 is written out, while a
    // goal of 1000 puts both in the short form.
    m_labelTaskProgress->setString(m_max <= c_mostCounted ? std::to_string(m_current) + " / " + std::to_string(m_max)
                                                          : FormatShortK(m_current) + " / " + FormatShortK(m_max));
    const float share = m_max > 0 ? float(m_current) / float(m_max) : 0;
    // Below a twentieth the bar hides: 4 of 100 shows none.
    m_spriteTaskProgress->setVisible(share >= c_leastShown);
    m_spriteTaskProgress->setPreferredSize({share * m_spriteTaskBG->contentSize().width * m_spriteTaskBG->scaleX(),
                                            m_spriteTaskProgress->contentSize().height});
}

void BattlePassTaskItem::FillPopup(BattlePassPopup& popup)
{
    std::string text = tr("T_PERK_TASK_LOCKED_DESC");
    if (m_stateNode->GetState() != int(State::Locked))
    {
        const std::string key = "T_PERK_TASK_TEMPLATE_DESC_" + std::to_string(m_templateId);
        text = Localization::Current()->HasText(key)
                   ? utils::string::replace(replace3End(tr(key), m_max), "%param%", FormatShortK(m_max))
                   : "";
    }
    popup.SetTaskData(text, m_score, m_current, m_max, this);
}

bool BattlePassTaskItem::IsTouchInside(const engine::Touch* touch) const
{
    return IsTouchInBB(touch, m_nodeSize.GetNode());
}

void BattlePassTaskItem::SetCompleted()
{
    // Jumps to the state in which the turning ends, 15, and not to Completed, 16.
    m_stateNode->SetState(c_turned);
}

void BattlePassTaskItem::PlayCompleteAnim(float delay)
{
    // The card stays UnseenCompleted until the delay is over; sound and turning then start
    // together.
    scheduleOnce(
        [this](float) {
            SoundHelper::GetDension()->PlaySound("sound/perks_page.mp3");
            m_stateNode->Play(int(State::UnseenCompleted), c_turned, false, c_frameRate);
        },
        delay, "PCAD");
}

void BattlePassTaskItem::FarmResourcesAnim(float delay)
{
    FlyPoints(*m_nodeForAnim, m_score, delay);
}
