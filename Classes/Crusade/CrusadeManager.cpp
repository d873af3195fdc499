/*
 * Keeps the local copy of the crusade in step with the server. Requests go into the protocol's
 * batch under an answer name, and the subscriptions made in the constructor lead each answer to
 * its handler, which updates the copy and fires signals. Actions that are booked ahead are
 * corrected by fetching the info and the player's state again. The event's settings need both a
 * running event and loaded settings, so whichever comes last triggers their reading.
 */
#include "Crusade/CrusadeManager.h"

#include "Crusade/CrusadeUtils.h"
#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/mail/BattleMessage.h"
#include "game_logic/mail/MessageTypes.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include <algorithm>

using namespace JsonHelper;

namespace
{
constexpr const char* c_category = "CrusadeManager";
constexpr int c_dayDelay = 3; // seconds after which the server has surely begun the day
constexpr const char* c_getInfo = "crusade_getInfo";
constexpr const char* c_notices = "crusade_notices";
// Shared by all booked calls, so that one handler can deal with a refusal of any of them.
constexpr const char* c_booked = "crusade_booked";
constexpr const char* c_mapStateSetting = "crusadeMapState";
} // namespace

CrusadeManager::CrusadeManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add(c_getInfo, this, &CrusadeManager::OnGotState);
    m_subscriptions.Add(c_notices, this, &CrusadeManager::OnGotMessages);
    m_subscriptions.Add(c_battle, this, &CrusadeManager::OnGotBattle);
    // A first commit and a repeated one end alike, and the content of the answer isn't looked at.
    for (const char* ident : {c_commit, GameProtocol::c_repeatedCommit})
        m_subscriptions.Add(ident, [this](const JsonValue&) { OnCommit(); });
    m_subscriptions.Add(c_shop, this, &CrusadeManager::OnPurchaseDone);
    m_subscriptions.Add(c_chest, this, &CrusadeManager::OnRewardFarmed);
    m_subscriptions.Add(c_top, this, &CrusadeManager::OnGotTop);
    m_subscriptions.Add(c_allianceTop, this, &CrusadeManager::OnGotAllianceTop);
    m_subscriptions.Add(c_booked, [this](const JsonValue& answer) {
        // A success needs no work, because its effect was booked when the call was sent.
        if (answer.IsFalse() || HasValue(answer, "error"))
            RequestCrusadeInfo();
    });

    // Answers that are lost will never count these requests down, so the counters start again from
    // zero.
    m_connections.AddConnection(protocol->GetAnswersLostSignal().Connect([this] {
        m_openTopRequests = m_openAllianceTopRequests = 0;
        if (std::exchange(m_isOpeningChest, false))
            RequestCrusadeInfo(); // whether it is open
    }));
    m_connections.AddConnection(EventBus::Instance()->m_gameReady.Connect([this] { ReadUserSettings(); }));
    m_connections.AddConnection(IPromoEvents::Get().GetNotifySignal().Connect(
        [this](int, const std::string& promoType) { OnPromoActionsNotify(promoType); }));
}

// The event

int CrusadeManager::GetCurrentEventId() const
{
    const EventScheduleInfo* run = IPromoEvents::Get().GetCurrentEvent(PromoTypes::Crusade);
    return run ? run->eventId : -1;
}

const Lib::CrusadeLib::Event& CrusadeManager::Rules() const
{
    static const Lib::CrusadeLib::Event c_none;
    // Asking the library for event -1 would cause a report, so the case without an event is
    // settled first.
    return IsActive() ? CrusadeTable().GetEvent(GetCurrentEventId()) : c_none;
}

bool CrusadeManager::CheckTHLevel() const
{
    QX_ASSERT(IsActive(), "CheckTHLevel called wo active event");
    return Buildings().GetCastleLevel() >= Rules().minTHLevel;
}

