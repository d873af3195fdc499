#pragma once

#include <cstdint>
#include <memory>
#include <vector>

class ScriptContext;
struct ScriptFunction;

/// What scripts may ask of the game.
namespace ScriptCallbacks
{
/// The functions for design data and the player's state. LocaleFunctions and DialogFunctions contain them.
std::vector<ScriptFunction> CommonFunctions();
/// The functions that the expressions in texts may call.
std::vector<ScriptFunction> LocaleFunctions();
/// The functions that the scripts of windows may call. They act only on the window on top.
std::vector<ScriptFunction> DialogFunctions();

/// The context of the window on top when it has this id, else empty.
std::shared_ptr<ScriptContext> GetContext(int64_t dialogId);
} // namespace ScriptCallbacks
