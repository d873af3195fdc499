#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <vector>

class BaseSignal;

/// Tells the connections of a signal whether it still lives.
struct SignalSharedData
{
    BaseSignal* signal;
};

/// A connection that ends only when asked to. Letting go of the handle leaves the slot connected.
class SignalConnection
{
public:
    SignalConnection() = default;
    SignalConnection(std::shared_ptr<SignalSharedData> shared, uint64_t id) : m_shared(std::move(shared)), m_id(id) {}
    SignalConnection(SignalConnection&& other) noexcept;
    SignalConnection& operator=(SignalConnection&& other) noexcept;

    /// The slot is never called again, not even by a call that is running.
    void Disconnect();

    uint64_t GetId() const { return m_id; }

private:
    std::shared_ptr<SignalSharedData> m_shared;
    uint64_t m_id = 0;
};

/// A connection that ends with its handle. Keep it as a member of the listener.
class ScopedConnection : public SignalConnection
{
public:
    ScopedConnection() = default;
    ScopedConnection(SignalConnection&& connection) noexcept : SignalConnection(std::move(connection)) {}
    ScopedConnection(ScopedConnection&&) noexcept = default;
    ScopedConnection& operator=(ScopedConnection&&) noexcept = default; // ends the old connection
    ~ScopedConnection() { Disconnect(); }
};

/// Holds the connections of a listener that has many.
class ConnectionContainer
{
public:
    ConnectionContainer() = default;
    ConnectionContainer(ConnectionContainer&&) = default;
    ConnectionContainer& operator=(ConnectionContainer&& other) noexcept;
    ~ConnectionContainer() { ClearConnections(); }

    void AddConnection(ScopedConnection connection) { m_connections.push_back(std::move(connection)); }
    void ClearConnections();

private:
    std::list<ScopedConnection> m_connections;
};

/// The face of a signal for those who may listen but not call.
template <class... Args>
class Connectable
{
public:
    virtual SignalConnection Connect(const std::function<void(Args...)>& slot) = 0;
    virtual ~Connectable() = default;
};

/// What all signals share: connection ids and the link to their handles.
class BaseSignal
{
public:
    BaseSignal(const BaseSignal&) = delete;
    BaseSignal& operator=(const BaseSignal&) = delete;

    /// Ends a connection by its id; an unknown id changes nothing.
    virtual void Disconnect(uint64_t id) = 0;

protected:
    BaseSignal() : m_shared(std::make_shared<SignalSharedData>(SignalSharedData{this})) {}
    virtual ~BaseSignal() = default;

    uint64_t GenId() { return ++m_lastId; }
    SignalConnection MakeHandle(uint64_t id) const { return {m_shared, id}; }
    void Expire() { m_shared->signal = nullptr; }

    static void ReportConnect(int m_callCount);
    static void ReportRemoval(int m_callCount);

private:
    uint64_t m_lastId = 0;
    std::shared_ptr<SignalSharedData> m_shared;
};

/// The slots in order of connection. While a call runs the list stays as it is: removed slots are only
/// marked, new ones wait in a list of their own.
template <bool Safe, class... Args>
class BasicSignal : public BaseSignal, public Connectable<Args...>
{
public:
    using Function = std::function<void(Args...)>;

    ~BasicSignal() override { Expire(); }

    SignalConnection Connect(const Function& function) override
    {
        if (!Safe && m_callCount)
            ReportConnect(m_callCount);
        Gc();
        const uint64_t id = GenId();
        (m_callCount ? m_added : m_slots).push_back({id, true, function});
        return MakeHandle(id);
    }

    void Call(Args... args)
    {
        Gc();
        const CallScope scope(*this);
        if (Safe && m_callCount > 1)
            CallAdded(args...);
        for (Slot& slot : m_slots)
        {
            if (slot.live)
                slot.function(args...);
        }
    }

    void Disconnect(uint64_t id) override
    {
        Slot* slot = Find(m_slots, id);
        if (!slot)
            slot = Find(m_added, id);
        if (!slot || !slot->live)
            return;
        slot->live = false;
        ++m_removed;
        ++m_unreported;
    }

    void DisconnectAll()
    {
        for (const std::vector<Slot>* list : {&m_slots, &m_added})
            for (const Slot& slot : *list)
                Disconnect(slot.id);
    }

private:
    struct Slot
    {
        uint64_t id;
        bool live;
        Function function;
    };

    struct CallScope
    {
        explicit CallScope(BasicSignal& owner) : signal(owner) { ++signal.m_callCount; }
        ~CallScope()
        {
            if (--signal.m_callCount == 0)
                signal.EndCalls();
        }
        BasicSignal& signal;
    };

    static Slot* Find(std::vector<Slot>& slots, uint64_t id)
    {
        const auto found = std::lower_bound(slots.begin(), slots.end(), id,
                                            [](const Slot& slot, uint64_t key) { return slot.id < key; });
        return found != slots.end() && found->id == id ? &*found : nullptr;
    }

    /// Drops removed slots, unless a call is running.
    void Gc()
    {
        if (!m_removed)
            return;
        if (m_callCount)
        {
            for (; !Safe && m_unreported; --m_unreported)
                ReportRemoval(m_callCount);
            return;
        }

        // What a dead slot captured may disconnect others when it goes, so it goes last.
        std::vector<Slot> dead;
        size_t kept = 0;
        for (size_t i = 0; i < m_slots.size(); ++i)
        {
            if (!m_slots[i].live)
                dead.push_back(std::move(m_slots[i]));
            else if (kept++ != i)
                m_slots[kept - 1] = std::move(m_slots[i]);
        }
        m_slots.erase(m_slots.begin() + long(kept), m_slots.end());
        m_removed = m_unreported = 0;
    }

    /// Slots connected during a call are served by the calls nested in it.
    void CallAdded(Args&... args)
    {
        for (size_t i = 0, count = m_added.size(); i < count; ++i)
        {
            if (!m_added[i].live)
                continue;
            const Function function = m_added[i].function; // a copy: the list may grow meanwhile
            function(args...);
        }
    }

    void EndCalls()
    {
        for (Slot& slot : m_added)
            m_slots.push_back(std::move(slot));
        m_added.clear();
        if (Safe)
            Gc();
    }

    std::vector<Slot> m_slots; // by id
    std::vector<Slot> m_added; // by id, all above those of m_slots
    int m_callCount = 0;
    int m_removed = 0;
    int m_unreported = 0;
};

/// Calls its slots with the given arguments. Connecting to it from one of its own calls is reported and takes
/// effect after the call. Engine thread only; it must outlive its own calls.
template <class... Args>
class Signal final : public BasicSignal<false, Args...>
{
};

/// A signal that may be connected to, disconnected from and called again while one of its calls runs.
template <class... Args>
class SafeSignal final : public BasicSignal<true, Args...>
{
};
