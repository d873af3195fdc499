#pragma once

#include "common/network/PushClient.h"
#include "common/utils/Signals.h"

#include <map>
#include <optional>
#include <vector>

namespace network
{
/// Everything of a push client that doesn't depend on its transport.
class PushClientBase : public IPushClient
{
public:
    void Reconnect() override;
    void Disconnect() override;
    void SetCredentials(const PushCredentials& credentials) override;
    void Process() override;
    Connectable<const JsonValue&>& GetSignalForIdent(const std::string& type) override;
    Connectable<DisconnectReason>& GetSignalOnDisconnect() override;
    Connectable<>& GetSignalOnConnect() override;
    void AddExtension(std::unique_ptr<IExtension> extension) override;
    void ClearExtensions() override;
    Connectable<const std::string&>& GetSignalOnLogPush() override;

    void DisconnectWithReason(DisconnectReason reason);
    /// Empty texts and port -1 before the first SetCredentials.
    const PushCredentials& GetCredentials() const;
    const std::string& GetToken() const;

protected:
    /// A push of a type that nobody ever asked for.
    virtual void OnUnhandledIdent(const std::string&, const JsonValue&) {}
    /// Receives and dispatches what has arrived.
    virtual void InnerProcess() {}
    virtual void InnerDisconnect() {}

    void ProcessExtensions();
    void CallSignalForIdent(const std::string& type, const JsonValue& body);
    void CallSignalOnConnect();
    void CallSignalOnDisconnect(DisconnectReason reason);
    void CallSignalOnLogPush(const std::string& id);

private:
    std::optional<PushCredentials> m_credentials;
    std::vector<std::unique_ptr<IExtension>> m_extensions;
    std::map<std::string, Signal<const JsonValue&>> m_subscriptions;
    SafeSignal<DisconnectReason> m_onDisconnect;
    SafeSignal<> m_onConnect;
    Signal<const std::string&> m_onLogPush;
};
} // namespace network
