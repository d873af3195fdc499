/*
 * Lays the task cards out as a strip and keeps track of those done unseen. A change of day or week
 * rebuilds it from the tables and the player's progress, and its width follows from where the last
 * group ends. The item lists only point at cards that hang in the node tree, so they are emptied
 * before the cards are removed. Cards leave the unseen list when scrolling brings them into view
 * or when they are reset, so whatever needs the full list has to run first.
 */
#include "battle_pass/windows/BattlePassTasksScroll.h"

#include "battle_pass/BattlePassManager.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/perks/PerksManager.h"
#include "utils/Localization.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using namespace battle_pass;
using engine::Label;
using engine::Node;
using State = BattlePassTaskItem::State;

static const CCBClass<BattlePassTasksScroll> s_list("TasksScroll");
static const CCBClass<BattlePassTasksScroll::NextBlock> s_nextBlock("NextBlock");

namespace
{
constexpr float c_gap = 20;
// The last week that gets a block, not the number of blocks.
constexpr int c_previewedWeeks = 4;

int ValueOf(int taskId)
{
    const Lib::PerkTask* task = PerksTable().GetPerkTask(taskId);
    return task ? task->value : 0;
}

const Lib::PerkTaskState* StateOf(int taskId)
{
    return Perks().GetTaskState(taskId);
}

// A finished task that wasn't seen doesn't pass, so its card stays among the active ones and can
// turn over there.
bool IsSeenDone(const Lib::PerkTaskState& task)
{
    return task.IsFinished() && task.clientData >= 1;
}

/// In two lines, column by column. Gives its right edge.
float Place(BattlePassTaskItem& item, Node& holder)
{
    // Counted before the card is added: the first four go to column 0 top, column 0 below, column
    // 1 top and column 1 below. The holder must hold nothing but cards.
    const auto count = int(holder.childCount());
    const engine::Size size = item.GetSize();
    item.setPosition(size.width * float(count / 2), -size.height * float(count % 2));
    holder.addChild(&item);
    return item.positionX() + size.width;
}

float RightOf(const Label& title)
{
    return title.positionX() + WidthOf(title);
}

/// The clock and the time stand behind the title.
void PlaceTime(const Label& title, Node& clock, Label& time)
{
    // A title ending at 100 with a clock 30 wide puts the clock at 140 and the time at 160.
    clock.setPositionX(RightOf(title) + clock.contentSize().width * clock.scaleX() + c_gap / 2);
    time.setPositionX(clock.positionX() + c_gap);
}

std::string TimeUntil(int64_t moment)
{
    return utils::timeFormat::formatTime(std::max<int64_t>(gc()->GetTimeLeft(moment), 0));
}
} // namespace

BattlePassTasksScroll* BattlePassTasksScroll::Create(float width)
{
    auto* list = Dialogs().CreatePart<BattlePassTasksScroll>(Model("BattlePassTasksScroll"), "TasksScroll");
    if (list)
        list->m_width = width;
    return list;
}

void BattlePassTasksScroll::OnLoaded()
{
    m_labelDailyTasksTitle->setString(tr("T_BATTLEPASS_DAILY_EXPIRE"));
    m_labelActiveTasksTitle->setString(tr("T_BATTLEPASS_ACTIVE_TASKS"));
    m_labelCompletedTasksTitle->setString(tr("T_BATTLEPASS_COMPLETED_TASKS"));
    PlaceTime(*m_labelDailyTasksTitle, *m_spriteDailyTasksClock, *m_labelDailyTasksTime);
    OnDateUpdate();
    m_dateConnection = BattlePass().GetDateUpdateConnection().Connect([this] { OnDateUpdate(); });
}

/// The tasks change with the day and with the week.
void BattlePassTasksScroll::OnDateUpdate()
{
    const int64_t nextWeek = BattlePass().GetWeekTs(BattlePass().GetCurrentWeek() + 1);
    // Compares the ends of day and week, so a repeated signal keeps the cards. Without an event
    // nothing is stored, and the next signal tries again.
    if (BattlePass().GetEventId() < 1 || (m_dayEnd == BattlePass().GetDayEnd() && m_nextWeekTs == nextWeek))
        return;
    m_unseenItems.clear();
    m_dayEnd = BattlePass().GetDayEnd();
    m_nextWeekTs = nextWeek;
    // Daily before weekly: both add to m_unseenItems, and GetCurrentOffset takes its first card.
    UpdateDailyTasks();
    UpdateWeeklyTasks();
    UpdateTimers();
}

