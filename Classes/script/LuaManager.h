#pragma once

#include "common/ccb/IScriptManager.h"

#include <map>
#include <set>

class ScriptState;

/// Runs scripts in two Lua states that share nothing: one for the expressions in texts, with the design data's
/// functions, and one for the scripts of windows, "ds/NAME.ds". Each is made when first needed.
class LuaManager final : public IScriptManager
{
public:
    /// Every byte of a window's script is combined with it.
    static constexpr char c_scramblingByte = 0x5a;

    LuaManager();
    ~LuaManager() override;

    bool ParseString(std::string& text) override;
    std::shared_ptr<ScriptContext> GetContext(int64_t dialogId) override;
    bool RunDialogScript(ScriptType type, const std::string& dialogName, int64_t dialogId) override;
    bool RunDialogScript(const std::string& function, const std::string& dialogName, int64_t dialogId) override;

private:
    struct ScriptData
    {
        std::string text;             // empty: there is none, or it doesn't run
        std::set<std::string> failed; // functions that aren't tried again
    };

    ScriptState& LocaleState();
    ScriptData& FindScript(const std::string& dialogName);
    /// Makes the functions of this window the ones that the state knows.
    bool LoadDialogData(ScriptData& script, const std::string& dialogName);

    std::unique_ptr<ScriptState> m_locale;
    std::unique_ptr<ScriptState> m_dialog;
    std::map<std::string, ScriptData> m_scripts; // by window
    std::string m_loadedDialog;
};
