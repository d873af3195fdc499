/*
 * Builds the tournament window, its rows, and the pieces it shares with the stub window. The base
 * class keeps title and time current with a timer that runs once a second. The dialog is both
 * source and delegate of its table and draws from m_players, its own copy of the manager's
 * ranking. Loading asks the manager for the ranking; each page that arrives leads, after a short
 * delay, to OnTournamentUpdate, which copies the rows, reloads the table and moves to the player's
 * own row.
 */
#include "top_event/TopEventTournament.h"

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/Layout.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "schemas/rewards_generated.h"
#include "schemas/topEvent_generated.h"
#include "top_event/TopEventManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using engine::TableView;
using std::to_string;

CCB_CLASS(TopEventTournamentDialog);
CCB_CLASS(TopEventTournamentItem);

namespace
{
// Starting and stopping the timer have to use the same name.
constexpr const char* c_headerTimer = "TopEventTournamentBase::Update";
constexpr const char* c_lootbox = "topEventTournament";

/// A row of the table; its item comes from a model.
class Cell final : public engine::TableCell
{
public:
    bool init() override
    {
        // A cell without its item fails to initialise, so the table code can use m_item unchecked
        // in any cell that was made.
        m_item = TopEventTournamentItem::CreateFromRSX();
        if (!TableCell::init() || !m_item)
            return false;
        // The cell takes its size from the item first, as the centring on the next line depends on
        // it.
        setContentSize(m_item->GetCellSize());
        Layout::AddAndCenterInParent(this, m_item);
        return true;
    }

    TopEventTournamentItem* m_item = nullptr; // a child
};
} // namespace

void FillTournamentCarousel(CarouselHelperBasic& carousel)
{
    const auto* chest = Artefacts().GetChestSingleAssortment(TopEvent().GetTournamentChest());
    for (const Gift& gift : utils::gift::GiftsFromFlat(chest))
        carousel.AddReward({gift.type, gift.subtype, gift.id, 0, 1, false, true});
    // The page with the chances has to be set up before SetData closes the preparation.
    if (LootboxButton::IsAvailable())
    {
        carousel.SetBottomTooltip(tr("T_LOOTBOX_CAROUSEL"));
        carousel.UseLootbox(c_lootbox);
    }
    carousel.SetData();
}

int64_t CountTournamentOrnaments(int eventId, int place)
{
    const auto* band = TopEvent().GetContestReward(eventId, place);
    // Stays 0 both for a place without a band and for a band without ornaments, so callers can't
    // tell the two apart by this number.
    int64_t amount = 0;
    for (const Gift& gift : utils::gift::GiftsFromFlat(band ? band->rewards() : nullptr))
        if (gift.subtype == Lib::RewardSubtype::Random_Decor)
            amount = gift.amount;
    return amount;
}

void SetTournamentLootbox(engine::Node* node)
{
    LootboxButton::CreateInside(node, c_lootbox);
}

// The title and the time

void TopEventTournamentBase::SetupFirst(bool hasBegun)
{
    m_labelTitle->setString(tr(hasBegun ? "T_CONTEST_HAS_BEGUN" : "T_EVENT_TOURNEY_WIN"));
}

void TopEventTournamentBase::ShowHeader()
{
    // Says that no preparation is on display. The first Update then replaces the title from
    // SetupFirst only if the tournament is still being prepared or has ended.
    m_isPreparing = false;
    // The timer is started before the direct call, because Update stops it if the event is over;
    // the other way round it would go on running. The direct call spares the player a second
    // without a time.
    schedule([this](float) { Update(); }, c_headerTimer, 1);
    Update();
}

void TopEventTournamentBase::StopTimers()
{
    unschedule(c_headerTimer);
}

void TopEventTournamentBase::Update()
{
    const EventScheduleInfo* run = TopEvent().GetPromoInfo(false);
    const int64_t untilEnd = run ? gc()->GetTimeLeft(run->end) : 0;
    // A missing run gives 0 and lands here too, but only a run that has really ended changes the
    // title. Past this point run is not null.
    if (untilEnd < 1)
    {
        StopTimers();
        if (run)
            m_labelTitle->setString(tr("T_CONTEST_ENDED"));
        m_nodeTime->setVisible(false);
        return;
    }
    // With a start at 1000, a shift of 600 and an end at 5000, time 1300 shows 300 seconds until
    // the start, and time 1600 shows 3400 until the end.
    const int64_t untilStart = gc()->GetTimeLeft(run->start + TopEvent().GetContestStartShift());
    const bool isPreparing = untilStart > 0;
    // The title is written only when the phase changes, while the time below is written on every
    // tick.
    if (std::exchange(m_isPreparing, isPreparing) != isPreparing)
        m_labelTitle->setString(tr(isPreparing ? "T_TOURNAMENT_PREPARE" : "T_CONTEST_HAS_BEGUN"));
    m_nodeTime->setVisible(true);
    m_labelTime->setString(tr(isPreparing ? "T_EVENT_TOURNEY_STARTS_IN" : "T_EVENT_TOURNEY_ENDS_IN") + " " +
                           utils::timeFormat::formatTimeBasic(isPreparing ? untilStart : untilEnd));
}

// A row

TopEventTournamentItem* TopEventTournamentItem::CreateFromRSX()
{
    return Dialogs().CreatePart<TopEventTournamentItem>("Dialogs/TopEvent/TopEventTournamentItem.rsa",
                                                        "TopEventTournamentItem");
}

