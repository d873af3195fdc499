#pragma once

#include <cstdint>
#include <memory>
#include <string>

class ScriptContext;

/// Runs the scripts of windows and the expressions inside texts.
class IScriptManager
{
public:
    /// The standard functions of a window's script.
    enum class ScriptType : int
    {
        Prepare,
        Open,
        Close
    };

    /// Replaces the expressions "%{...}%" of a text; true when one gave a text.
    virtual bool ParseString(std::string& text) = 0;
    /// The context of the window on top when that has this id, else empty.
    virtual std::shared_ptr<ScriptContext> GetContext(int64_t dialogId) = 0;
    virtual bool RunDialogScript(ScriptType type, const std::string& dialogName, int64_t dialogId) = 0;
    virtual bool RunDialogScript(const std::string& function, const std::string& dialogName, int64_t dialogId) = 0;
    virtual ~IScriptManager() = default;
};
