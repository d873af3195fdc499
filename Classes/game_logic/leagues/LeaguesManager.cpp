#include "game_logic/leagues/LeaguesManager.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteFrameCache.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/mail/MessageManager.h"
#include "network/GameProtocol.h"

using namespace JsonHelper;
using utils::string::toString;

namespace
{
constexpr size_t c_winners = 3;

// By the number of a league's name.
const engine::Color3B c_divisionColors[] = {{0, 0, 0},       {236, 201, 131}, {200, 232, 254}, {253, 223, 131},
                                            {199, 245, 244}, {253, 223, 131}, {235, 230, 223}, {253, 234, 99}};

LeagueParameters ReadLeague(const JsonValue& value)
{
    LeagueParameters league;
    ReadInt(value, "typeId", league.typeId);
    ReadInt(value, "score", league.score);
    ReadInt(value, "dropDowmScore", league.dropDownScore);
    ReadInt(value, "size", league.size);
    ReadInt(value, "name", league.name);
    ReadInt(value, "division", league.division);
    ReadBool(value, "legendary", league.legendary);
    utils::gift::ReadResourceMap(value, "bonus", league.bonus);
    return league;
}

LeagueMember ReadMember(const JsonValue& value)
{
    LeagueMember member;
    ReadString(value, "userId", member.userId);
    ReadString(value, "villageCaption", member.villageCaption);
    ReadString(GetValue(value, "alliance"), "id", member.allianceId);
    ReadString(GetValue(value, "alliance"), "title", member.allianceTitle);
    ReadInt(value, "level", member.level);
    ReadInt(value, "pvpScore", member.pvpScore);
    ReadInt(value, "place", member.place);
    ReadInt(value, "diff", member.diff);
    ReadInt(value, "attackWins", member.attackWins);
    ReadInt(value, "defenseWins", member.defenseWins);
    return member;
}

engine::Sprite* Picture(const std::string& name)
{
    engine::SpriteFrame* frame = engine::SpriteFrameCache::instance().get(name + ".png");
    return frame ? engine::Sprite::createWithFrame(frame) : nullptr;
}
} // namespace

LeaguesManager::LeaguesManager(GameProtocol* protocol, network::IPushClient* pushClient)
    : m_protocol(protocol),
      m_mail(Mail().GetMailSignal().Connect([this] { OnMail(); })),
      m_answers(protocol),
      m_pushes(pushClient)
{
    m_answers.Add("getMyLeague", this, &LeaguesManager::OnGotLeagueInfo);
    m_answers.Add("leagueWinners", this, &LeaguesManager::OnGotWinners);
    m_answers.Add("getLegendaryLeague",
                  [this](const JsonValue& rows) { m_legendaryTop = ReadMembers(rows, m_legendaryTypeId); });
    m_pushes.Add("league.seasonStart", this, &LeaguesManager::OnSeasonStart);
}

void LeaguesManager::OnGotLibData(const JsonValue& root)
{
    const JsonValue& rule = GetValue(root, "rule");
    const JsonValue& leagues = GetValue(rule, "userPvpLeague");
    ReadInt(leagues, "legendaryResourceId", m_legendaryResourceId);
    ReadInt(leagues, "rewardDestructionThreshold", m_rewardDestructionThreshold);
    EnumerateArr(leagues, "league", [this](uint64_t, const JsonValue& value) {
        const LeagueParameters league = ReadLeague(value);
        m_leagues[league.typeId] = league;
        if (league.legendary)
            m_legendaryTypeId = league.typeId;
    });
    ReadInt(rule, "allianceTopUserMinPvpStars", m_allianceTopUserMinPvpStars);
}

// The lists

void LeaguesManager::RequestLeaguesInfo()
{
    m_protocol->AddRequestToBatch("getMyLeague", "league_myTop", false);
    if (m_winners.empty())
        m_protocol->AddRequestToBatch("leagueWinners", "league_previousWinners", false);
}

void LeaguesManager::RequestLegendaryInfo()
{
    m_protocol->AddRequestToBatch("getLegendaryLeague", "league_legendaryTop", false);
}