engine::Size TopEventTournamentItem::GetCellSize() const
{
    return m_nodeCellSize->contentSize();
}

bool TopEventTournamentItem::IsOnReward(const engine::Touch* touch) const
{
    return IsTouched(m_nodeReward1.GetNode(), touch);
}

void TopEventTournamentItem::SetData(const TopEntry& player, int eventId)
{
    // Marks the player's own row.
    m_spriteSelect->setVisible(player.id == gc()->GetGameInfo().GetId());
    m_labelPlace->setString(to_string(player.place));
    m_labelName->setString(player.name);
    m_labelLevel->setString(to_string(player.score));

    // Depends on the band and not on the ornaments: a place can win a reward that holds none.
    m_stateNodeReward->setVisible(TopEvent().GetContestReward(eventId, player.place));
    const int last = m_stateNodeReward->GetStateCount() - 1;
    const int64_t amount = CountTournamentOrnaments(eventId, player.place);
    // The last state serves places without ornaments and also caps large amounts. With five
    // states, 3 ornaments give state 3, while 9 and 0 both give state 4; the label tells these
    // apart, as it is empty for 0.
    m_stateNodeReward->SetState(amount < 1 ? last : int(std::min<int64_t>(amount, last)));
    m_labelX->setString(amount < 1 ? "" : "x" + FormatGrouped(amount));
}

// The window

TopEventTournamentDialog* TopEventTournamentDialog::Show()
{
    return Dialogs().PushDialog(Dialogs().CreateFromModel<TopEventTournamentDialog>(
        "Dialogs/TopEvent/TopEventTournamentDialog.rsa", "TopEventTournamentDialog", "TopEventTournament"));
}

// Data may come from an earlier request or arrive page by page, so the window both asks for it and
// listens for it. The reaction to a page waits a second under a fixed name.
void TopEventTournamentDialog::OnLoaded()
{
    TopEventManager& event = TopEvent();
    // A refresh that was refused and remembered earlier goes through here despite the cooldown. If
    // this call is refused, that is not remembered, and the window shows the ranking already held.
    event.GetTop(true, false);
    m_labelColName->setString(tr("T_PLAYER"));
    m_labelColBuildingLevel->setString(tr("T_STATUE_LEVEL"));
    m_labelColReward->setString(tr("T_TOURNAMENT_REWARD"));
    SetTournamentLootbox(m_nodeLootbox.GetNode());
    if (const EventScheduleInfo* run = event.GetPromoInfo(false))
        m_eventId = run->eventId;
    FillTournamentCarousel(m_carousel);
    SetupFirst(false);

    m_tableView->setDirection(engine::ScrollView::Direction::Vertical);
    m_tableView->setFillOrder(TableView::FillOrder::TopDown);
    m_tableView->setSource(this);
    m_tableView->setTableDelegate(this);
    // The ranking comes in pages.
    m_ratingConnection = event.GetRatingSignal().Connect(
        [this] { scheduleOnce([this](float) { OnTournamentUpdate(); }, 1, "te_page_tournament_on_refresh"); });
}

void TopEventTournamentDialog::OnAdded()
{
    FillBackgound(m_spriteBg.GetNode());
    ShowHeader();
    // Shows the rows the manager already has, without waiting for an answer from the server.
    scheduleOnce([this](float) { OnTournamentUpdate(); }, 0.1f, "on_tournament_update");
}

void TopEventTournamentDialog::OnTournamentUpdate()
{
    // A copy, because the manager clears and refills its ranking while the table still asks for
    // rows by index. It may change only together with a reload.
    m_players = TopEvent().GetTopData();
    m_tableView->reload();
    // A scroll still under way would carry the table off the row chosen below.
    m_tableView->stopScrolling();
    const auto own = std::ranges::find(m_players, gc()->GetGameInfo().GetId(), &TopEntry::id);
    // If the player isn't in the pages loaded so far, the table shows the top. The search is
    // repeated with every update, so the row is found once its page is here.
    ShowInMiddle(*m_tableView, own != m_players.end() ? int(own - m_players.begin()) : 0);
}

int TopEventTournamentDialog::numberOfCellsInTableView(TableView*)
{
    return int(m_players.size());
}

engine::Size TopEventTournamentDialog::cellSizeForTable(TableView*)
{
    // One item is built just to be measured, and the size is kept for later calls. If the item
    // can't be made, the size stays zero and the next call tries again.
    if (m_rowSize == engine::Size::Zero)
        if (const auto* row = TopEventTournamentItem::CreateFromRSX())
            m_rowSize = row->GetCellSize();
    return m_rowSize;
}

engine::TableCell* TopEventTournamentDialog::tableCellAtIndex(TableView* table, int index)
{
    // Scrolled-out cells are used again. With none to spare the cast gives null, and a new cell is
    // made.
    auto* cell = dynamic_cast<Cell*>(table->dequeueCell());
    if (!cell)
        cell = engine::make<Cell>();
    // A reused cell still shows another player, so SetData has to set every part of the row anew.
    if (cell)
        cell->m_item->SetData(m_players[size_t(index)], m_eventId);
    return cell;
}

void TopEventTournamentDialog::tableCellTouched(TableView*, engine::TableCell* touched, engine::Touch* touch)
{
    const auto* cell = dynamic_cast<Cell*>(touched);
    // Only a tap on the reward opens the carousel; the rest of the row does nothing.
    if (cell && cell->m_item->IsOnReward(touch))
        m_carousel.ShowCarousel(0);
}
