#pragma once

#include "common/utils/Signals.h"
#include "engine/scene/Node.h"

#include <map>

class CCBLayer;

/// Named numbers that a window's script, its texts and the game share while it is open.
class ScriptContext
{
public:
    /// 0, after a report, for an unknown name.
    int64_t GetInt(const std::string& name) const;
    bool HasInt(const std::string& name) const { return m_values.contains(name); }
    void SetInt(const std::string& name, int64_t value) { m_values[name] = value; }
    /// A known name is reported, and keeps its value.
    void AddInt(const std::string& name, int64_t value);

private:
    std::map<std::string, int64_t> m_values;
};

// Nodes that keep what a script has set up for its window. They are the window's children, and go with it.

class ScriptContextHandler final : public engine::Node
{
public:
    /// Made when first asked for; empty without a window.
    static std::shared_ptr<ScriptContext> GetContext(CCBLayer* dialog);

private:
    std::shared_ptr<ScriptContext> m_context = std::make_shared<ScriptContext>();
};

/// Calls a function of its window's script.
class ScriptHandler : public engine::Node
{
protected:
    void Call() const;

    std::string m_functionName;
};

class ScriptButtonHandler final : public ScriptHandler
{
public:
    /// Null when the member is no control.
    static ScriptButtonHandler* Create(CCBLayer* dialog, const std::string& member, const std::string& function);
};

class ScriptConnectionHandler final : public ScriptHandler
{
public:
    /// Calls the function at each "ProtectionUpdate" or "CrusadeDailyQuest". A named connection replaces its namesake.
    static ScriptConnectionHandler* Create(CCBLayer* dialog, const std::string& signalName, const std::string& function,
                                           const std::string& connectionName);
    static ScriptConnectionHandler* CreateWithSignal(CCBLayer* dialog, Connectable<>& signal,
                                                     const std::string& function, const std::string& connectionName);

    void Disconnect() { m_connection.Disconnect(); }

private:
    ScopedConnection m_connection;
};
