#include "game_logic/alliance/ClanQuestManager.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Saturate.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/mail/MessageManager.h"
#include "network/GameProtocol.h"

#include <algorithm>
#include <limits>

using namespace JsonHelper;

namespace
{
constexpr const char* c_getStatus = "alliance_dailyQuest_getStatus";
constexpr int c_resetDelay = 5; // seconds after the end, when the server surely has the next quest
constexpr int64_t c_latestEnd = std::numeric_limits<uint32_t>::max(); // what comes after it is damaged
} // namespace

ClanQuestManager::ClanQuestManager(GameProtocol* protocol, network::IPushClient* pushClient)
    : m_protocol(protocol),
      m_answers(protocol),
      m_pushes(pushClient)
{
    m_answers.Add(c_getStatus, [this](const JsonValue& answer) {
        m_status = {};
        DoForVal(answer, "status", [this](const JsonValue& status) { FromJson(status); });
    });
    m_pushes.Add("alliance.dailyQuest.stars.add", [this](const JsonValue& status) {
        const int before = CountWonChests();
        FromJson(status);
        if (CountWonChests() > before)
            Mail().GetNotices(); // the chest comes with a letter
    });
}

void ClanQuestManager::RequestQuestStatus()
{
    m_protocol->AddRequestToBatch(c_getStatus, c_getStatus, false);
}

void ClanQuestManager::Reset()
{
    m_status = {};
    RequestQuestStatus();
}

void ClanQuestManager::FromJson(const JsonValue& value)
{
    m_status = {};
    ReadInt(value, "timestampStart", m_status.start);
    ReadInt(value, "timestampEnd", m_status.end);
    m_status.end = std::clamp<int64_t>(m_status.end, 0, c_latestEnd);
    ReadInt(value, "stars", m_status.clanStars);
    ReadBool(value, "starsRush", m_status.starsRush);
    DoForVal(value, "additionalChest", [this](const JsonValue& chest) {
        m_status.additionalChest = Lib::ClanChestStars();
        m_status.additionalChest->FromJson(chest);
    });
    EnumerateArr(value, "userStars", [this](uint64_t, const JsonValue& member) {
        if (std::string userId; ReadString(member, "userId", userId))
            m_status.memberStars[userId] = ReadInt<int>(GetValue(member, "stars"));
    });
    m_status.selfStars = utils::FindOrDefault(m_status.memberStars, gc()->GetGameInfo().GetId());

    if (m_status.end != m_scheduledEnd)
        OnNewQuest();
    else if (m_status.end > 0 && GetTimeLeft() < 0 && !m_resetSchedule.IsScheduled())
        m_resetSchedule.Schedule([this] { Reset(); },
                                 gc()->GetTime(c_resetDelay)); // the server is still in the old day
    m_statusSignal.Call();
}

void ClanQuestManager::OnNewQuest()
{
    m_scheduledEnd = m_status.end;
    m_resetSchedule.Unschedule();
    if (GetTimeLeft() >= 1 - c_resetDelay)
        m_resetSchedule.Schedule([this] { Reset(); }, utils::SaturatedSum(m_status.end, c_resetDelay));
    m_newStatusSignal.Call();
}

int64_t ClanQuestManager::GetTimeLeft() const
{
    return gc()->GetTimeLeft(m_status.end);
}

const std::vector<Lib::ClanChestStars>& ClanQuestManager::GetChestStars()
{
    std::vector<Lib::ClanChestStars>& chests = m_status.chests;
    if (!chests.empty())
        return chests;
    chests = Lib::Loc::Get<Lib::ClanQuestLib>()->GetChestStars();
    if (m_status.additionalChest)
        chests.push_back(*m_status.additionalChest);
    std::ranges::sort(chests, {}, &Lib::ClanChestStars::stars);
    int before = 0;
    for (Lib::ClanChestStars& chest : chests)
        chest.stars -= std::exchange(before, chest.stars);
    return chests;
}

int ClanQuestManager::CountWonChests()
{
    int won = 0;
    int stars = m_status.clanStars;
    for (const Lib::ClanChestStars& chest : GetChestStars())
        won += (stars -= chest.stars) >= 0;
    return won;
}

std::shared_ptr<ClanInfo> ClanQuestManager::SortClanInfoByQuestStars() const
{
    const auto own = gc()->GetGameInfo().GetClanInfo();
    if (!own)
        return nullptr;
    const auto clan = std::make_shared<ClanInfo>(*own);
    for (ClanMemberInfo& member : clan->members)
        member.questStars = utils::FindOrDefault(m_status.memberStars, member.id);
    std::ranges::stable_sort(clan->members, std::greater(), [](const ClanMemberInfo& member) {
        return std::pair(member.questStars, member.pvpScore);
    });
    return clan;
}

GAME_MANAGER(ClanQuestManager);
GAME_SYNC(AllianceQuest, [] { ClanQuest().RequestQuestStatus(); });
