/*
 * Finishes tutorial steps when the player's holdings match parameters read from JSON: a stock of a
 * resource, the size of an army, or membership of an alliance. CreateStateEvent picks the class,
 * and its constructor merely stores the parameters, so nothing is watched before Perform runs.
 * Perform looks at the present state first or subscribes to a game signal, and later signals
 * repeat the same test until it holds and NotifyDone is called. The callbacks capture the event
 * itself, which is why the connections are kept as its members.
 */
#include "game_logic/Tutor/events/EventParts.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/GameController.h"

// What the player owns.
namespace tutor::event
{
namespace
{
/// Done whenever the player's record comes with at least so much of a resource.
class ResourceEvent final : public EventBase
{
public:
    explicit ResourceEvent(const JsonValue& value)
        : EventBase(value),
          m_resourceId(Number(value, "resid", 0)),
          m_count(Number(value, "count", 0))
    {
    }

    void Perform() override
    {
        // Nothing here drops this connection once the amount is reached, so later records that
        // still hold enough report again.
        m_connection = gc()->GetGotGameInfoSignal().Connect([this] { Check(); });
        Check();
    }

private:
    void Check()
    {
        if (gc()->GetGameInfo().GetResource(m_resourceId) >= m_count)
            NotifyDone();
    }

    const int m_resourceId;
    const int m_count;
    ScopedConnection m_connection;
};

/// Waits until an army has exactly so many units, or sees to it.
class UnitsRecruitedEvent final : public EventBase
{
public:
    explicit UnitsRecruitedEvent(const JsonValue& value)
        : EventBase(value),
          m_army(Number(value, "army", 1)),
          m_unit(Number(value, "unit", 0)),
          m_count(Number(value, "count", 0)),
          m_withQueue(Flag(value, "queue")),
          m_withMissing(Flag(value, "replenish")),
          m_auto(Flag(value, "auto"))
    {
    }

    void Perform() override
    {
        // Signed on purpose: with 5 wanted and 3 present it is 2 and two units are enqueued; with
        // 7 present it is -2 and two are removed.
        const int lacking = m_count - GetCount();
        // Too many units keep the event waiting just as too few do.
        if (lacking != 0 && !m_auto)
            return Await();
        for (int i = 0; m_army > 0 && i < std::abs(lacking); ++i)
        {
            // A unit of 0 stands for the total of all types, but a request needs one concrete
            // type, so type 1 fills in.
            const int typeId = std::max(m_unit, 1);
            lacking > 0 ? Armies().Enqueue(m_army, typeId, false, false) : Armies().Remove(m_army, typeId, false);
        }
        // Reported right after the requests, without counting again.
        NotifyDone();
    }

private:
    int GetCount(int typeId) const
    {
        const ArmyItemInfo& info = Armies().GetUnitInfo(m_army, typeId);
        // The queue flag swaps one number for the other rather than adding them, while the missing
        // units come on top.
        return (m_withQueue ? info.count : info.ready) + (m_withMissing ? info.missing : 0);
    }

    int GetCount() const
    {
        if (m_army <= 0)
            return 0;
        if (m_unit > 0)
            return GetCount(m_unit);
        int count = 0;
        for (const int typeId : Armies().GetOrder(m_army, false))
            count += GetCount(typeId);
        return count;
    }

    void Await()
    {
        // Takes whatever arguments a signal passes, so one lambda serves both connections.
        const auto check = [this](auto...) {
            if (GetCount() != m_count)
                return;
            // Both connections go before the report, so a later change in the army cannot report a
            // second time.
            m_connections.ClearConnections();
            NotifyDone();
        };
        m_connections.ClearConnections();
        m_connections.AddConnection(Armies().GetResetConnection().Connect(check));
        m_connections.AddConnection(Armies().GetItemChangedConnection().Connect(check));
    }

    const int m_army;
    const int m_unit; // 0: all together
    const int m_count;
    const bool m_withQueue;
    const bool m_withMissing; // those that the army's preset lacks
    const bool m_auto;
    ConnectionContainer m_connections;
};

/// Waits for the player to have an alliance or none, or for that to change.
class AllianceChangedEvent final : public EventBase
{
public:
    explicit AllianceChangedEvent(const JsonValue& value) : EventBase(value), m_changeType(Text(value, "changeType")) {}

    void Perform() override
    {
        // Sets the baseline, so the first check compares the id with itself and the three kinds
        // that need a change cannot be done at once.
        m_lastAllianceId = gc()->GetGameInfo().GetAllianceId();
        if (Check())
            return NotifyDone();
        m_connection = gc()->GetGotGameInfoSignal().Connect([this] {
            if (Check())
                NotifyDone();
        });
    }

private:
    bool Check()
    {
        const int64_t now = gc()->GetGameInfo().GetAllianceId();
        // The remembered id moves on with every check, so a change is measured between successive
        // records: 0 to 7 is ENTERED, 7 to 9 CHANGED, 9 to 0 LEFT.
        const int64_t last = std::exchange(m_lastAllianceId, now);
        if (m_changeType == "ENTERED")
            return now > 0 && last <= 0;
        if (m_changeType == "CHANGED")
            return now > 0 && last > 0 && now != last;
        if (m_changeType == "LEFT")
            return now <= 0 && last > 0;
        // Any other text, even an empty one, waits for the player to have an alliance.
        return m_changeType == "NONE" ? now <= 0 : now > 0;
    }

    const std::string m_changeType;
    int64_t m_lastAllianceId = -1;
    ScopedConnection m_connection;
};
} // namespace

std::unique_ptr<EventBase> CreateStateEvent(Type type, const JsonValue& value)
{
    switch (type)
    {
    case Type::Resource:
        return std::make_unique<ResourceEvent>(value);
    case Type::UnitsRecruited:
        return std::make_unique<UnitsRecruitedEvent>(value);
    case Type::AllianceChanged:
        return std::make_unique<AllianceChangedEvent>(value);
    default:
        return nullptr;
    }
}
} // namespace tutor::event
