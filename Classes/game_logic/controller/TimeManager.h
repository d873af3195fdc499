#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"

#include <cstdint>

class GameProtocol;

enum class TimeStatus
{
    NONE,        // no server time yet: the device's clock serves
    IN_PROGRESS, // asking or checking
    OK
};

/// Keeps the difference between the device's clock and the server's. All times are whole seconds since 1970.
class TimeManager
{
public:
    explicit TimeManager(GameProtocol* protocol);
    ~TimeManager();

    /// Asks the server at once.
    void RequestTime();
    /// Asks with the next batch whether the difference still holds.
    void CheckTime();

    /// Fired when the server's time was set.
    Connectable<>& GetTimeUpdateSignal() { return m_timeUpdateSignal; }
    /// Fired after each check of the time, with whether it has passed.
    Connectable<bool>& GetCheckTimeSignal() { return m_checkTimeSignal; }

    /// The server's time, that many seconds from now.
    int64_t GetTime(int shift) const;
    /// Seconds until a moment of server time; negative once it has passed.
    int64_t GetTimeLeft(int64_t timestamp) const;
    /// The year by which the yearly files are named: years of 365 days since the service began.
    int64_t GetServiceYear() const;
    TimeStatus GetTimeStatus() const { return m_status; }

private:
    void OnGotTime(const JsonValue& result);
    void OnGotTimeCheck(const JsonValue& result);

    GameProtocol* m_protocol;
    Signal<> m_timeUpdateSignal;
    Signal<bool> m_checkTimeSignal;
    int64_t m_checkAsked = 0; // server time
    TimeStatus m_status = TimeStatus::NONE;
};
