/*
 * Checks how listeners are connected, called and dropped, and how long their handles count.
 * ConnectAndNest changes and calls a signal from inside its own call; Signal reports this and puts
 * the new slots off, SafeSignal serves it silently. The other tests pin lifetimes: a plain handle
 * leaves its slot connected when it goes, a scoped one ends it, and handles may outlive the
 * signal.
 */
#include "common/utils/Signals.h"

#include "support/LogCapture.h"

#include <gtest/gtest.h>

using Calls = std::vector<std::string>;

TEST(Signals, CallsWhoIsConnected)
{
    LogCapture log;
    Signal<int, std::string> signal;
    Calls calls;
    const auto listener = [&](const char* name) {
        return [&calls, name](int number, std::string text) { calls.push_back(name + text + std::to_string(number)); };
    };

    SignalConnection plain = signal.Connect(listener("plain"));
    EXPECT_EQ(plain.GetId(), 1u);
    {
        // After this block forgotten is still called with 2 and 3, while scoped has ended with its
        // handle.
        const SignalConnection forgotten = signal.Connect(listener("forgotten"));
        const ScopedConnection scoped = signal.Connect(listener("scoped"));
        signal.Call(1, "-");
    }
    signal.Call(2, "-");
    plain = signal.Connect(listener("new")); // ends the old connection
    signal.Call(3, "-");
    EXPECT_EQ(calls, (Calls{"plain-1", "forgotten-1", "scoped-1", "plain-2", "forgotten-2", "forgotten-3", "new-3"}));
    EXPECT_TRUE(log.Lines().empty());
}

TEST(Signals, HandlesOutliveTheirSignal)
{
    ConnectionContainer connections;
    auto signal = std::make_unique<Signal<>>();
    SignalConnection plain = signal->Connect([] {});
    connections.AddConnection(signal->Connect([] {}));
    // Both handles now refer to a signal that is gone, and disconnecting them must do nothing.
    signal.reset();
    plain.Disconnect();
    connections.ClearConnections();
}

TEST(Signals, SlotRemovedDuringACallIsNotCalledAnyMore)
{
    LogCapture log;
    Signal<> signal;
    int calls = 0;
    ScopedConnection later;
    // Runs before the later slot and removes it, so that slot must be skipped within the same
    // call. The handle is declared first because the lambda refers to it before it is filled.
    const ScopedConnection first = signal.Connect([&] { later.Disconnect(); });
    later = signal.Connect([&] { ++calls; });
    signal.Call();
    signal.Call();
    EXPECT_EQ(calls, 0);
    EXPECT_TRUE(log.Lines().empty());
}

// Records who is called when a slot connects 20 others, drops one and calls the signal again. The
// slots refer to the locals here, so the signal must not be called after the return.
template <class Tested>
Calls ConnectAndNest(Tested& signal)
{
    Calls calls;
    int depth = 0;
    std::vector<SignalConnection> added;
    SignalConnection dropped;
    signal.Connect([&] {
        calls.push_back("outer" + std::to_string(++depth));
        if (depth == 1)
        {
            // Enough of them to move the slots if they were stored at once.
            for (int i = 0; i < 20; ++i)
                added.push_back(signal.Connect([&, i] {
                    if (i == 19)
                        calls.push_back("added");
                }));
            dropped.Disconnect();
            signal.Call();
        }
        --depth;
    });
    dropped = signal.Connect([&] { calls.push_back("dropped"); });
    signal.Call();
    calls.push_back("again");
    // The outer slot now prints 6 and, as depth isn't 1, neither connects nor nests again.
    depth = 5;
    signal.Call();
    return calls;
}

TEST(Signals, ChangesDuringACallAreReportedAndWait)
{
    LogCapture log;
    Signal<> signal;
    EXPECT_EQ(ConnectAndNest(signal), (Calls{"outer1", "outer2", "again", "outer6", "added"}));
    // 20 connects and one nested call make 21.
    EXPECT_EQ(log.Count("ASSERT m_callCount == 0"), 21);
    EXPECT_EQ(log.Count("Connect inside call cicle. Use SafeSignal."), 20);
    EXPECT_EQ(log.Count("Recursive signal call. Use SafeSignal."), 1);
}

TEST(Signals, SafeSignalServesNestedCallsWithoutReports)
{
    LogCapture log;
    SafeSignal<> signal;
    // The nested call reaches the new slots before outer2, and the rest of the running call
    // doesn't repeat them.
    EXPECT_EQ(ConnectAndNest(signal), (Calls{"outer1", "added", "outer2", "again", "outer6", "added"}));
    EXPECT_TRUE(log.Lines().empty());
}

TEST(Signals, SlotThatOwnsOtherConnectionsMayDisconnectThemWhenItGoes)
{
    SafeSignal<> signal;
    int calls = 0;
    auto owned = std::make_shared<ScopedConnection>(signal.Connect([&] { ++calls; }));
    // After the reset this slot holds the last reference, so dropping it disconnects another slot
    // of the same signal in the middle of the clean-up.
    SignalConnection owner = signal.Connect([owned] {});
    owned.reset();
    owner.Disconnect();
    signal.Call(); // drops the owner first
    signal.Call();
    EXPECT_EQ(calls, 0);
}
