#pragma once

#include "common/utils/Signals.h"
#include "game_logic/loading/LoadingState.h"

#include <string>
#include <vector>

class GameProtocol;

namespace Loading
{
/// Waits for something that the server says. Nothing reaches it once it is finished or gone.
class WaitingState : public ILoadingState
{
public:
    bool IsFinished() const final { return m_isFinished; }
    void Finish() final
    {
        m_connection.Disconnect();
        m_isFinished = true;
    }

protected:
    ScopedConnection m_connection;

private:
    bool m_isFinished = false;
};

/// Asks which resource index is the current one, and has it fetched unless it is stored.
class CheckIndexVersionState final : public WaitingState
{
public:
    CheckIndexVersionState(GameProtocol* protocol, ILoadingListener* listener)
        : m_protocol(protocol),
          m_listener(listener)
    {
    }
    void Start() override;

private:
    void OnIndex(const std::string& path, const std::vector<std::string>& urls);

    GameProtocol* m_protocol;
    ILoadingListener* m_listener;
};

/// Asks for the server's time.
class GetTimeState final : public WaitingState
{
public:
    void Start() override;
};

/// Checks that the device's clock goes as before. If not, only a restart helps.
class CheckTimeState final : public WaitingState
{
public:
    explicit CheckTimeState(ILoadingListener* listener) : m_listener(listener) {}
    void Start() override;

private:
    ILoadingListener* m_listener;
};

/// Logs in and has the player's data fetched. Ends when the game is ready.
class ServerSyncState final : public WaitingState
{
public:
    ServerSyncState(GameProtocol* protocol, ILoadingListener* listener) : m_protocol(protocol), m_listener(listener) {}
    void Start() override;

private:
    void OnProtocolStatus();

    GameProtocol* m_protocol;
    ILoadingListener* m_listener;
    ScopedConnection m_protocolStatus;
};

/// Asks the server, after a pause, for what may have changed.
class RecoverState final : public ILoadingState
{
public:
    void Start() override;
    bool IsFinished() const override { return true; }
};

/// Opens the home scene.
class TransitToHomeState final : public ILoadingState
{
public:
    void Start() override;
    bool IsFinished() const override { return true; }
};
} // namespace Loading
