#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"

#include <string>

namespace network
{
class IPushClient;
}

/// The handlers that one owner has for pushes. Keep it as a member: they end with it.
class PushSubscriptions
{
public:
    explicit PushSubscriptions(network::IPushClient* client) : m_client(client) {}

    /// The body is valid only during the call.
    void Add(const std::string& type, const std::function<void(const JsonValue& body)>& handler);

    template <class Owner>
    void Add(const std::string& type, std::type_identity_t<Owner>* owner, void (Owner::*method)(const JsonValue&))
    {
        Add(type, [owner, method](const JsonValue& body) { (owner->*method)(body); });
    }

private:
    network::IPushClient* m_client;
    ConnectionContainer m_connections;
};
