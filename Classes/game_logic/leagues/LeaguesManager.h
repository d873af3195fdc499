#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/RepeatedQuestion.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "network/PushSubscriptions.h"
#include "network/Subscriptions.h"

namespace engine
{
class Sprite;
struct Color3B;
} // namespace engine

/// A league of the design data.
struct LeagueParameters
{
    int32_t typeId = 0;
    int32_t score = 0; // where it begins
    int32_t dropDownScore = 0;
    int32_t size = 0;
    bool legendary = false;
    int32_t name = 0;     // the number in the names of its texts and pictures
    int32_t division = 0; // 0: none
    ResourceMap bonus;    // on top of the loot
};

/// A row of a league's list.
struct LeagueMember
{
    std::string userId;
    std::string villageCaption;
    std::string allianceId;
    std::string allianceTitle;
    int32_t level = 0;
    int32_t pvpScore = 0;
    int32_t place = 0;
    int32_t diff = 0; // of the place
    int32_t attackWins = 0;
    int32_t defenseWins = 0;
    bool isSeparator = false; // no player: those after it are below the league's score

    bool operator==(const LeagueMember&) const = default;
};

struct LeagueWinner
{
    int32_t place = 0;
    int32_t pvpScore = 0;
    std::string villageCaption;
};

/// The player's league in this season.
struct LeagueInfo
{
    int32_t leagueTypeId = 0; // 0: none
    int32_t myPlace = 0;
    bool seasonCalculationIsActive = false; // between two seasons
    int64_t seasonStart = 0;                // server time
    int64_t seasonEnd = 0;
    std::string seasonTitle;
    std::vector<LeagueMember> top;

    bool operator==(const LeagueInfo&) const = default;
};

struct LeagueChangeInfo
{
    int32_t fromTypeId = 0;
    int32_t currentTypeId = 0;
};

struct LeagueSeasonResult
{
    bool isSet = false;
    int32_t leagueTypeId = 0;
    int32_t place = 0;
    std::string season;
    CostPair reward;
};

/// The leagues into which players are ranked by their score, their seasons, and how they look.
class LeaguesManager final : public GameLibListener
{
public:
    /// The mail box must be in the registry.
    LeaguesManager(GameProtocol* protocol, network::IPushClient* pushClient);

    void OnGotLibData(const JsonValue& root) override;

    void RequestLeaguesInfo();
    void RequestLegendaryInfo();

    const LeagueInfo& GetLeagueInfo() const { return m_info; }
    const std::vector<LeagueMember>& GetLegendaryInfo() const { return m_legendaryTop; }
    /// The best three of the last season.
    const std::vector<LeagueWinner>& GetWinnersInfo() const { return m_winners; }
    int64_t GetSeasonStartTimestamp() const { return m_info.seasonStart; }
    int64_t GetSeasonEndTimestamp() const { return m_info.seasonEnd; }
    bool IsSeasonActive() const;
    bool IsInLegendaryLeague() const { return IsLegendary(m_info.leagueTypeId); }

    // News for the player, until they are reset as seen

    const LeagueSeasonResult& GetSeasonResult() const { return m_seasonResult; }
    const LeagueChangeInfo& GetLeagueChangeInfo() const { return m_change; }
    bool IsLeagueChanged() const { return m_change.fromTypeId != m_change.currentTypeId; }
    void ResetLeagueChangeInfo();
    void ResetLeagueSeasonResult();

    // Rules

    const std::map<int32_t, LeagueParameters>& GetLeaguesParameters() const { return m_leagues; }
    /// Where the first league begins.
    int32_t GetMinimumScore() const;
    int32_t GetMedalResourceId() const { return m_legendaryResourceId; }
    int32_t GetBrotherhoodTournamentMinPvpStars() const { return m_allianceTopUserMinPvpStars; }
    /// The share of the bonus that so much destruction earns.
    float GetRewardMultiplier(int32_t destruction) const;

    // Looks. An unknown league has empty texts and is black; a picture is a new sprite, or null.

    std::string GetLeagueName(int32_t typeId) const;
    std::string GetLeagueLongName(int32_t typeId) const;
    std::string GetLeagueDivision(int32_t typeId) const;
    /// Name and division; a long one on demand.
    std::string GetLeagueTitle(int32_t typeId, bool isLong = false) const;
    engine::Sprite* GetLeagueBigIcon(int32_t typeId) const;
    engine::Sprite* GetLeagueSmallIcon(int32_t typeId) const;
    engine::Sprite* GetLeagueDivisionMark(int32_t typeId) const;
    const engine::Color3B& GetDivisionColor(int32_t typeId) const;

    Connectable<>& GetLeagueInfoSignal() { return m_infoSignal; }
    /// A season's result or a change of league waits to be shown.
    Connectable<>& GetNewsSignal() { return m_newsSignal; }
    Connectable<>& GetGuiSignal() { return m_guiSignal; }

private:
    bool IsLegendary(int32_t typeId) const;
    std::vector<LeagueMember> ReadMembers(const JsonValue& rows, int32_t typeId) const;
    void ReadSeason(const JsonValue& season);
    void OnGotLeagueInfo(const JsonValue& answer);
    void OnGotWinners(const JsonValue& answer);
    void ScheduleNextUpdate();
    void AwaitSeason();
    void OnSeasonEnd();
    void OnSeasonStart(const JsonValue& body);
    void OnMail();

    GameProtocol* m_protocol;

    std::map<int32_t, LeagueParameters> m_leagues;
    int32_t m_legendaryTypeId = 0;
    int32_t m_legendaryResourceId = 0;
    int32_t m_rewardDestructionThreshold = 0;
    int32_t m_allianceTopUserMinPvpStars = 0;

    LeagueInfo m_info;
    std::vector<LeagueMember> m_legendaryTop;
    std::vector<LeagueWinner> m_winners;
    LeagueChangeInfo m_change;
    LeagueSeasonResult m_seasonResult;
    bool m_awaitsSeason = false; // only then the push of a new one counts

    Signal<> m_infoSignal;
    Signal<> m_newsSignal;
    Signal<> m_guiSignal;
    ScheduleContainer m_schedule;
    RepeatedQuestion m_nextSeason{[this] { RequestLeaguesInfo(); }};
    ScopedConnection m_mail;
    Subscriptions m_answers;
    PushSubscriptions m_pushes;
};

inline LeaguesManager& Leagues()
{
    return *Sl::Get<LeaguesManager>();
}
