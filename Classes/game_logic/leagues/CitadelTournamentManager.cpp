#include "game_logic/leagues/CitadelTournamentManager.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include <algorithm>

using namespace JsonHelper;

namespace
{
constexpr const char* c_standings = "citadelTournamentData";
constexpr const char* c_result = "citadelTournamentResult";
constexpr const char* c_scores = "fairCitadelAllianceTop";

std::vector<CitadelClanRatingData> ReadTop(const JsonValue& answer)
{
    std::vector<CitadelClanRatingData> top;
    EnumerateArr(answer, "top", [&](uint64_t, const JsonValue& value) {
        CitadelClanRatingData row;
        ReadString(value, "icon", row.icon);
        ReadInt(value, "value", row.value);
        if (ReadInt(value, "allianceId", row.allianceId) && ReadString(value, "title", row.title) &&
            ReadInt(value, "place", row.place))
            top.push_back(std::move(row));
    });
    return top;
}

/// Null for what is no complete result of a tournament.
CitadelTournamentManager::Notice ReadNotice(const JsonValue& value)
{
    const JsonValue& body = GetValue(value, "body");
    if (!MessageTypes::Is(value, MessageTypes::MESSAGE_TYPE_FAIR_TOURNAMENT_RESULT) || !HasValue(value, "id") ||
        !HasValue(body, "data") || !HasValue(body, "reward"))
        return nullptr;

    auto notice = std::make_shared<CitadelTournamentNoticeData>();
    const JsonValue& data = GetValue(body, "data");
    ReadString(value, "id", notice->id);
    ReadInt(data, "allianceId", notice->allianceId);
    ReadInt(data, "tourneyId", notice->tourneyId);
    ReadInt(data, "promoId", notice->promoId);
    ReadInt(data, "minRewardStars", notice->minRewardStars);
    ReadInt(data, "place", notice->place);
    if (notice->allianceId > 0 && notice->place > 0)
    {
        ReadInt(data, "userStars", notice->userStars);
        ReadBool(data, "allianceWin", notice->allianceWin);
    }
    ReadRewardData(body, "reward", notice->reward, false);
    return notice;
}

template <class T>
T TakeFirst(std::deque<T>& queue)
{
    T first = std::move(queue.front());
    queue.pop_front();
    return first;
}
} // namespace

CitadelTournamentManager::CitadelTournamentManager(GameProtocol* protocol) : m_protocol(protocol), m_answers(protocol)
{
    m_answers.Add(c_standings, this, &CitadelTournamentManager::OnGotTournamentData);
    m_answers.Add(c_result, this, &CitadelTournamentManager::OnGotNoticeTop);
    m_answers.Add(c_scores, this, &CitadelTournamentManager::OnGotScoresData);

    // Calls that end with the session are never answered.
    m_protocolStatus = protocol->GetProtocolChangedStatusSignal().Connect([this] {
        if (m_protocol->GetStatus().code == GameProtocol::StatusCode::Ok)
            return;
        m_askedLimits.clear();
        for (const Notice& notice : std::exchange(m_askedNotices, {}))
            notice->topRequested = false;
    });
}

// The running tournament

void CitadelTournamentManager::RequestTournamentData(int64_t limit)
{
    m_data.top.clear();
    m_data.topLoaded = false;
    if (const EventScheduleInfo* event = Citadel().GetActiveTourneyPromo())
        m_data.tourneyId = event->start;
    m_askedLimits.push_back(limit);
    m_protocol->AddRequestToBatch(Args{{"offset", 0}, {"limit", limit}}, c_standings, "citadel_tournament", false);
}

void CitadelTournamentManager::OnGotTournamentData(const JsonValue& answer)
{
    if (m_askedLimits.empty())
        return;
    ReadInt(answer, "myPlace", m_data.myPlace);
    if (TakeFirst(m_askedLimits) > 0)
    {
        m_data.top = ReadTop(answer);
        m_data.topLoaded = true;
        return m_ratingSignal.Call();
    }
    ReadInt(answer, "allianceStars", m_data.allianceStars);
    ReadInt(answer, "myStars", m_data.myStars);
    m_dataSignal.Call();
    if (int64_t rows = 0; ReadInt(answer, "maxPlace", rows))
        RequestTournamentData(std::max<int64_t>(rows, 1));
}

