#include "dialogs/vorlaith/perks/PerksDialogPage.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/widgets/ItemTable.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/perks/PerksManager.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;
using std::to_string;

CCB_CLASS(PerksDialogCover);
CCB_CLASS(PerksDialogPage);

void PerksDialogCover::OnLoaded()
{
    m_progress.Init(m_spriteProgress.GetNode(), m_labelProgress.GetNode());
}

void PerksDialogCover::Start(int)
{
    PerksManager& perks = Perks();
    m_progress.SetProgress(perks.GetFarmedTaskCount(), PerksTable().GetPerkTaskCount());
    ShowPerks(*m_scrollViewPerks, perks, *m_tooltip);
}

PerksDialogPage::~PerksDialogPage()
{
    if (m_table)
        m_table->setSource(nullptr);
}

void PerksDialogPage::OnLoaded()
{
    m_progress.Init(m_spriteProgress.GetNode(), m_labelProgress.GetNode());
    m_table = ItemTable::createIn(*m_nodeForTable, this);
}

void PerksDialogPage::SetTab(int tab, PerksTab& bookmark)
{
    m_tab = tab;
    m_bookmark = &bookmark;
    m_labelTitle->setString(tr("T_PERKS_TAB_TITLE_" + to_string(tab)));
    m_changeConnection = Perks().GetTaskDoneSignal().Connect([this] {
        if (m_flights == 0)
            Update();
    });
}

void PerksDialogPage::Start(int taskId)
{
    Update();
    const auto task = std::ranges::find(m_tasks, taskId, [](const auto& state) { return state->id; });
    if (task != m_tasks.end())
        m_table->CentreRow(int(task - m_tasks.begin()));
}

void PerksDialogPage::Update()
{
    PerksManager& perks = Perks();
    m_tasks = *perks.GetTasks(m_tab);
    const int all = PerksTable().GetPerkTaskCount(m_tab);
    m_progress.SetProgress(perks.GetFarmedTaskTabCount(m_tab), all);
    m_nodeClear->setVisible(perks.GetFarmedTaskTabCount(m_tab) >= all);
    m_table->ReloadInPlace();
    m_bookmark->UpdateCount();
    const auto isOpen = [](const auto& task) { return task->status != Lib::PerkTaskState::Status::Locked; };
    gc()->GetStatManager()->Event("PerksDialogPage",
                                  {{"info_action", "fill_page"},
                                   {"info_tab", to_string(m_tab)},
                                   {"info_taskCount", to_string(std::ranges::count_if(m_tasks, isOpen))},
                                   {"info_doneTaskCount", to_string(perks.GetDoneTaskTabCount(m_tab))}});
}

void PerksDialogPage::Collect(int taskId, Sprite* picture, const Vec2& from)
{
    constexpr float c_rise = 0.3f, c_pause = 0.3f, c_flight = 0.35f; // seconds
    gc()->GetStatManager()->Event("PerksDialogPage",
                                  {{"info_action", "perkTask_collect"}, {"info_perkTaskId", to_string(taskId)}});
    SoundHelper::GetDension()->PlaySound("sound/perks_collect.mp3");
    if (picture)
    {
        ++m_flights;
        const Size mark = m_bookmark->contentSize();
        const Vec2 goal = toNode(m_bookmark->toWorld({mark.width * 0.4f, mark.height / 2}));
        const float scale = picture->scaleX();
        addChild(picture);
        picture->setPosition(toNode(from));
        picture->runAction(Sequence::create(easeBackOut(ScaleTo::create(c_rise, scale * 1.4f)), Delay::create(c_pause),
                                            Spawn::create(easeBackIn(MoveTo::create(c_flight, goal)),
                                                          easeIn(ScaleTo::create(c_flight, scale * 0.4f), 2)),
                                            Call::create([this] { OnArrived(); }), RemoveSelf::create()));
    }
    Perks().FarmTask(taskId);
}

void PerksDialogPage::OnArrived()
{
    motion::Bump(m_bookmark, 1.1f, 0.1f, 0.15f);
    if (--m_flights == 0)
        Update();
}

Size PerksDialogPage::cellSizeForTable(TableView*)
{
    constexpr float c_rowHeight = 164; // layout units
    return {m_nodeForTable->contentSize().width, c_rowHeight * Reader::resolutionScale};
}

TableCell* PerksDialogPage::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = ScrollItemCell<PerksTaskItem>::Take(table, "perks_task_item.ccbi", cellSizeForTable(table));
    if (cell)
        cell->GetItem()->SetTask(*this, *m_tasks[size_t(index)]);
    return cell;
}
