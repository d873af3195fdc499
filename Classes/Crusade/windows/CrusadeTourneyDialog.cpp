#include "Crusade/windows/CrusadeTourneyDialog.h"

#include "Crusade/CrusadeConstants.h"
#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "common/utils/Random.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/input/Touch.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/player/PromoEvents.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(CrusadeTourneyDialog);

namespace
{
constexpr const char* c_retry = "RequestTopTag";
constexpr int64_t c_longestWait = 3600; // seconds for which the window waits for results
constexpr float c_fade = 0.15f;

const EventScheduleInfo* FindEvent(bool next, bool orCurrent)
{
    const EventScheduleInfo* event = IPromoEvents::Get().GetNearestEvent(PromoTypes::Crusade, next, orCurrent);
    return event && event->eventId > 0 ? event : nullptr;
}

bool IsInClan()
{
    return gc()->GetGameInfo().IsInClan();
}

struct Cell final : TableCell
{
    CrusadeTourneyItem* row = nullptr; // a child
};
} // namespace

// Opening

CrusadeTourneyDialog* CrusadeTourneyDialog::Open(bool isResult)
{
    if (Dialogs().IsCurrent<CrusadeTourneyDialog>())
        return nullptr;
    auto* dialog = Dialogs().CreateFromModel<CrusadeTourneyDialog>("Dialogs/Crusade/CrusadeTourneyDialog.rsa",
                                                                   "CrusadeTourneyDialog", "CrusadeGui");
    if (!dialog)
        return nullptr;
    dialog->m_isResult = isResult;
    return dialog->InitCrusadeTop() ? Dialogs().PushDialog(dialog) : nullptr;
}

void CrusadeTourneyDialog::OnLoaded()
{
    m_tableView->setSource(this);
    m_tableView->setTableDelegate(this);
    m_tableView->setFillOrder(TableView::FillOrder::TopDown);
    m_topConnection = Voyage().GetTopReceivedConnection().Connect([this] { OnGotTop(); });
    m_allianceConnection = Voyage().GetAllianceTopReceivedConnection().Connect(
        [this](const CrusadeTopAllianceData& top) { OnGotAllianceTop(top); });
}

bool CrusadeTourneyDialog::InitCrusadeTop()
{
    const EventScheduleInfo* current = IPromoEvents::Get().GetCurrentEvent(PromoTypes::Crusade);
    const EventScheduleInfo* event = m_isResult ? FindEvent(false, false) : current;
    if (!event || event->eventId < 1)
        return false;
    if (!m_isResult)
        Countdown{.end = event->end, .text = tr("T_ENDS_IN") + " %param%"}.Run(m_labelTime);
    else if (const EventScheduleInfo* next = FindEvent(true, false))
        Countdown{.end = next->start, .text = tr("T_STARTS_IN") + " %param%"}.Run(m_labelTime);
    else
        m_labelTime->SetText(tr("T_CRUSADE_COMING_SOON"));

    const int skulls = CrusadeTable().GetEvent(event->eventId).tournamentResource;
    for (const auto& [holder, id] : {std::pair(&m_nodeForSkull, skulls), {&m_nodeForKey, Crusade::c_pearls}})
    {
        utils::image::StretchIntoNode(holder->GetNode(), getResourceSprite(id, ResourceSpriteSize::Small));
        m_hints.Add(holder->GetNode(), [id = id] { return tr("T_RESOURCE_DESCRIPTION_" + std::to_string(id)); });
    }
    ShowRanking();
    RequestTop();
    return true;
}

void CrusadeTourneyDialog::OnStarted()
{
    if (!m_isResult)
        gc()->GetStatManager()->Event("CrusadeTournament", {{"action", "open"}});
    m_hints.Listen(*m_nodePopups, false);
    m_myTap.onTap = [this] {
        if (m_myItem)
            OpenAlliance(*m_myItem);
    };
    m_myTap.Listen(m_nodeMyItem.GetNode(), true);
}

void CrusadeTourneyDialog::OnClose()
{
    Close();
}

void CrusadeTourneyDialog::OnCloseInternal()
{
    if (!m_isResult)
        gc()->GetStatManager()->Event("CrusadeTournament", {{"action", "close"}});
}

// The ranking

void CrusadeTourneyDialog::RequestTop()
{
    if (!Voyage().RequestTop(m_isResult))
        OnGotTop();
}

void CrusadeTourneyDialog::OnGotTop()
{
    unschedule(c_retry);
    m_isTopReceived = true;
    if (Voyage().GetTopRefreshTime() >= 0)
        AwaitResults();
    if (!m_alliance)
        ShowRanking();
}

