#pragma once

#include "game_logic/economy/WantedContentTypes.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

/// A number or a text that says more about what the player wanted.
class ParamData
{
public:
    ParamData(int number) : m_isNumber(true), m_text(std::to_string(number)) {}
    ParamData(std::string text) : m_text(std::move(text)) {}

    const std::string& GetString() const { return m_text; }
    /// A text is reported, and read as far as it is a number.
    int GetInt() const;

private:
    bool m_isNumber = false;
    std::string m_text;
};

/// What the player wanted to do when something was missing, for the windows that offer it and for their analytics.
class WantedContentPacker
{
public:
    using Ptr = std::shared_ptr<WantedContentPacker>;
    using Params = std::map<WantedParamType, ParamData>;

    static Ptr Create(WantedActionType action, Params params = {});
    /// Packs an action with what most actions have: the id of the thing, or its id and level.
    static Ptr Create(WantedActionType action, int id);
    static Ptr Create(WantedActionType action, int id, int level);

    // A parameter keeps the value that it got first.

    void PackPair(WantedParamType type, ParamData value) { m_params.emplace(type, std::move(value)); }
    void PackGroup(const Params& params) { m_params.insert(params.begin(), params.end()); }

    WantedActionType GetActionType() const { return m_action; }
    /// The parameter as a number; 0, after a report, when it isn't packed.
    int GetParamInt(WantedParamType type) const;
    /// The parameter as a text; empty, after a report, when it isn't packed.
    const std::string& GetParamString(WantedParamType type) const;

    /// The action and its parameters by the names that analytics know.
    std::map<std::string, std::string> GenerateStringMap() const;

private:
    WantedActionType m_action = WantedActionType::None;
    Params m_params;
};

/// Owns the function that tries an action again once what was missing is bought. Whoever waits for the purchase
/// shares the holder; when the consumer, or any copy of it, goes, the holder is left empty.
class WantedContentConsumer
{
public:
    struct WantedContentCallback
    {
        std::function<void()> function;

        /// Nothing happens without a function.
        void Call() const;
    };
    using Callback = std::shared_ptr<WantedContentCallback>;

    /// A holder that nobody ever empties.
    static Callback CreatePermanentCallback(std::function<void()> function);

    WantedContentConsumer() = default;
    WantedContentConsumer(const WantedContentConsumer&) = default;
    WantedContentConsumer& operator=(const WantedContentConsumer&) = default;
    virtual ~WantedContentConsumer() { m_callback->function = nullptr; }

    Callback GetCallback() const { return m_callback; }
    void SetCallback(std::function<void()> function) { m_callback->function = std::move(function); }
    bool HasCallback() const { return bool(m_callback->function); }
    void Call() const { m_callback->Call(); }

private:
    Callback m_callback = std::make_shared<WantedContentCallback>();
};

namespace WantedParamsHelper
{
/// Adds under "type" what kind of thing the action's id names, where it names one.
void AddIdTypeParam(WantedActionType action, std::map<std::string, std::string>& params);
/// 1 economy, 2 defence, 3 army; 0 for anything else.
int GetBuildingsGroup(int typeId);
} // namespace WantedParamsHelper
