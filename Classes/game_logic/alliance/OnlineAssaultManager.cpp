#include "game_logic/alliance/OnlineAssaultManager.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"

#include <algorithm>

using namespace JsonHelper;

namespace
{
constexpr const char* c_category = "OnlineAssaultManager";
constexpr const char* c_getActive = "battle_getActiveDefence";
constexpr const char* c_timeLeft = "elapsedTime"; // despite its name
} // namespace

void OnlineAssaultInfo::FromJson(const JsonValue& value)
{
    const JsonValue& attacker = GetValue(value, "attacker");
    ReadString(attacker, "villageCaption", villageCaption);
    ReadInt(attacker, "level", level);
    ReadString(GetValue(attacker, "alliance"), "title", allianceTitle);

    const GameLib* lib = gc()->GetGameLib();
    time = ReadInt(value, c_timeLeft, time) ? std::max(time, lib->GetOnlineAssaultMinTime())
                                            : lib->GetOnlineAssaultMaxTime();
}

OnlineAssaultManager::OnlineAssaultManager(GameProtocol* protocol, network::IPushClient* pushClient)
    : m_protocol(protocol),
      m_answers(protocol),
      m_pushes(pushClient)
{
    m_homeReady = EventBus::Instance()->m_homeSceneReady.Connect([this] {
        if (IsOnlineAssaultInProgress())
            m_started.Call(m_info);
    });
    m_answers.Add(c_getActive, this, &OnlineAssaultManager::OnGetBattleActive);
    m_pushes.Add("battle.start", this, &OnlineAssaultManager::OnOnlineAssaultStart);
    m_pushes.Add("battle.inProgress", this, &OnlineAssaultManager::OnOnlineAssaultInProgress);
    m_pushes.Add("battle.end", [this](const JsonValue&) { OnOnlineAssaultEnd(); });
}

void OnlineAssaultManager::GetBattleActive()
{
    m_protocol->AddRequestToBatch(c_getActive, c_getActive, false);
}

void OnlineAssaultManager::OnGetBattleActive(const JsonValue& answer)
{
    const bool isKnown = IsOnlineAssaultInProgress();
    OnlineAssaultInfo info;
    if (!IsNull(answer))
        info.FromJson(answer);
    if (info.time <= 0)
    {
        if (isKnown && m_protocol->IsAnswered(m_startHeard)) // the push of its end was missed
            OnOnlineAssaultEnd();
        return;
    }
    m_info = info;
    m_timeLeft = float(info.time);
    if (!isKnown && Home().GetHomeSceneState() == HomeMapController::HomeSceneState::Shown)
        m_started.Call(info); // it began while the player looked at another app
}

void OnlineAssaultManager::OnOnlineAssaultStart(const JsonValue& body)
{
    LoggerDoLog(ILogger::Critical, c_category, "Online assault start!");
    if (IsOnlineAssaultInProgress())
        return;
    m_info = {};
    m_info.FromJson(body);
    m_timeLeft = float(m_info.time);
    m_startHeard = m_protocol->GetNextCall();
    m_started.Call(m_info);
}

void OnlineAssaultManager::OnOnlineAssaultInProgress(const JsonValue& body)
{
    LoggerDoLog(ILogger::Info, c_category, "Online assault progress");
    if (!IsOnlineAssaultInProgress())
    {
        LoggerDoLog(ILogger::Error, c_category, "Online assault progress arrived, but start missed, starting...");
        OnOnlineAssaultStart(body);
    }
    ReadInt(body, c_timeLeft, m_timeLeft);
    if (IsOnlineAssaultInProgress())
        m_progressed.Call();
    else // nothing is left for the countdown to end
        OnOnlineAssaultEnd();
}

void OnlineAssaultManager::OnOnlineAssaultEnd()
{
    LoggerDoLog(ILogger::Critical, c_category, "Online assault end!");
    m_timeLeft = 0;
    m_ended.Call();
}

void OnlineAssaultManager::Update(float dt)
{
    if (!IsOnlineAssaultInProgress())
        return;
    m_timeLeft -= dt;
    if (IsOnlineAssaultInProgress())
        return;
    LoggerDoLog(ILogger::Error, c_category, "Online assault must end already!");
    OnOnlineAssaultEnd();
}

GAME_MANAGER(OnlineAssaultManager);
GAME_SYNC(AttackOnVillage, [] { Sl::Get<OnlineAssaultManager>()->GetBattleActive(); });