/// The server counts for a while after the end. All players ask again, but not at once.
void CrusadeTourneyDialog::AwaitResults()
{
    const int64_t left = gc()->GetTimeLeft(Voyage().GetTopRefreshTime());
    if (left >= 1 && left < c_longestWait)
        scheduleOnce([this](float) { RequestTop(); }, float(left + RandRange(1, 31)), c_retry);
}

CrusadeTourneyDialog::Page CrusadeTourneyDialog::ChooseRankingPage() const
{
    const CrusadeTopData& mine = Voyage().GetMyPlace();
    if (!m_isTopReceived || Voyage().GetTopRefreshTime() >= 0)
        return Page::Hint;
    if (!IsInClan())
        return !m_isResult ? Page::JoinHint : Voyage().GetTop().empty() ? Page::Hint : Page::PlainRanking;
    return mine.place < 1 || mine.skulls < 1 ? Page::Hint : Page::Ranking;
}

void CrusadeTourneyDialog::ShowRanking()
{
    const Page page = ChooseRankingPage();
    m_stateNode->SetState(int(page));
    m_labelTitle->setString(tr(m_isResult ? "T_CRUSADE_TOURNEY_RESULT" : "T_CRUSADE_TOURNEY_TITLE"));
    m_labelCol1->setString(tr("T_CRUSADE_TOP_COL_1"));
    m_nodeForClanIcon->removeAllChildren();
    m_labelHint->SetText(!m_isTopReceived                    ? tr("T_WAIT")
                         : Voyage().GetTopRefreshTime() >= 0 ? tr("T_CRUSADE_RESULTS_NOT_READY")
                         : page == Page::JoinHint            ? tr("T_CRUSADE_JOIN_HINT")
                         : m_isResult && !IsInClan()         ? tr("T_CRUSADE_RESULT_NOBODY")
                         : m_isResult                        ? tr("T_CRUSADE_RESULT_PARTICIPATE_HINT")
                                                             : tr("T_CRUSADE_PARTICIPATE_HINT"));
    PlaceHint(page == Page::Hint && numberOfCellsInTableView(nullptr) == 0);
    if (page == Page::Ranking)
    {
        if (!m_myItem)
            AddMyItem();
        if (m_myItem)
            m_myItem->SetTopData(Voyage().GetMyPlace(), m_highlightSignal, m_isResult);
        m_button_OnSearch->setVisible(Voyage().GetMyPlace().place <= CrusadeManager::GetTopLimit());
    }
    ReloadInPlace(*m_tableView);
}

/// Beneath the list, or where its rows would be.
void CrusadeTourneyDialog::PlaceHint(bool inList)
{
    const Node& row = *m_labelHint->parent();
    m_labelHint->setPosition(inList ? row.toNode(m_tableView->toWorld(Vec2(m_tableView->viewSize()) / 2))
                                    : Vec2(row.contentSize()) / 2);
}

/// A row like the others, as wide as its place. It scales itself when it lights up.
void CrusadeTourneyDialog::AddMyItem()
{
    m_myItem = CrusadeTourneyItem::CreateFromRSX();
    if (!m_myItem)
        return;
    const Size place = m_nodeMyItem->contentSize();
    Node* frame = Node::create();
    frame->setScale(place.width / m_myItem->contentSize().width);
    frame->setPosition(Vec2(place) / 2);
    frame->addChild(m_myItem);
    m_nodeMyItem->addChild(frame);
}

/// Scrolls to the player's alliance, and lights it up.
void CrusadeTourneyDialog::OnSearch()
{
    utils::sound::PlayClickSound();
    const auto& top = Voyage().GetTop();
    const auto mine = std::ranges::find(top, Voyage().GetMyPlace().allianceId, &CrusadeTopData::allianceId);
    if (mine != top.end())
    {
        const float middle = (float(mine - top.begin()) + 0.5f) * cellSizeForTable(m_tableView.GetNode()).height;
        ScrollTo(m_tableView->minOffset().y + middle - m_tableView->viewSize().height / 2, 0.2f);
    }
    m_highlightSignal.Call();
}

void CrusadeTourneyDialog::ScrollTo(float offset, float time)
{
    const float lowest = m_tableView->minOffset().y, highest = std::max(lowest, m_tableView->maxOffset().y);
    m_tableView->setContentOffsetInDuration({0, std::clamp(offset, lowest, highest)}, time);
}

void CrusadeTourneyDialog::OnJoin()
{
    utils::sound::PlayClickSound();
    m_button_OnJoin->setEnabled(!Scenes().TransitToHomeWithAction(std::make_shared<ClanAction>()));
}

// An alliance

