#pragma once

#include "haxe/hxinternal/BattleCallbackHandler.h"

#include <cstdint>
#include <memory>
#include <tuple>
#include <vector>

/// One event of a simulation with its values.
class BattleCallbackData
{
public:
    virtual ~BattleCallbackData() = default;

    /// Calls the handler's operation for this event, and answers as that does.
    virtual bool HandleData(BattleCallbackHandler& handler) const = 0;
};

/// The event that this operation of BattleCallbackHandler takes.
template <auto Operation>
class BattleCallback;

template <class... Args, bool (BattleCallbackHandler::*Operation)(Args...)>
class BattleCallback<Operation> final : public BattleCallbackData
{
public:
    using Values = std::tuple<Args...>;

    template <class... Given>
    explicit BattleCallback(Given... values) : m_values(static_cast<Args>(values)...)
    {
    }

    bool HandleData(BattleCallbackHandler& handler) const override
    {
        return std::apply([&](Args... values) { return (handler.*Operation)(values...); }, m_values);
    }

private:
    Values m_values;
};

/// The events that a simulation sends at once, in their order.
struct BattleCallbacksData
{
    template <auto Operation, class... Values>
    void Add(Values... values)
    {
        records.push_back(std::make_unique<BattleCallback<Operation>>(values...));
    }

    void SetMilliseconds(int32_t left) { battleTime = left / 1000; }

    std::vector<std::unique_ptr<BattleCallbackData>> records;
    int32_t battleTime = 0; // whole seconds left
};
