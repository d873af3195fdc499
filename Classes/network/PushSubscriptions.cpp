#include "network/PushSubscriptions.h"

#include "common/network/PushClient.h"

void PushSubscriptions::Add(const std::string& type, const std::function<void(const JsonValue&)>& handler)
{
    m_connections.AddConnection(m_client->GetSignalForIdent(type).Connect(handler));
}
