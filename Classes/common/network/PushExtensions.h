#pragma once

#include "common/network/PushClient.h"

#include <functional>

namespace network
{
/// Connects again after a random wait whenever the client isn't connected.
class DisconnectExtension final : public IPushClient::IExtension
{
public:
    /// The wait lies between the bounds, in seconds; the upper one is excluded.
    DisconnectExtension(IPushClient& client, uint16_t lower, uint16_t upper);
    void Process() override;

private:
    int64_t m_reconnectTime = 0; // second after which to try; 0: no attempt planned
    uint16_t m_lower;
    uint16_t m_upper;
};

/// Pings at random intervals while the client is connected, the first time at once.
class AutoPingExtension final : public IPushClient::IExtension
{
public:
    AutoPingExtension(IPushClient& client, std::function<void()> ping, uint16_t lower, uint16_t upper);
    void Process() override;
    void Ping();

private:
    int64_t m_nextPingTime = 0; // 0: at the next chance
    std::function<void()> m_ping;
    uint16_t m_lower;
    uint16_t m_upper;
};
} // namespace network
