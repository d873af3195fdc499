#pragma once

#include "common/utils/Json.h"

#include <cstdint>

class GameProtocol;

/// The orders of one owner which the game carries out at once, before the server has heard of them. An answer that is
/// older than the last one would take it back, and has to be asked for again:
///
///     m_orders.Send("artefactCreate", Args{{"artefactId", id}});
///
///     if (!m_orders.AreKnown()) // in the handler of the list
///         return RequestArtefacts();
class Orders
{
public:
    explicit Orders(GameProtocol* protocol) : m_protocol(protocol) {}

    /// Queues an order. Its answer comes under the call's name, unless an ident is given.
    void Send(const char* call, const JVal& args, const char* ident = nullptr);
    void Send(const char* call);
    /// For an order that somebody else queues, just before or after this.
    void Expect();
    /// Whether the answer that is being read, or was read last, knows of all orders.
    bool AreKnown() const;

private:
    GameProtocol* m_protocol;
    uint64_t m_last = 0;
};
