/*
 * Ties a window's script to the game through nodes that hang on the window: one keeps the shared
 * numbers, the others keep the name of a script function and call it when a button is released or
 * a signal fires. Each handler finds its window again through its parent, so it works only as that
 * window's child.
 */
#include "script/ScriptHandlers.h"

#include "Crusade/CrusadeManager.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "engine/ui/Control.h"
#include "game_logic/economy/ProtectionManager.h"

namespace
{
/// The window's child of that name, else a new one; without a name always a new one.
template <class Handler>
Handler* FindOrAdd(CCBLayer& dialog, const std::string& name)
{
    // A child of that name but of another type counts as missing, and a new node is then added
    // under the same name.
    auto* handler = name.empty() ? nullptr : dynamic_cast<Handler*>(dialog.childByName(name));
    if (!handler)
        dialog.addChild(handler = engine::make<Handler>(), 0, name);
    return handler;
}
} // namespace

int64_t ScriptContext::GetInt(const std::string& name) const
{
    return QX_ASSERT(HasInt(name), "Context int %s not found", name.c_str()) ? m_values.at(name) : 0;
}

void ScriptContext::AddInt(const std::string& name, int64_t value)
{
    // emplace leaves a known entry alone: after adding 1 and then 2 under one name, the second
    // call reports and the value is still 1.
    const auto result = m_values.emplace(name, value);
    QX_ASSERT(result.second, "Context int %s already added", name.c_str());
}

std::shared_ptr<ScriptContext> ScriptContextHandler::GetContext(CCBLayer* dialog)
{
    return dialog ? FindOrAdd<ScriptContextHandler>(*dialog, "m_scriptContext")->m_context : nullptr;
}

void ScriptHandler::Call() const
{
    // The cast is unchecked, since FindOrAdd puts handlers only into a CCBLayer. The function's
    // name goes as a copy, so it outlives this node if the script closes the window.
    if (const auto* dialog = static_cast<const CCBLayer*>(parent()))
        Sl::Get<IScriptManager>()->RunDialogScript(std::string(m_functionName), dialog->GetWindowName(),
                                                   dialog->GetElementId());
}

ScriptButtonHandler* ScriptButtonHandler::Create(CCBLayer* dialog, const std::string& member,
                                                 const std::string& function)
{
    auto* control = dialog && !function.empty() ? dynamic_cast<engine::Control*>(dialog->GetElement(member)) : nullptr;
    if (!control)
        return nullptr;
    // Unnamed, so that each button gets a handler of its own: a handler holds just one function
    // name.
    auto* handler = FindOrAdd<ScriptButtonHandler>(*dialog, "");
    handler->m_functionName = function;
    // The RefPtr keeps the handler alive for as long as the control holds this callback.
    control->addTarget(
        handler, "Handle", [kept = engine::RefPtr(handler)](engine::Control*, uint32_t) { kept->Call(); },
        engine::ControlEvent::TouchUpInside);
    return handler;
}

ScriptConnectionHandler* ScriptConnectionHandler::Create(CCBLayer* dialog, const std::string& signalName,
                                                         const std::string& function, const std::string& connectionName)
{
    if (signalName == "ProtectionUpdate")
        return CreateWithSignal(dialog, Sl::Get<ProtectionManager>()->GetUpdateSignal(), function, connectionName);
    if (signalName == "CrusadeDailyQuest")
        return CreateWithSignal(dialog, Voyage().GetQuestStarsConnection(), function, connectionName);
    QX_ASSERT(false, "Unexpected signal script connection %s", signalName.c_str());
    return nullptr;
}

ScriptConnectionHandler* ScriptConnectionHandler::CreateWithSignal(CCBLayer* dialog, Connectable<>& signal,
                                                                   const std::string& function,
                                                                   const std::string& connectionName)
{
    if (!dialog || function.empty())
        return nullptr;
    // With the connection name "Timer" the child is called "m_conenctionTimer". A second call with
    // that name finds the same handler and overwrites its function and connection, while unnamed
    // connections pile up side by side.
    auto* handler =
        FindOrAdd<ScriptConnectionHandler>(*dialog, connectionName.empty() ? "" : "m_conenction" + connectionName);
    handler->m_functionName = function;
    // The plain pointer will do here, because the handler owns the connection and ends it when it
    // goes.
    handler->m_connection = signal.Connect([handler] { handler->Call(); });
    return handler;
}