/// The cheapest first.
float BattlePassTasksScroll::AddTaskItems(Node& holder, const Label& title, std::vector<int> ids, Items& items)
{
    // A task missing from the table counts as 0 and comes first; equal values keep the order they
    // came in.
    std::ranges::stable_sort(ids, {}, ValueOf);
    float right = RightOf(title);
    for (const int id : ids)
    {
        // A task without a state becomes a locked place with its points. One finished unseen is
        // asked for as Active, and the card corrects that itself.
        const Lib::PerkTaskState* task = StateOf(id);
        BattlePassTaskItem* item =
            task ? BattlePassTaskItem::CreateItem(id, IsSeenDone(*task) ? State::Completed : State::Active)
                 : BattlePassTaskItem::CreateItem(ValueOf(id), State::Locked);
        if (!item)
            continue;
        right = std::max(right, Place(*item, holder));
        items.push_back(item);
        if (item->IsUnseenCompleted())
            m_unseenItems.push_back(item);
    }
    return right;
}

void BattlePassTasksScroll::UpdateDailyTasks()
{
    m_dailyItems.clear();
    m_nodeForDailyTasks->removeAllChildren();
    const Lib::Each ids(BattlePassTable().GetDailyTasks(BattlePass().GetEventId(), BattlePass().GetTh()));
    AddTaskItems(*m_nodeForDailyTasks, *m_labelDailyTasksTitle, {ids.begin(), ids.end()}, m_dailyItems);
}

void BattlePassTasksScroll::UpdateWeeklyTasks()
{
    m_weeklyItems.clear();
    m_nodeForActiveTasks->removeAllChildren();
    m_nodeForCompletedTasks->removeAllChildren();
    std::vector<int> active;
    std::vector<int> done;
    for (const int id : Lib::Each(BattlePassTable().GetCommonTasks(BattlePass().GetEventId(), BattlePass().GetTh())))
    {
        if (const Lib::PerkTaskState* task = StateOf(id)) // else its week is yet to come
            (IsSeenDone(*task) ? done : active).push_back(id);
    }

    // The right edge of what is laid out so far. Each group that shows moves it on; hidden ones
    // take no room.
    float x = m_activeTasksBlock->positionX();
    bool isFirst = true;
    // Shown only when a group stands before it. With x at 500, a separator 10 wide stands at 520
    // and x moves to 550.
    const auto separate = [&](Node& separator, bool isShown) {
        separator.setVisible(isShown && !isFirst);
        if (!separator.isVisible())
            return;
        separator.setPositionX(x + c_gap);
        x += 2 * c_gap + separator.contentSize().width * separator.scaleX();
    };

    m_activeTasksBlock->setVisible(!active.empty());
    if (!active.empty())
    {
        x += AddTaskItems(*m_nodeForActiveTasks, *m_labelActiveTasksTitle, active, m_weeklyItems);
        isFirst = false;
    }

    const int week = BattlePass().GetCurrentWeek();
    separate(*m_nodeNextSeparator, week < c_previewedWeeks);
    int next = week;
    for (const auto* member : {&m_nextBlock1, &m_nextBlock2, &m_nextBlock3})
    {
        NextBlock& block = **member;
        // In week 2 the blocks get weeks 3 and 4, and the third, at 5, is hidden. From week 4 on
        // none shows.
        block.setVisible(++next <= c_previewedWeeks);
        if (!block.isVisible())
            continue;
        block.setPositionX(x);
        x += block.Fill(next, m_weeklyItems) + c_gap;
        isFirst = false;
    }

    separate(*m_nodeCompletedSeparator, !done.empty());
    m_nodeCompletedBlock->setVisible(!done.empty());
    if (!done.empty())
    {
        m_nodeCompletedBlock->setPositionX(x);
        x += AddTaskItems(*m_nodeForCompletedTasks, *m_labelCompletedTasksTitle, done, m_weeklyItems);
    }

    const float height = m_nodeForBg->contentSize().height;
    const float screen = engine::Director::instance().visibleSize().width;
    setContentSize({x + c_gap, height});
    if (!m_stoneWall)
    {
        m_stoneWall = TileSprite::CreateWithName(c_wall);
        if (!m_stoneWall)
            return;
        m_stoneWall->setAnchor({0, 0});
        m_stoneWall->setPositionX(-screen);
        m_nodeForBg->addChild(m_stoneWall);
    }
    // Reaches a screen past both ends: a strip of 1500 on a screen of 1000 gets a wall of 3500,
    // from -1000 to 2500.
    m_stoneWall->SetPreferredSize({x + c_gap + 2 * screen, height});
}

