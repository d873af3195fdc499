/*
 * Gives a push client two timers that run once a frame: one reconnects a lost line after a random
 * wait, the other pings while the line is up. Both compare whole seconds of the clock, and a
 * stored time of 0 means that none is set.
 */
#include "common/network/PushExtensions.h"

#include "common/utils/Logger.h"
#include "common/utils/Time.h"
#include "engine/base/Random.h"

namespace network
{
namespace
{
constexpr const char* c_disconnectCategory = "DisconnectExtension";

/// Not from the game's generator: when the line comes and goes is no part of a seeded sequence.
int DrawSeconds(int least, int below)
{
    // The fraction is cut off: for 5 and 10, a draw of 0.5 gives 5 + int(2.5) = 7.
    return least + int(engine::random::unit() * float(below - least));
}
} // namespace

DisconnectExtension::DisconnectExtension(IPushClient& client, uint16_t lower, uint16_t upper)
    : IExtension(client),
      m_lower(lower),
      m_upper(upper)
{
}

void DisconnectExtension::Process()
{
    if (m_client.IsConnected())
    {
        m_reconnectTime = 0;
        return;
    }

    const int64_t now = utils::time::TimeSeconds();
    if (m_reconnectTime == 0)
    {
        // The first frame without a connection only sets the time; a later one acts on it.
        m_reconnectTime = now + DrawSeconds(m_lower, m_upper);
        LoggerDoLog(ILogger::Debug, c_disconnectCategory, "Set reconnect time to %lld", (long long)m_reconnectTime);
        return;
    }
    if (now <= m_reconnectTime)
        return;

    LoggerDoLog(ILogger::Debug, c_disconnectCategory, "It's time to reconnect!");
    m_client.Reconnect();
    // Cleared after the attempt, so if the line is still down the next frame draws a new wait.
    m_reconnectTime = 0;
}

AutoPingExtension::AutoPingExtension(IPushClient& client, std::function<void()> ping, uint16_t lower, uint16_t upper)
    : IExtension(client),
      m_ping(std::move(ping)),
      m_lower(lower),
      m_upper(upper)
{
}

void AutoPingExtension::Process()
{
    if (!m_client.IsConnected())
        return;

    const int64_t now = utils::time::TimeSeconds();
    // The first connected frame pings at once. After that the second itself must have passed: a
    // time of 105 pings at 106.
    if (m_nextPingTime != 0 && now <= m_nextPingTime)
        return;
    Ping();
    m_nextPingTime = now + DrawSeconds(m_lower, m_upper);
}

void AutoPingExtension::Ping()
{
    m_ping();
}
} // namespace network
