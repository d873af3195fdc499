/*
 * Evaluates the Lua expressions embedded in texts and runs the functions of window scripts. The
 * window state holds one script's functions at a time, so calling a function of another window
 * runs that window's text again first. Scripts are read from disk once and kept by name, and
 * failures are remembered so that a broken script isn't run over and over.
 */
#include "script/LuaManager.h"

#include "common/utils/Assert.h"
#include "engine/files/Files.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/ScriptLib.h"
#include "script/ScriptCallbacks.h"
#include "script/ScriptState.h"

namespace
{
void DefineFunction(ScriptState& state, const Lib::Script& script)
{
    if (script.name.empty() || script.name.find(' ') != std::string::npos || script.code.empty())
        return;
    // Name "sum", parameters "a, b" and code "return a + b" become "script.sum = function (a, b)
    // return a + b end". The name is pasted in as a field, hence the refusal of spaces above.
    std::string code = "script." + script.name + " = function (" + script.params + ") " + script.code + " end";
    // Nothing takes a line break's place, so the code needs another separator where its lines
    // meet.
    std::erase_if(code, [](char letter) { return letter == '\n' || letter == '\r'; });
    QX_ASSERT(state.Run(code), "function %s not loaded", script.name.c_str());
}
} // namespace

// Defined here because the header only declares ScriptState, and unique_ptr needs the complete
// type to delete it.
LuaManager::LuaManager() = default;
LuaManager::~LuaManager() = default;

// Expressions

ScriptState& LuaManager::LocaleState()
{
    if (!m_locale)
    {
        m_locale = std::make_unique<ScriptState>(ScriptCallbacks::LocaleFunctions());
        for (const Lib::Script& script : Lib::Loc::Get<Lib::ScriptLib>()->GetScripts())
            DefineFunction(*m_locale, script);
    }
    return *m_locale;
}

bool LuaManager::ParseString(std::string& text)
{
    constexpr int c_maxExpressions = 10; // what one gives may hold another
    bool replaced = false;
    // Each pass replaces one expression, so the limit covers neighbours as well as nested ones: of
    // 12 side by side, the last two stay as they are.
    for (int pass = 0; pass < c_maxExpressions; ++pass)
    {
        const size_t start = text.find("%{");
        const size_t end = start == std::string::npos ? start : text.find("}%", start + 2);
        if (end == std::string::npos)
            break;

        // In "Lvl %{1+2}%" start is 4 and end is 9, so 3 letters from 6 are cut out, and the 7
        // from 4 on are replaced by the result.
        std::string expression = text.substr(start + 2, end - start - 2);
        if (expression.find("return ") == std::string::npos)
            expression.insert(0, "return ");
        const std::optional<std::string> value = LocaleState().Evaluate(expression);
        // A failed expression is removed too; left in place, it would be found again by every
        // remaining pass. The text can therefore change although the method returns false.
        text.replace(start, end + 2 - start, value.value_or(""));
        replaced |= value.has_value();
    }
    return replaced;
}

// Windows

std::shared_ptr<ScriptContext> LuaManager::GetContext(int64_t dialogId)
{
    return ScriptCallbacks::GetContext(dialogId);
}

bool LuaManager::RunDialogScript(ScriptType type, const std::string& dialogName, int64_t dialogId)
{
    constexpr const char* c_functions[] = {"Prepare", "Open", "Close"};
    // The type is the index into the names, so their order must follow ScriptType.
    return size_t(type) < std::size(c_functions) && RunDialogScript(c_functions[size_t(type)], dialogName, dialogId);
}

bool LuaManager::RunDialogScript(const std::string& function, const std::string& dialogName, int64_t dialogId)
{
    // An empty window name must not get further: it would equal m_loadedDialog while nothing is
    // loaded.
    if (function.empty() || dialogName.empty())
        return false;
    ScriptData& script = FindScript(dialogName);
    if (script.failed.contains(function) || !LoadDialogData(script, dialogName))
        return false;
    if (m_dialog->Run("dialog.func." + function + "(" + std::to_string(dialogId) + ")"))
        return true;
    script.failed.insert(function);
    return false;
}

LuaManager::ScriptData& LuaManager::FindScript(const std::string& dialogName)
{
    // A missing file leaves an empty entry, so the disk isn't asked again.
    const auto [entry, isNew] = m_scripts.try_emplace(dialogName);
    if (const std::string path = "ds/" + dialogName + ".ds"; isNew && engine::files::exists(path))
    {
        entry->second.text = engine::files::readText(path);
        for (char& byte : entry->second.text)
            byte ^= c_scramblingByte;
    }
    return entry->second;
}

bool LuaManager::LoadDialogData(ScriptData& script, const std::string& dialogName)
{
    if (script.text.empty() || m_loadedDialog == dialogName)
        return !script.text.empty();
    if (!m_dialog)
        m_dialog = std::make_unique<ScriptState>(ScriptCallbacks::DialogFunctions());

    m_loadedDialog.clear(); // a text that fails half-way has replaced some of that window's functions
    if (!m_dialog->Run(std::string(script.text)))
    {
        // From now on this window counts as having no script.
        script.text.clear();
        return false;
    }
    m_loadedDialog = dialogName;
    return true;
}

GAME_MANAGER_MADE_BY(IScriptManager, [] { return std::make_shared<LuaManager>(); });