bool CitadelTournamentManager::RequestScoresData()
{
    const CitadelManager* citadel = Sl::Get<CitadelManager>();
    if (!citadel->IsTourneyActive() || !gc()->GetGameInfo().IsInClan() ||
        Buildings().GetCastleLevel() < citadel->GetNeedCastleLevel())
        return false;
    m_protocol->AddRequestToBatch(c_scores, "citadel_allianceTop", false);
    return true;
}

void CitadelTournamentManager::OnGotScoresData(const JsonValue& answer)
{
    m_scores = {};
    ReadInt(answer, "summary", m_scores.summary);
    EnumerateArr(answer, "top", [this](uint64_t, const JsonValue& member) {
        if (std::string userId; HasValue(member, "stars") && ReadString(member, "userId", userId))
            ReadInt(member, "stars", m_scores.starsByUser[userId]);
    });
    m_scoresSignal.Call();
}

// Finished ones

void CitadelTournamentManager::ReadTournamentRewards(const JsonValue& answer)
{
    m_notices.clear();
    EnumerateArr(answer, "notices", [this](uint64_t, const JsonValue& value) {
        if (Notice notice = ReadNotice(value))
            m_notices.push_back(std::move(notice));
    });
    std::ranges::stable_sort(m_notices, std::greater(), &CitadelTournamentNoticeData::tourneyId); // the newest first
}

CitadelTournamentManager::Notice CitadelTournamentManager::GetTournamentNoticeById(const std::string& id) const
{
    const auto found = std::ranges::find(m_notices, id, &CitadelTournamentNoticeData::id);
    return found != m_notices.end() ? *found : nullptr;
}

void CitadelTournamentManager::RequestTournamentNoticeTop(const Notice& notice)
{
    if (!notice || std::exchange(notice->topRequested, true))
        return;
    m_askedNotices.push_back(notice);
    m_protocol->AddRequestToBatch(Args{{"tourneyId", notice->tourneyId}, {"allianceId", notice->allianceId}}, c_result,
                                  "citadel_tournamentResult", false);
}

void CitadelTournamentManager::OnGotNoticeTop(const JsonValue& answer)
{
    if (m_askedNotices.empty())
        return;
    const Notice notice = TakeFirst(m_askedNotices);
    notice->topRequested = HasValue(answer, "myPlace"); // what was refused can be asked for again
    if (!notice->topRequested)
        return;
    ReadInt(answer, "myPlace", notice->place);
    notice->top = ReadTop(answer);
    notice->topLoaded = true;
    m_ratingSignal.Call();
}

void CitadelTournamentManager::ConsumeTournamentRewards(Notice notice)
{
    if (!notice)
        return;
    std::erase_if(m_notices, [&](const Notice& held) { return held->id == notice->id; });
    m_consumedTourneys.insert(notice->tourneyId);
    if (m_unrewardedTourney == notice->tourneyId)
    {
        m_unrewardedTourney = 0;
        ResetUnrewardedTourney();
    }
    Mail().FarmExpiringReward(notice->id);
}

void CitadelTournamentManager::ResetUnrewardedTourney()
{
    const CitadelManager* citadel = Sl::Get<CitadelManager>();
    const EventScheduleInfo* nearest = citadel->GetNearestTourneyPromo();
    if (!nearest)
    {
        m_unrewardedTourney = 0;
        return;
    }
    if (m_consumedTourneys.contains(nearest->start) || gc()->GetTimeLeft(nearest->end) < 1)
        return;
    const EventScheduleInfo* held = citadel->GetTourneyPromo(m_unrewardedTourney);
    if (held && held->end <= nearest->end)
        return;
    m_unrewardedTourney = nearest->start;
    m_unrewardedEnd = nearest->end;
}

bool CitadelTournamentManager::IsUnrewarded() const
{
    return m_unrewardedTourney >= 1 && gc()->GetTimeLeft(m_unrewardedEnd) < 0;
}

GAME_MANAGER(CitadelTournamentManager);
