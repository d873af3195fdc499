/*
 * Fills two scrolling lists: the clans of a tournament with their prizes, and the members of the
 * player's own clan by stars. Each page is the source of its own table: it keeps a copy of what it
 * shows, reloads the table, and the table asks it back for the row count, the row sizes and the
 * cells. A cell passes one entry to its row's SetData. The clans' list may still be on its way;
 * the page then waits for the manager's signal and reads again when it comes.
 */
#include "dialogs/vorlaith/citadel/CitadelRatingTabs.h"

#include "common/ccb/Layout.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/citadel/CitadelEvent.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "promo_actions/PromoActionsManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

#include <algorithm>

using engine::Size;
using engine::TableView;
using std::to_string;

CCB_CLASS(CitadelRatingItem);
CCB_CLASS(CitadelRatingTab);
CCB_CLASS(CitadelClanRatingItem);
CCB_CLASS(CitadelClanRatingTab);

namespace
{
constexpr const char* c_clanRow = "citadel_rating_item.ccbi";
constexpr const char* c_memberRow = "citadel_clan_rating_item.ccbi";
// Multiplied by the resolution scale when the table asks for a size: at a scale of 1.5 a row is
// 120 high.
constexpr float c_clanRowHeight = 80; // layout units
} // namespace

// Clans

void CitadelRatingItem::OnLoaded()
{
    LabelConfig plain;
    plain.outline = false;
    plain.lineHeightFactor = 0.7f;
    UpdateLabel(m_labelName, "-", plain);
}

// May be called again on a row that showed another clan: the marker and the prize are emptied
// before they are set, and both branches for the title set the name.
void CitadelRatingItem::SetData(const CitadelClanRatingData& clan, bool isOwn, const CitadelPromoEventData* event)
{
    m_clanId = clan.allianceId;
    m_nodeSelected->removeAllChildren();
    if (isOwn)
        utils::image::ClipImageIntoNode(m_nodeSelected.GetNode(), "marker_search_3.png");
    m_labelPosition->setString(to_string(clan.place));
    m_labelStars->setString(to_string(clan.value));
    // An empty title stands for a clan that no longer exists; its row keeps the place and the
    // stars but loses the crest.
    if (clan.title.empty())
    {
        m_spriteIcon->removeAllChildren();
        m_labelName->setString(tr("T_ALLIANCE_WAS_DESTROYED"));
    }
    else
    {
        AddClanIcon(m_spriteIcon.GetNode(), clan.icon, true);
        m_labelName->setString(clan.title);
    }

    // Without a prize for this place the amount becomes empty and the icon stays away.
    const auto* prize = citadel::FindPrize(event, clan.place);
    m_labelRewardAmount->setString(prize ? FormatGrouped(prize->reward.amount) : "");
    m_nodeForIcon->removeAllChildren();
    if (prize)
        utils::image::StretchIntoNode(m_nodeForIcon.GetNode(),
                                      getResourceSprite(prize->reward.resourceId, ResourceSpriteSize::Small));
}

void CitadelRatingTab::OnLoaded()
{
    m_labelLoading->setString(tr("T_LOADING"));
    // Takes the node's size as it is at loading. RefreshRatingData needs this table, so it may run
    // only after loading.
    m_table = TableView::create(this, m_nodeTable->contentSize());
    m_table->setDirection(engine::ScrollView::Direction::Vertical);
    m_table->setFillOrder(TableView::FillOrder::TopDown);
    m_nodeTable->addChild(m_table);
}

// Returns a copy. A notice goes before the running tournament, and brings its own place for the
// player's clan.
CitadelRating CitadelRatingTab::GetRating() const
{
    if (m_notice)
        return {m_notice->top, m_notice->topLoaded, m_notice->place};
    const CitadelTournamentData& running = Sl::Get<CitadelTournamentManager>()->GetTournamentData();
    return {running.top, running.topLoaded, running.myPlace};
}

// Reads the rating anew, and replaces the shown list only by a loaded one. Otherwise it subscribes
// to the manager's signal, which calls this method again; m_isAwaited keeps repeated calls from
// subscribing twice.
void CitadelRatingTab::RefreshRatingData()
{
    CitadelRating rating = GetRating();
    if (rating.loaded)
    {
        m_ratingConnection.Disconnect();
        m_isAwaited = false;
        m_shown = std::move(rating);
        ReloadInPlace(*m_table);
    }
    else if (!std::exchange(m_isAwaited, true))
        m_ratingConnection =
            Sl::Get<CitadelTournamentManager>()->GetTournamentRatingSignal().Connect([this] { RefreshRatingData(); });
    // Judged by what is shown, not by what was just read: an old list stays visible, without the
    // loading text, while a new one is awaited.
    m_labelLoading->setVisible(!m_shown.loaded);
    m_nodeTable->setVisible(m_shown.loaded);
}

