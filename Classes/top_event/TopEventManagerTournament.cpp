/*
 * Loads the tournament's ranking and gathers the rewards of tournaments that have ended. GetTop
 * asks for the first page if the cooldown allows it; OnGotTop merges each answer into m_topData,
 * signals the listeners and asks for the next page until the ranking is complete. m_topData stays
 * sorted by place, which the merge depends on. ReadTournamentRewards fills m_endReward from the
 * server's notices, and ConsumeTournamentRewards later hands the noted message ids to the mail.
 */
#include "top_event/TopEventManager.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/mail/MessageTypes.h"
#include "game_logic/player/PromoEvents.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include "schemas/topEvent_generated.h"

#include <algorithm>

using namespace JsonHelper;

namespace
{
constexpr const char* c_category = "TopEventManager";
// Only the limit of a request. The next offset comes from the number of rows held, so a shorter
// page leaves no gap.
constexpr int c_pageSize = 100;
} // namespace

bool TopEventManager::CanParticipateInTournament() const
{
    return GetPromoInfo(true) && Rules() && m_info.level >= Rules()->tournamentMinLevel();
}

bool TopEventManager::IsTournamentActive() const
{
    const EventScheduleInfo* run = GetPromoInfo(true);
    // The contest opens later than the event by the shift: with a start at 1000 and a shift of 600
    // it is active from 1600 on.
    return run && Rules() && !run->IsEnded() && gc()->GetTimeLeft(run->start + GetContestStartShift()) < 1;
}

// With a cooldown of 60 seconds and a request at 0, a call at 20 is refused. If that call had
// rememberRefused set, a call at 30 with usePending goes through all the same and starts a new
// cooldown.
void TopEventManager::GetTop(bool usePending, bool rememberRefused)
{
    if (!Rules())
        return;
    if (!(usePending && m_topRefreshPending) && gc()->GetTimeLeft(m_nextTopRefreshTime) >= 1)
    {
        LoggerDoLog(ILogger::Info, c_category, "ratings refresh refused");
        // Or-ed in, so that a later refusal without rememberRefused doesn't wipe out an earlier
        // remembered one.
        m_topRefreshPending |= rememberRefused;
        return;
    }
    LoggerDoLog(ILogger::Info, c_category, "refreshing ratings");
    m_topRefreshPending = false;
    // The cooldown runs from the request, not from the answer, and the pages that follow the first
    // don't touch it.
    m_nextTopRefreshTime = gc()->GetTime(Rules()->topRefreshCooldown());
    RequestTopPage(c_firstTopPage, 0);
}

void TopEventManager::RequestTopPage(const char* ident, size_t offset)
{
    const Args args{{"offset", offset}, {"limit", c_pageSize}, {"withNames", 1}};
    m_protocol->AddRequestToBatch(args, ident, "topEventTourney", false);
}

void TopEventManager::OnGotTop(const JsonValue& answer, bool firstPage)
{
    // An answer without rows leaves the ranking as it was and ends the paging, since the next
    // request is made further down.
    if (!HasArray(answer, "result"))
        return;
    ReadInt(answer, "myPlace", m_myTopPlace);
    // The old ranking goes only when the new first page is here, so there is something to show
    // during the wait.
    if (firstPage)
        m_topData.clear();

    std::vector<TopEntry> page;
    EnumerateArr(answer, "result", [&](uint64_t, const JsonValue& row) { ReadJsonProperty(page.emplace_back(), row); });
    // Taken after the clearing and before the merge, so that the comparison below counts just the
    // places this page has added. With a maxPlace of 250 the offsets are 0, 100 and 200; at 250
    // rows the paging ends.
    const size_t sizeBefore = m_topData.size();
    MergeIntoTop(page);
    const size_t size = m_topData.size();
    LoggerDoLog(ILogger::Debug, c_category, "te_rating size %d", int(size));
    // Called for every page, so listeners see the ranking grow and needn't wait for the last one.
    m_ratingSignal.Call();

    // After a page without news the same one would be asked for again and again.
    if (size > sizeBefore && int64_t(size) < ReadInt<int64_t>(GetValue(answer, "maxPlace")))
        RequestTopPage(c_nextTopPage, size);
}

