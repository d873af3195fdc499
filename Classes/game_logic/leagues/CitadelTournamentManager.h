#pragma once

#include "common/utils/Signals.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "network/Subscriptions.h"

#include <deque>
#include <set>

/// An alliance in the ranking of a tournament.
struct CitadelClanRatingData
{
    int32_t allianceId = 0;
    std::string icon;
    int32_t place = 0;
    std::string title;
    int64_t value = 0; // stars
};

/// The running tournament; -1 stands for what isn't known yet.
struct CitadelTournamentData
{
    int64_t tourneyId = 0; // the start of its event
    int64_t allianceStars = -1;
    int64_t myStars = -1;
    std::vector<CitadelClanRatingData> top;
    bool topLoaded = false;
    int64_t myPlace = -1;
};

/// The stars of the own alliance.
struct CitadelScores
{
    int32_t summary = 0;
    std::map<std::string, int32_t> starsByUser;
};

/// How a finished tournament went for the player.
struct CitadelTournamentNoticeData
{
    std::string id;
    int64_t tourneyId = 0;
    int32_t promoId = 0;
    int32_t userStars = 0;
    bool allianceWin = false;
    int64_t allianceId = -1;
    int32_t minRewardStars = 0;
    bool topRequested = false;
    std::vector<CitadelClanRatingData> top;
    bool topLoaded = false;
    int64_t place = -1;
    std::vector<Gift> reward;
};

/// The contest of alliances for the stars of the citadel: standings, results and their rewards.
class CitadelTournamentManager final : public GameLibListener
{
public:
    using Notice = std::shared_ptr<CitadelTournamentNoticeData>;

    explicit CitadelTournamentManager(GameProtocol* protocol);

    void OnGotLibData(const JsonValue&) override { ResetUnrewardedTourney(); }

    // The running tournament

    /// Asks for so many rows of the ranking. With 0 the summary comes first, and then as many rows as there are.
    void RequestTournamentData(int64_t limit);
    const CitadelTournamentData& GetTournamentData() const { return m_data; }
    /// False, and nothing is asked, when the player takes no part.
    bool RequestScoresData();
    const CitadelScores& GetScores() const { return m_scores; }

    // Finished ones

    /// Takes the results of finished tournaments from the mail.
    void ReadTournamentRewards(const JsonValue& answer);
    bool CanShowReward() const { return !m_notices.empty(); }
    Notice GetTournamentLastNotice() const { return m_notices.empty() ? nullptr : m_notices.front(); }
    Notice GetTournamentNoticeById(const std::string& id) const;
    /// Asks for the ranking of the notice's tournament, once for each notice.
    void RequestTournamentNoticeTop(const Notice& notice);
    void ConsumeTournamentRewards(Notice notice);
    /// A tournament that the player saw running is over, and its reward not yet taken.
    bool IsUnrewarded() const;
    void ResetUnrewardedTourney();

    Connectable<>& GetTournamentDataSignal() { return m_dataSignal; }
    /// A ranking has come, the running one or a notice's.
    Connectable<>& GetTournamentRatingSignal() { return m_ratingSignal; }
    Connectable<>& GetAllianceScoresSignal() { return m_scoresSignal; }

private:
    void OnGotTournamentData(const JsonValue& answer);
    void OnGotNoticeTop(const JsonValue& answer);
    void OnGotScoresData(const JsonValue& answer);

    GameProtocol* m_protocol;
    CitadelTournamentData m_data;
    CitadelScores m_scores;
    std::vector<Notice> m_notices;
    int64_t m_unrewardedTourney = 0;
    int64_t m_unrewardedEnd = 0; // the calendar forgets it
    std::set<int64_t> m_consumedTourneys;

    // The calls under way. Answers don't say what they are for, but come in this order.
    std::deque<int64_t> m_askedLimits;
    std::deque<Notice> m_askedNotices;

    Signal<> m_dataSignal;
    Signal<> m_ratingSignal;
    Signal<> m_scoresSignal;
    Subscriptions m_answers;
    ScopedConnection m_protocolStatus;
};