// The notice must not be null. The shown list is dropped first, so that clans of another
// tournament don't stand for this one while its own list is loading.
void CitadelRatingTab::SetNotice(const Notice& notice)
{
    m_notice = notice;
    m_shown = {};
    if (!notice->topLoaded)
        Sl::Get<CitadelTournamentManager>()->RequestTournamentNoticeTop(notice);
    RefreshRatingData();
}

const CitadelPromoEventData* CitadelRatingTab::GetEvent() const
{
    const EventScheduleInfo* run = Citadel().GetActiveTourneyPromo();
    // The notice's event if it has an id, else the active one, else 0. A notice with promoId 7
    // gives 7; without a notice, a run with eventId 12 gives 12.
    const int eventId = m_notice && m_notice->promoId >= 1 ? m_notice->promoId : run ? run->eventId : 0;
    return PromoCalendar().FindData<CitadelPromoEventData>(eventId);
}

Size CitadelRatingTab::cellSizeForTable(TableView* table)
{
    return {table->viewSize().width, c_clanRowHeight * utils::GetResolutionScale()};
}

engine::TableCell* CitadelRatingTab::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = ScrollItemCell<CitadelRatingItem>::Take(table, c_clanRow, cellSizeForTable(table));
    if (cell)
    {
        const CitadelClanRatingData& clan = m_shown.clans[index];
        // The player's clan is recognised by its place, not by its id.
        cell->GetItem()->SetData(clan, clan.place == m_shown.ownPlace, GetEvent());
    }
    return cell;
}

// Members

void CitadelClanRatingItem::SetData(const ClanMemberInfo& member, size_t place)
{
    m_labelPlace->setString(to_string(place));
    m_labelName->setString(member.villageCaption);
    m_labelRole->setString(member.GetAlianceRoleString());
    m_labelStarsAmount->setString(" " + to_string(member.citadelScore));
    using namespace Layout;
    // The number's width differs between members, so the row is centred again after the text is
    // set.
    Layout::DoLayout(m_nodeStarsAmount.GetNode(), Direction::Horizontal, HorizontalAlignment::Center,
                     VerticalAlignment::Center, ResizeBehavior::KeepParent, 0);
}

void CitadelClanRatingTab::OnLoaded()
{
    m_tableView->setFillOrder(TableView::FillOrder::TopDown);
    m_tableView->setSource(this);
}

// Text and table exclude each other: this hides the table, and SetClanInfo brings it back.
void CitadelClanRatingTab::SetMessage(const std::string& text)
{
    m_tableView->setVisible(false);
    m_labelMessage->setVisible(true);
    m_labelMessage->setString(text);
}

// The order of the checks decides the text: a player without a clan is told so even when the
// tournament is over.
void CitadelClanRatingTab::RefreshData()
{
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    if (!clan)
        return SetMessage(tr("T_CITADEL_RATING_NO_CLAN"));
    if (!Citadel().IsTourneyActive())
        return SetMessage(tr("T_CONTEST_ENDED"));
    SetClanInfo(*clan, Sl::Get<CitadelTournamentManager>()->GetScores());
}

// Works on a copy of the members. One without an entry in the scores keeps the citadelScore that
// came with the clan. The sort is stable, so equal stars keep the clan's order: A 3, B 9, C 3
// become B, A, C.
void CitadelClanRatingTab::SetClanInfo(const ClanInfo& clan, const CitadelScores& scores)
{
    m_members = clan.members;
    for (ClanMemberInfo& member : m_members)
        if (const auto stars = scores.starsByUser.find(member.id); stars != scores.starsByUser.end())
            member.citadelScore = stars->second;
    std::ranges::stable_sort(m_members, std::greater(), &ClanMemberInfo::citadelScore);
    m_labelMessage->setVisible(false);
    m_tableView->setVisible(true);
    ReloadInPlace(*m_tableView);
}

Size CitadelClanRatingTab::cellSizeForTable(TableView*)
{
    // Builds a row just to measure it, and remembers the size. If the row can't be made, the next
    // request tries again.
    if (m_rowSize.width < 1 || m_rowSize.height < 1)
        if (const auto* row = Dialogs().Create<CitadelClanRatingItem>(c_memberRow))
            m_rowSize = row->contentSize();
    return m_rowSize;
}

engine::TableCell* CitadelClanRatingTab::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = ScrollItemCell<CitadelClanRatingItem>::Take(table, c_memberRow);
    if (cell)
        cell->GetItem()->SetData(m_members[index], size_t(index) + 1);
    return cell;
}