void BattlePassTasksScroll::UpdateTimers()
{
    m_labelDailyTasksTime->setString(TimeUntil(m_dayEnd));
    for (const auto* block : {&m_nextBlock1, &m_nextBlock2, &m_nextBlock3})
        (*block)->UpdateTimer();
}

float BattlePassTasksScroll::NextBlock::Fill(int week, Items& items)
{
    m_nodeForNextTasks->removeAllChildren();
    m_weekTs = BattlePass().GetWeekTs(week);
    m_labelNextTasksTitle->setString(tr("T_BATTLEPASS_NEXT_TASKS"));
    PlaceTime(*m_labelNextTasksTitle, *m_spriteNextTasksClock, *m_labelNextTasksTime);
    // The time's text is set before its right edge is measured, since the block is at least that
    // wide.
    UpdateTimer();
    float right = RightOf(*m_labelNextTasksTime);
    for (const int points : Lib::Each(BattlePassTable().GetWeekTaskResources(BattlePass().GetEventId(), week)))
    {
        BattlePassTaskItem* item = BattlePassTaskItem::CreateItem(points, State::Locked);
        if (!item)
            continue;
        right = std::max(right, Place(*item, *m_nodeForNextTasks));
        items.push_back(item);
    }
    return right;
}

void BattlePassTasksScroll::NextBlock::UpdateTimer()
{
    m_labelNextTasksTime->setString(m_weekTs > 0 ? TimeUntil(m_weekTs) : "");
}

BattlePassTaskItem* BattlePassTasksScroll::GetItemFromTouch(const engine::Touch* touch) const
{
    for (const Items* items : {&m_dailyItems, &m_weeklyItems})
    {
        const auto found = std::ranges::find_if(*items, [=](const auto* item) { return item->IsTouchInside(touch); });
        if (found != items->end())
            return *found;
    }
    return nullptr;
}

void BattlePassTasksScroll::SetParalaxOffset(float offset)
{
    m_nodeForBg->setPositionX(-offset);
    m_spriteBoard->setPositionX(-offset / 2);
}

// Tasks that were done unseen

/// In the list's own space.
float BattlePassTasksScroll::CentreOf(const BattlePassTaskItem& item) const
{
    // Goes through world space because the card sits inside nested holders. The result doesn't
    // depend on how far the list is scrolled.
    return toNode(item.toWorld({item.GetSize().width / 2, 0})).x;
}

float BattlePassTasksScroll::GetCurrentOffset() const
{
    return m_unseenItems.empty() ? 0 : CentreOf(*m_unseenItems[0]);
}

void BattlePassTasksScroll::OnScrollDidScroll()
{
    if (!m_animationEnabled)
        return;
    float delay = 0;
    std::erase_if(m_unseenItems, [&](BattlePassTaskItem* item) {
        // From strip to view: with the list at -300, a card at 500 is at 200. Its middle must lie
        // strictly between the view's edges.
        const float x = positionX() + CentreOf(*item);
        if (x <= 0 || x >= m_width)
            return false;
        // Cards that come into view together turn over 0.2 s apart, and drop off the list so that
        // none plays twice.
        item->PlayCompleteAnim(delay += 0.2f);
        return true;
    });
}

void BattlePassTasksScroll::ResetAllUnseenTasks()
{
    for (BattlePassTaskItem* item : std::exchange(m_unseenItems, {}))
        item->SetCompleted();
}

std::vector<int> BattlePassTasksScroll::GetUnfarmedAmount() const
{
    std::vector<int> amounts;
    std::ranges::transform(m_unseenItems, std::back_inserter(amounts), &BattlePassTaskItem::GetScore);
    return amounts;
}

/// Those in view once the window shows the first of them in its middle, or as near to it as the strip allows.
void BattlePassTasksScroll::FarmTaskResources()
{
    if (!m_animationEnabled)
        return;
    const float furthest = std::max(contentSize().width - m_width, 0.0f);
    // For a view of 1000 in a strip of 3000, a first card at 1800 gives 1300, one at 200 gives 0
    // and one at 2900 gives 2000. A strip narrower than the view gives 0.
    const float left = std::clamp(GetCurrentOffset() - m_width / 2, 0.0f, furthest);
    float delay = 0.2f;
    for (BattlePassTaskItem* item : m_unseenItems)
    {
        // Where the card will stand after that scroll, not where it stands now. The first flies
        // after 0.4 s, the next after 0.6 s.
        const float x = CentreOf(*item) - left;
        if (x > 0 && x < m_width)
            item->FarmResourcesAnim(delay += 0.2f);
    }
}
