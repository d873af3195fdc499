/*
 * Sets the server clock in utils::time from the server's answers and computes the game's times
 * from it. RequestTime leads to OnGotTime, which sets the clock or asks again a second later.
 * CheckTime leads to OnGotTimeCheck, which only compares and leaves the clock as it is. Both
 * answers arrive through the subscriptions made in the constructor.
 */
#include "game_logic/controller/TimeManager.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Saturate.h"
#include "common/utils/Schedule.h"
#include "common/utils/Time.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/Wiring.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include <cstdlib>

namespace
{
constexpr int64_t c_earliestTime = 100; // an answer up to here is no time
constexpr int64_t c_tolerance = 119;
constexpr int c_mostRetries = 10;

int s_failures = 0;
} // namespace

TimeManager::TimeManager(GameProtocol* protocol) : m_protocol(protocol)
{
    utils::time::SetServerSeconds(utils::time::TimeSeconds());
    protocol->SubscribeToIdent("time", [this](const std::string&, const JsonValue& result) { OnGotTime(result); });
    protocol->SubscribeToIdent("timeCheck",
                               [this](const std::string&, const JsonValue& result) { OnGotTimeCheck(result); });
}

TimeManager::~TimeManager()
{
    // A retry from OnGotTime may still be waiting, and its lambda holds this object.
    engine::Scheduler::instance().unscheduleAll(this);
}

void TimeManager::RequestTime()
{
    // The first request leaves NONE in place, since no server time is known before an answer has
    // come.
    if (m_status != TimeStatus::NONE)
        m_status = TimeStatus::IN_PROGRESS;
    m_protocol->ExecuteSingleRpcCall("time", "getTime", Args(), false);
}

void TimeManager::CheckTime()
{
    if (m_status == TimeStatus::OK)
        m_status = TimeStatus::IN_PROGRESS;
    // One check in a batch is enough; a second call only renews m_checkAsked.
    if (!m_protocol->HaveIdentInBatch("timeCheck"))
        m_protocol->AddRequestToBatch("timeCheck", "getTime", true);
    m_checkAsked = utils::time::ServerSeconds();
}

void TimeManager::OnGotTime(const JsonValue& result)
{
    const int64_t time = JsonHelper::ReadInt<int64_t>(result);
    if (time > c_earliestTime)
    {
        m_status = TimeStatus::OK;
        utils::time::SetServerSeconds(time);
        m_timeUpdateSignal.Call();
        return;
    }

    // Counted from 0, ten bad answers are each followed by a retry; the eleventh resets the count
    // and reports the error.
    if (s_failures >= c_mostRetries)
    {
        s_failures = 0;
        return m_protocol->OnError(GameProtocol::Error::Protocol); // the player may try again
    }
    QX_ASSERT(false, "TimeManager::OnGotTime: Failed to get server time.");
    ++s_failures;
    ScheduleOnce([this](float) { RequestTime(); }, this, 1.0f, "TimeManager::RequsetTime");
}

void TimeManager::OnGotTimeCheck(const JsonValue& result)
{
    const int64_t now = utils::time::ServerSeconds();
    const int64_t time = JsonHelper::ReadInt<int64_t>(result);
    // With the clock at 10000, answers from 9881 to 10119 pass.
    const bool passed = time > c_earliestTime && std::abs(now - time) <= c_tolerance;
    // When more than 119 seconds lie between question and answer, a mismatch says little about the
    // clock, so the check starts over and no signal is fired yet.
    if (!passed && std::abs(now - m_checkAsked) > c_tolerance) // the app was away meanwhile
        return CheckTime();
    if (passed)
        m_status = TimeStatus::OK;
    m_checkTimeSignal.Call(passed);
}

int64_t TimeManager::GetTime(int shift) const
{
    QX_ASSERT(m_status != TimeStatus::NONE, "Server time diff not inited");
    return utils::time::ServerSeconds() + shift;
}

int64_t TimeManager::GetServiceYear() const
{
    constexpr int64_t c_firstYear = 963014400; // 2000-07-08
    constexpr int64_t c_yearLength = 365 * 86400;
    // Years count from 0: 994550399 is still in year 0, 994550400 begins year 1. Leap days aren't
    // considered, so each one moves the change of year a calendar day earlier.
    return (GetTime(0) - c_firstYear) / c_yearLength;
}

int64_t TimeManager::GetTimeLeft(int64_t timestamp) const
{
    QX_ASSERT(m_status != TimeStatus::NONE, "Server time diff not inited");
    return utils::SaturatedSum(timestamp, -utils::time::ServerSeconds());
}

GAME_MANAGER(TimeManager);
GAME_SYNC(Time, [] { Sl::Get<TimeManager>()->RequestTime(); });