void LeaguesManager::OnGotLeagueInfo(const JsonValue& answer)
{
    const LeagueInfo before = m_info;
    ReadInt(answer, "leagueTypeId", m_info.leagueTypeId);
    ReadInt(answer, "myPlace", m_info.myPlace);
    ReadBool(answer, "seasonCalculationIsActive", m_info.seasonCalculationIsActive);
    ReadSeason(GetValue(answer, "seasonInfo"));
    ScheduleNextUpdate();
    m_info.top = ReadMembers(GetValue(answer, "top"), m_info.leagueTypeId);
    if (!IsInLegendaryLeague())
        RequestLegendaryInfo();
    if (m_info != before)
        m_infoSignal.Call();
}

std::vector<LeagueMember> LeaguesManager::ReadMembers(const JsonValue& rows, int32_t typeId) const
{
    std::vector<LeagueMember> members;
    const LeagueParameters* league = utils::Find(m_leagues, typeId);
    if (!league)
        return members;
    bool separated = false;
    EnumerateArr(rows, [&](uint64_t, const JsonValue& row) {
        if (int32_t score = 0; !separated && ReadInt(row, "pvpScore", score) && score < league->score)
            separated = members.emplace_back().isSeparator = true;
        members.push_back(ReadMember(row));
    });
    return members;
}

void LeaguesManager::OnGotWinners(const JsonValue& answer)
{
    m_winners.clear();
    EnumerateArr(answer, [this](uint64_t, const JsonValue& row) {
        const LeagueMember member = ReadMember(row);
        m_winners.push_back({member.place, member.pvpScore, member.villageCaption});
        return m_winners.size() == c_winners;
    });
    LoggerDoLog(ILogger::Debug, "LeaguesManager", "previous winners: %d", int(m_winners.size()));
    if (!m_winners.empty()) // they weren't known when the list was told
        m_infoSignal.Call();
}

// Seasons

void LeaguesManager::ReadSeason(const JsonValue& season)
{
    ReadInt(season, "timestampStart", m_info.seasonStart);
    ReadInt(season, "timestampEnd", m_info.seasonEnd);
    ReadString(season, "seasonTitle", m_info.seasonTitle);
}

void LeaguesManager::ScheduleNextUpdate()
{
    m_awaitsSeason = false;
    m_schedule.Unschedule();
    if (gc()->GetTimeLeft(m_info.seasonStart) >= 1)
        m_schedule.Schedule(
            [this] {
                ScheduleNextUpdate();
                m_infoSignal.Call();
            },
            m_info.seasonStart + 1);
    else if (m_info.seasonCalculationIsActive)
        return AwaitSeason();
    else if (gc()->GetTimeLeft(m_info.seasonEnd) >= 1)
        m_schedule.Schedule([this] { OnSeasonEnd(); }, m_info.seasonEnd);
    else if (m_info.seasonEnd > 0) // the last one's, still
        return AwaitSeason();
    m_nextSeason.Stop();
}

/// The server tells of the new one, but not whom it doesn't reach. So it is asked as well, until it knows.
void LeaguesManager::AwaitSeason()
{
    m_awaitsSeason = true;
    m_nextSeason.AskFrom(gc()->GetTime(0));
}

void LeaguesManager::OnSeasonEnd()
{
    AwaitSeason();
    if (m_info.leagueTypeId == 0) // those in a league get their result by mail
    {
        m_seasonResult = {true, 0, 0, m_info.seasonTitle, m_seasonResult.reward};
        m_newsSignal.Call();
    }
    m_info.seasonCalculationIsActive = true;
    m_info.seasonStart = m_info.seasonEnd = 0;
    m_info.top.clear();
    m_winners.clear();
    m_infoSignal.Call();
}

void LeaguesManager::OnSeasonStart(const JsonValue& body)
{
    if (!std::exchange(m_awaitsSeason, false))
        return;
    m_info.seasonCalculationIsActive = false;
    m_info.leagueTypeId = m_info.myPlace = 0;
    ReadSeason(body);
    m_info.top.clear();
    RequestLeaguesInfo(); // the push says no more than when it ends
    m_infoSignal.Call();
    m_guiSignal.Call();
}

