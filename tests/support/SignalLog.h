#pragma once

#include "common/utils/Signals.h"

#include <tuple>
#include <utility>

/// Keeps the arguments of each call of a signal while it lives.
template <class... Args>
class SignalLog
{
public:
    explicit SignalLog(Connectable<Args...>& signal)
        : m_connection(signal.Connect([this](Args... args) { m_calls.emplace_back(args...); }))
    {
    }

    /// How many calls there were since the last taking.
    size_t TakeCount() { return std::exchange(m_calls, {}).size(); }

    /// One of their arguments.
    template <size_t Index = 0>
    auto Take()
    {
        std::vector<std::tuple_element_t<Index, Call>> values;
        for (const Call& call : std::exchange(m_calls, {}))
            values.push_back(std::get<Index>(call));
        return values;
    }

private:
    using Call = std::tuple<std::decay_t<Args>...>;

    std::vector<Call> m_calls;
    ScopedConnection m_connection;
};

template <class... Args>
SignalLog(Connectable<Args...>&) -> SignalLog<Args...>;

using Texts = std::vector<std::string>;