/// A row takes the place of the one that stood there.
void TopEventManager::MergeIntoTop(std::vector<TopEntry>& page)
{
    // The check below reads the page's first and last place from its ends, which needs the order.
    std::ranges::sort(page, {}, &TopEntry::place);
    const auto size = int64_t(m_topData.size());
    // A page has to continue the ranking without a gap: after 100 rows, a page of 100 must run
    // from place 101 to 200. An empty page is fine.
    QX_ASSERT(page.empty() || (page.front().place == size + 1 && page.back().place == size + int64_t(page.size())),
              "TopData: some places are missing. Possibly multiple getTop topEventTourney");
    for (TopEntry& row : page)
    {
        // Finds where the place belongs in the sorted ranking. A known place is overwritten and
        // not added, so a repeated page doesn't make the ranking longer, and OnGotTop stops
        // asking.
        const auto at = std::ranges::lower_bound(m_topData, row.place, {}, &TopEntry::place);
        if (at != m_topData.end() && at->place == row.place)
            *at = std::move(row);
        else
            m_topData.insert(at, std::move(row));
    }
}

// Starts from empty lists with each answer; otherwise notices that are sent again would add their
// gifts a second time.
void TopEventManager::ReadTournamentRewards(const JsonValue& answer)
{
    using namespace MessageTypes;
    m_endReward.rewards.clear();
    m_endReward.messageIds.clear();
    EnumerateArr(answer, "notices", [this](uint64_t, const JsonValue& notice) {
        const std::string type = MessageTypes::Of(notice);
        std::string id;
        // A notice without an id is passed over, because the mail could not be told later which
        // message to take.
        if ((type != MESSAGE_TYPE_TOPEVENT_RESULT && type != MESSAGE_TYPE_TOPEVENT_RESULT_OLD) ||
            !HasValue(notice, "body") || !ReadString(notice, "id", id))
            return;
        // Noted before the body is read, so a message with an incomplete body is still consumed
        // with the others.
        m_endReward.messageIds.push_back(id);
        ReadTournamentResult(GetValue(notice, "body"));
    });
}

// Gifts add up over several results, while the event id, the place and the end are those of the
// result read last.
void TopEventManager::ReadTournamentResult(const JsonValue& body)
{
    if (!HasValue(body, "data") || !HasValue(body, "reasonIdent") || !HasValue(body, "reward"))
        return;
    ReadInt(body, "promoEventId", m_endReward.promoEventId);
    ReadInt(GetValue(body, "data"), "place", m_endReward.place);
    Rewards rewards;
    ReadRewards(rewards, body);
    AddGifts(m_endReward.rewards, rewards); // one window shows those of all tournaments that wait

    // It comes in the second in which the event ends, or long after, when another one has ended since.
    m_endReward.eventEnd = 0;
    // Both kinds of run are asked, and only one with this result's event id counts. If neither
    // matches, the end stays 0.
    for (const bool running : {false, true})
    {
        const EventScheduleInfo* run = IPromoEvents::Get().GetNearestEvent(PromoTypes::TopEvent, false, running);
        if (run && run->eventId == m_endReward.promoEventId)
            m_endReward.eventEnd = run->end;
    }
}

/// The mail gives the player what the server's answers bring.
void TopEventManager::ConsumeTournamentRewards()
{
    m_endReward.rewards.clear();
    // The ids are taken out of the list before the mail is called, so a second call finds none and
    // farms nothing twice.
    for (const std::string& id : std::exchange(m_endReward.messageIds, {}))
        Mail().FarmExpiringReward(id);
}