bool LeaguesManager::IsSeasonActive() const
{
    return !m_info.seasonCalculationIsActive && gc()->GetTimeLeft(m_info.seasonStart) < 0 &&
           gc()->GetTimeLeft(m_info.seasonEnd) >= 0;
}

// News

void LeaguesManager::OnMail()
{
    const MessageManager* mail = Sl::Get<MessageManager>();
    const auto result = mail->GetSeasonResultMessage();
    const auto change = mail->GetLeagueChangeMessage();
    if (result)
        m_seasonResult = {true, result->leagueTypeId, result->place, result->season, result->reward};
    if (change)
        m_change = {change->fromTypeId, change->currentTypeId};
    if (!result && !change)
        return;
    m_newsSignal.Call();
    m_guiSignal.Call();
}

void LeaguesManager::ResetLeagueChangeInfo()
{
    Mail().RemoveLeagueChangeMessage();
    m_change = {};
    m_guiSignal.Call();
}

void LeaguesManager::ResetLeagueSeasonResult()
{
    if (IsLegendary(m_seasonResult.leagueTypeId))
        gc()->GetSelfInfo(); // brings the medals
    Mail().RemoveSeasonResultMessage();
    m_seasonResult = {};
    m_guiSignal.Call();
}

// Rules and looks

bool LeaguesManager::IsLegendary(int32_t typeId) const
{
    return utils::FindOrDefault(m_leagues, typeId).legendary;
}

int32_t LeaguesManager::GetMinimumScore() const
{
    return utils::FindOrDefault(m_leagues, 1).score;
}

float LeaguesManager::GetRewardMultiplier(int32_t destruction) const
{
    const int32_t whole = m_rewardDestructionThreshold;
    return whole >= 1 && destruction < whole ? float(destruction) / float(whole) : 1;
}

std::string LeaguesManager::GetLeagueName(int32_t typeId) const
{
    const LeagueParameters* league = utils::Find(m_leagues, typeId);
    return league ? tr("T_LEAGUE_NAME_" + toString(league->name)) : std::string();
}

std::string LeaguesManager::GetLeagueLongName(int32_t typeId) const
{
    const LeagueParameters* league = utils::Find(m_leagues, typeId);
    return league ? tr("T_LEAGUE_LONG_NAME_" + toString(league->name)) : std::string();
}

std::string LeaguesManager::GetLeagueDivision(int32_t typeId) const
{
    const int32_t division = utils::FindOrDefault(m_leagues, typeId).division;
    return division != 0 ? tr("T_LEAGUE_DIVISION_" + toString(division)) : std::string();
}

std::string LeaguesManager::GetLeagueTitle(int32_t typeId, bool isLong) const
{
    const std::string name = isLong ? GetLeagueLongName(typeId) : GetLeagueName(typeId);
    const std::string division = GetLeagueDivision(typeId);
    return division.empty() ? name : name + " " + division;
}

engine::Sprite* LeaguesManager::GetLeagueBigIcon(int32_t typeId) const
{
    if (const LeagueParameters* league = utils::Find(m_leagues, typeId))
        return Picture("icons/league_" + toString(league->name));
    return typeId == 0 ? Picture("pics/no_league") : nullptr;
}

engine::Sprite* LeaguesManager::GetLeagueSmallIcon(int32_t typeId) const
{
    return Picture("league_small_" + toString(utils::FindOrDefault(m_leagues, typeId).name));
}

engine::Sprite* LeaguesManager::GetLeagueDivisionMark(int32_t typeId) const
{
    const LeagueParameters* league = utils::Find(m_leagues, typeId);
    return league ? Picture("icons/league_element_" + toString(league->name)) : nullptr;
}

const engine::Color3B& LeaguesManager::GetDivisionColor(int32_t typeId) const
{
    const auto name = size_t(utils::FindOrDefault(m_leagues, typeId).name);
    return c_divisionColors[name < std::size(c_divisionColors) ? name : 0];
}

GAME_MANAGER(LeaguesManager);
GAME_SYNC(Leagues, [] { Leagues().RequestLeaguesInfo(); });
