/*
 * Holds the half of a push client that every transport shares: credentials, extensions,
 * subscriptions and signals. Process runs the extensions before InnerProcess, so a ping that an
 * extension queues can leave in the same frame. The transport overrides the Inner functions and
 * reports back through the CallSignal ones.
 */
#include "common/network/PushClientBase.h"

namespace network
{
void PushClientBase::Reconnect()
{
    Connect();
}

void PushClientBase::Disconnect()
{
    DisconnectWithReason(DisconnectReason::Requested);
}

void PushClientBase::DisconnectWithReason(DisconnectReason reason)
{
    // The transport closes before the listeners hear of it, so a listener that connects again at
    // once doesn't have its new connection torn down here.
    InnerDisconnect();
    CallSignalOnDisconnect(reason);
}

void PushClientBase::SetCredentials(const PushCredentials& credentials)
{
    m_credentials = credentials;
}

const PushCredentials& PushClientBase::GetCredentials() const
{
    // One shared empty set lets callers read host or token before any credentials came, without a
    // null check.
    static const PushCredentials none;
    return m_credentials ? *m_credentials : none;
}

const std::string& PushClientBase::GetToken() const
{
    return GetCredentials().token;
}

void PushClientBase::Process()
{
    ProcessExtensions();
    InnerProcess();
}

void PushClientBase::ProcessExtensions()
{
    // By index: an extension's work may lead to another extension being added.
    for (size_t i = 0; i < m_extensions.size(); ++i)
        m_extensions[i]->Process();
}

void PushClientBase::AddExtension(std::unique_ptr<IExtension> extension)
{
    m_extensions.push_back(std::move(extension));
}

void PushClientBase::ClearExtensions()
{
    m_extensions.clear();
}

Connectable<const JsonValue&>& PushClientBase::GetSignalForIdent(const std::string& type)
{
    // Creates the signal on first request, so a listener may come before the first push. Adding
    // further types to a map doesn't move this one, so the reference stays valid.
    return m_subscriptions[type];
}

Connectable<IPushClient::DisconnectReason>& PushClientBase::GetSignalOnDisconnect()
{
    return m_onDisconnect;
}

Connectable<>& PushClientBase::GetSignalOnConnect()
{
    return m_onConnect;
}

Connectable<const std::string&>& PushClientBase::GetSignalOnLogPush()
{
    return m_onLogPush;
}

void PushClientBase::CallSignalForIdent(const std::string& type, const JsonValue& body)
{
    // Looks up without creating: types that only the server names don't grow the map. A type once
    // asked for counts as handled even if nobody listens any more.
    const auto found = m_subscriptions.find(type);
    if (found == m_subscriptions.end())
        OnUnhandledIdent(type, body);
    else
        found->second.Call(body);
}

void PushClientBase::CallSignalOnConnect()
{
    m_onConnect.Call();
}

void PushClientBase::CallSignalOnDisconnect(DisconnectReason reason)
{
    m_onDisconnect.Call(reason);
}

void PushClientBase::CallSignalOnLogPush(const std::string& id)
{
    m_onLogPush.Call(id);
}
} // namespace network
