/*
 * Links connection handles to signals through a shared record. The signal clears its pointer in
 * that record when it is destroyed, so a handle may outlive it and Disconnect then does nothing.
 * Moving a handle leaves the source with id 0 and no record.
 */
#include "common/utils/Signals.h"

#include "common/utils/Assert.h"

#include <utility>

SignalConnection::SignalConnection(SignalConnection&& other) noexcept
    : m_shared(std::move(other.m_shared)),
      m_id(std::exchange(other.m_id, 0))
{
}

SignalConnection& SignalConnection::operator=(SignalConnection&& other) noexcept
{
    if (this == &other)
        return *this;
    // The slot held so far must end first, as its id is about to be overwritten.
    Disconnect();
    m_shared = std::move(other.m_shared);
    m_id = std::exchange(other.m_id, 0);
    return *this;
}

void SignalConnection::Disconnect()
{
    if (!m_shared || !m_shared->signal)
        return;
    m_shared->signal->Disconnect(m_id);
    m_shared.reset();
    m_id = 0;
}

ConnectionContainer& ConnectionContainer::operator=(ConnectionContainer&& other) noexcept
{
    if (this == &other)
        return *this;
    ClearConnections();
    m_connections.swap(other.m_connections);
    return *this;
}

void ConnectionContainer::ClearConnections()
{
    while (!m_connections.empty())
        m_connections.pop_front();
}

void BaseSignal::ReportConnect(int m_callCount)
{
    QX_ASSERT(m_callCount == 0, "Connect inside call cicle. Use SafeSignal.");
}

void BaseSignal::ReportRemoval(int m_callCount)
{
    QX_ASSERT(m_callCount == 0, "Recursive signal call. Use SafeSignal.");
}
