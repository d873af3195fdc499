#include "network/Subscriptions.h"

#include "network/GameProtocol.h"

Subscriptions::Subscriptions(GameProtocol* protocol)
    : m_protocol(std::shared_ptr<GameProtocol>(protocol->m_alive, protocol))
{
}

void Subscriptions::Add(const std::string& ident, std::function<void(const JsonValue&)> handler)
{
    if (const auto protocol = m_protocol.lock())
        protocol->m_handlers[ident] = {
            [handler = std::move(handler)](const std::string&, const JsonValue& result) { handler(result); }, this};
}

void Subscriptions::Remove(const std::string& ident)
{
    if (const auto protocol = m_protocol.lock())
        std::erase_if(protocol->m_handlers,
                      [&](const auto& entry) { return entry.second.owner == this && entry.first == ident; });
}

void Subscriptions::Clear()
{
    if (const auto protocol = m_protocol.lock())
        std::erase_if(protocol->m_handlers, [this](const auto& entry) { return entry.second.owner == this; });
}
