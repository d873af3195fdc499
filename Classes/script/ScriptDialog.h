#pragma once

#include "common/ccb/CCBElement.h"

/// A window without code of its own: the clip and the script of its name make it.
class ScriptDialog final : public CCBLayer
{
public:
    /// Opens a clip of a model as a window, in place of the one on top. Null when the model lacks it.
    static ScriptDialog* ShowDialog(const std::string& layout, const std::string& dialogName);

    /// Sets a number for the window's script. Works only while the window is on top, or about to be.
    void SetInt(const std::string& name, int64_t value);
    void Call(const std::string& function);

private:
    void OnAdded() override;
    /// Its script gives the buttons their work.
    std::function<void()> FindHandler(const std::string&) override
    {
        return [] {};
    }
};