void CrusadeManager::OnPromoActionsNotify(const std::string& promoType)
{
    // The notice also comes for other promo events and when a crusade has ended; the copy then
    // stays as it is.
    if (promoType != PromoTypes::Crusade || !IsActive())
        return;
    QX_ASSERT(IPromoEvents::Get().GetCurrentEvents(promoType)->size() == 1,
              "Another crusade event. Check crusade promo event schedule config.");
    CatchUp();
    RequestMessages(); // the journal begins anew, too
    // If the settings aren't loaded yet, ReadUserSettings reads these once the game is ready.
    if (UserSettings().IsUserSettingsReady())
        ReadEventSettings();
}

// The player's settings

void CrusadeManager::ReadUserSettings()
{
    const UserSettingsManager& settings = UserSettings();
    if (!QX_ASSERT(settings.IsUserSettingsReady(), "Crusade manager can't ReadUserSettings"))
        return;
    m_tutorState = uint32_t(settings.GetIntSetting(UserSettingKeys::CrusadeTutor, 0));
    // Without an event only the tutorial's state is read; OnPromoActionsNotify reads the rest when
    // one begins.
    if (IsActive())
        ReadEventSettings();
}

void CrusadeManager::ReadEventSettings()
{
    using namespace JsonHelperWrite;
    Crusade::CheckUserSettingsKey();
    ReadCrusadePacks();
    ReadSeen();

    // Cleared first, so that an event with nothing stored doesn't inherit the island of the last
    // one.
    m_mapState = {};
    const JVal& stored = Crusade::GetJsonUserSetting(c_mapStateSetting);
    if (IsNull(stored))
        return;
    int type = 0;
    ReadInt(GetValue(stored, "selectedIslandId"), m_mapState.selectedIslandId);
    ReadInt(GetValue(stored, "selectedIslandType"), type);
    // The stars aren't among the stored values; this call fills them in from the current state.
    SaveCrusadeMapState(Crusade::IslandType(type), m_mapState.selectedIslandId);
}

void CrusadeManager::StoreCrusadeMapState()
{
    Crusade::SetJsonUserSetting(c_mapStateSetting, Args{{"selectedIslandId", m_mapState.selectedIslandId},
                                                        {"selectedIslandType", int(m_mapState.selectedIslandType)}});
}

void CrusadeManager::SetTutorState(uint32_t steps)
{
    // An unchanged state isn't written to the settings again.
    if (std::exchange(m_tutorState, steps) != steps)
        UserSettings().SetSubSetting({UserSettingKeys::CrusadeTutor}, int(steps));
}

// The state

void CrusadeManager::Reset()
{
    // The old copy stays in use until OnGotState replaces it.
    RequestCrusadeInfo();
    RequestMessages();
    m_shopLocked = true;
    ClearCommit();
}

void CrusadeManager::RequestCrusadeInfo()
{
    LoggerDoLog(ILogger::Info, c_category, "request crusade info");
    // The first name is the one the answer is subscribed under, the second is the call. They
    // needn't be equal, as RequestMessages shows.
    m_protocol->AddRequestToBatch(c_getInfo, c_getInfo, false);
}

/// Sends a call whose effect is booked already. Should the server refuse it, the state mends the resources and the
/// info all else.
void CrusadeManager::SendBooked(const JVal& args, const char* call)
{
    m_protocol->AddRequestToBatch(args, c_booked, call, false);
    m_protocol->AddStateRequest();
}

void CrusadeManager::CatchUp()
{
    RequestCrusadeInfo();
    m_protocol->AddStateRequest();
}

void CrusadeManager::OnGotState(const JsonValue& answer)
{
    LoggerDoLog(ILogger::Info, c_category, "got crusade info");
    m_state.FromJson(answer);
    m_hasShopped = false;
    if (m_state.started)
    {
        // The running event's islands decide what is kept. While none runs, Rules lists no islands
        // and every mission goes.
        std::erase_if(m_state.missions, [this](const auto& mission) { return !IsMissionMap(mission.first); });
        ReadInt(answer, "place", m_place);

        ResourceManager& resources = Resources();
        const int energy = ReadInt<int>(GetValue(answer, "energyAmount"));
        // The id is -1 without an event, and there is no resource to set then.
        if (const int id = GetEventEnergyResourceId(); id >= 1 && resources.GetResource(id) != energy)
            resources.SetResource(id, energy);
        // Must follow the reading of the state, since the cap depends on the totems collected in
        // it.
        UpdateEnergy();
        ScheduleShopRefresh();
    }
    // Listeners are told even if the crusade hasn't started, as that is news to them too.
    m_questStarsSignal.Call();
    m_stateSignal.Call();
}

