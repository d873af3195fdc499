#pragma once

#include "common/network/PushClient.h"
#include "common/utils/Signals.h"

#include <memory>
#include <string>

class GameProtocol;
class StatManager;
class SystemEvents;

namespace rpc
{
/// Fetches from the game server what the push server wants to see, and keeps the push client connected.
class PushDManager
{
public:
    /// The system events may be null.
    PushDManager(GameProtocol* protocol, network::IPushClient* client, SystemEvents* events, StatManager* stats);
    ~PushDManager();

    /// Asks for the credentials with the next batch.
    void RequestCredentials();
    /// The transport, "udp" or "websocket", and its credentials.
    Connectable<const std::string&, const network::PushCredentials&>& SignalOnCredentials();

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};
} // namespace rpc