void CrusadeTourneyDialog::OpenAlliance(const CrusadeTourneyItem& row)
{
    utils::sound::PlayClickSound();
    const auto own = gc()->GetGameInfo().GetClanInfo();
    m_isMyClan = own && own->id == row.GetAllianceId();
    m_alliance.emplace();
    m_rankingOffset = m_tableView->contentOffset().y;
    ReloadInPlace(*m_tableView); // empty for now
    Voyage().RequestAllianceTop(row.GetAllianceId(), m_isResult);
    Switch([this, name = row.GetAllianceName(), icon = row.GetAllianceIcon()] {
        m_stateNode->SetState(int(Page::Alliance));
        m_labelTitle->setString(name);
        m_labelCol1->setString(tr("T_CRUSADE_TOP_CLAN_MEMBERS"));
        AddClanIcon(m_nodeForClanIcon.GetNode(), icon, false);
        UpdateAllianceTop();
    });
}

void CrusadeTourneyDialog::OnGotAllianceTop(const CrusadeTopAllianceData& top)
{
    if (!m_alliance) // the player has gone back
        return;
    m_alliance = top;
    if (!m_isResult)
    {
        const auto& reward = CrusadeTable().GetTournamentReward(top.place);
        m_alliance->reward = reward.amount;
        m_alliance->rewardIcon = reward.icon;
    }
    if (m_stateNode->GetState() == int(Page::Alliance))
        UpdateAllianceTop();
}

void CrusadeTourneyDialog::UpdateAllianceTop()
{
    if (!m_alliance)
        return;
    const bool isKnown = m_alliance->place > 0;
    m_labelClanPlace->setString(isKnown ? std::to_string(m_alliance->place) : "-");
    m_labelClanScore->setString(isKnown ? FormatGrouped(m_alliance->skulls) : "-");
    ShowCrusadeRank(*m_stateNodeRank, m_alliance->rewardIcon);
    ReloadInPlace(*m_tableView);
}

void CrusadeTourneyDialog::OnBack()
{
    utils::sound::PlayClickSound();
    m_alliance.reset();
    ReloadInPlace(*m_tableView);
    Switch([this] {
        ShowRanking();
        ScrollTo(m_rankingOffset, 0);
    });
}

void CrusadeTourneyDialog::Switch(std::function<void()> change)
{
    motion::Restart(m_stateNode,
                    Sequence::create(easeOut(FadeTo::create(c_fade, 0), 1.3f), Call::create(std::move(change)),
                                     easeIn(FadeTo::create(c_fade, 255), 1.3f)));
}

// The table

int CrusadeTourneyDialog::numberOfCellsInTableView(TableView*)
{
    if (m_alliance)
        return int(m_alliance->members.size());
    return m_isTopReceived && Voyage().GetTopRefreshTime() < 0 ? int(Voyage().GetTop().size()) : 0;
}

Size CrusadeTourneyDialog::cellSizeForTable(TableView*)
{
    static const Size size = [] {
        const auto* row = CrusadeTourneyItem::CreateFromRSX();
        return row ? row->contentSize() : Size();
    }();
    return size;
}

TableCell* CrusadeTourneyDialog::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = static_cast<Cell*>(table->dequeueCell());
    if (!cell)
    {
        cell = make<Cell>();
        cell->row = CrusadeTourneyItem::CreateFromRSX();
        if (!cell->row)
            return nullptr;
        cell->setContentSize(cell->row->contentSize());
        cell->row->setPosition(cell->row->anchorInPoints());
        cell->addChild(cell->row);
        ExplainBonus(cell->row->GetBonus());
    }
    if (m_alliance)
        cell->row->SetMemberData(index + 1, m_alliance->members.at(size_t(index)), m_isResult, m_alliance->reward);
    else
        cell->row->SetTopData(Voyage().GetTop().at(size_t(index)), m_highlightSignal, m_isResult);
    return cell;
}

/// The row outlives the hint: the table keeps it for other members.
void CrusadeTourneyDialog::ExplainBonus(const Node& bonus)
{
    const auto isHit = [&bonus](const Touch* touch) {
        return bonus.isRunning() && IsVisibleRecursive(&bonus) && IsTouched(&bonus, touch);
    };
    m_hints.Add({isHit, Crusade::ExplainTournament, [&bonus] { return bonus.toWorld(Vec2(bonus.contentSize()) / 2); }});
}

void CrusadeTourneyDialog::tableCellTouched(TableView*, TableCell* cell, Touch* touch)
{
    const CrusadeTourneyItem& row = *static_cast<Cell*>(cell)->row;
    if (IsVisibleRecursive(&row.GetBonus()) && IsTouched(&row.GetBonus(), touch))
        return; // that was explained
    if (!m_alliance)
        OpenAlliance(row);
    else
        OnClanMemberTouched(m_alliance->members.at(size_t(cell->index())), row.GetPopupWordPos());
}