CrusadeState::Mission CrusadeManager::GetStarsAndProgress(int mapId) const
{
    return utils::FindOrDefault(m_state.missions, mapId);
}

bool CrusadeManager::IsMissionMap(int mapId) const
{
    return std::ranges::count(Rules().missionMaps, mapId) > 0;
}

/// The last totem that was taken sets the cap.
void CrusadeManager::UpdateEnergy()
{
    // The order of the list decides, not the size of the cap. With a basic cap of 10 and totems of
    // 12, 15 and 20, having the first two gives 15.
    m_energyCap = Rules().basicEnergyCap;
    for (const Lib::CrusadeLib::EnergyPoint& point : Rules().energyPoints)
    {
        if (IsEnergyCollected(point.id))
            m_energyCap = point.energyCap;
    }
}

void CrusadeManager::ScheduleShopRefresh()
{
    // Comes before the check, so that an old timer is dropped even when no next day is known.
    m_shopRefreshTimer.Unschedule();
    if (m_state.nextDay <= 0)
        return;
    // A server whose clock is behind still tells of the old day.
    const int64_t time = std::max<int64_t>(m_state.nextDay, gc()->GetTime(0)) + c_dayDelay;
    LoggerDoLog(ILogger::Info, c_category, "will refresh in %d sec", int(gc()->GetTimeLeft(time)));
    // With nextDay at 1000 this runs at 1003 if it is now 990, but at 1203 if it is already 1200.
    // An answer that still names the old day thus leads to another try after 3 seconds instead of
    // a request at once, over and over.
    m_shopRefreshTimer.Schedule([this] { OnNewDay(); }, time);
}

void CrusadeManager::OnNewDay()
{
    ResourceManager& resources = Resources();
    // Energy is filled up but never cut: with a cap of 15, 4 becomes 15 and 18 stays.
    if (const int id = GetEventEnergyResourceId(); id >= 1 && resources.GetResource(id) < m_energyCap)
        resources.SetResource(id, m_energyCap);
    // Yesterday's stars must not be offered as today's while the answer is under way.
    m_state.todayStars = -1;
    m_questStarsSignal.Call();
    // The answer replaces these guesses and, through OnGotState, sets the timer for the following
    // day.
    RequestCrusadeInfo();
}

// Reports of battles

void CrusadeManager::RequestMessages()
{
    m_protocol->AddRequestToBatch(c_notices, "crusade_getNotices", false);
}

void CrusadeManager::OnGotMessages(const JsonValue& answer)
{
    // The answer holds the whole journal, so the list is built anew, while the ids in m_committed
    // are kept and added to.
    m_messages.clear();
    EnumerateArr(answer, [this](uint64_t, const JsonValue& notice) {
        std::string id;
        if (MessageTypes::Of(notice) != "battle_log_crusade" || !ReadString(notice, "battleId", id))
            return;
        m_messages.push_back(std::make_shared<BattleMessage>(id, notice));
        if (ReadBool(GetValue(notice, "committed")))
            m_committed.insert(id);
    });
    m_messagesSignal.Call();
}

CrusadeManager::Message CrusadeManager::GetBestBattle(const std::string& enemyId) const
{
    // Pairs compare stars first, then progress, so 2 stars at 60 beat 1 star at 90. A missing
    // message or result ranks below every real one.
    const auto merit = [](const Message& message) {
        const BattleDefenseResult* result = message ? message->GetResult().GetResult() : nullptr;
        return result ? std::pair(result->stars, result->progress) : std::pair(-1, -1);
    };
    Message best;
    for (const Message& message : m_messages)
        if (message->GetEnemyId() == enemyId && merit(message) > merit(best))
            best = message;
    return best;
}

GAME_MANAGER(CrusadeManager);
// Voyage is called when the hook runs, not when it is registered.
GAME_SYNC(Crusade, [] { Voyage().Reset(); });
