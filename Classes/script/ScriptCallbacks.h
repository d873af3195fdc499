#pragma once

#include <cstdint>
#include <memory>
#include <vector>

class ScriptContext;
struct ScriptFunction;

/// What scripts may ask of the game.
namespace ScriptCallbacks
{
/// Design data and the player's state; part of both lists below.
std::vector<ScriptFunction> CommonFunctions();
/// For the expressions in texts.
std::vector<ScriptFunction> LocaleFunctions();
/// For the scripts of windows. They act only on the window on top.
std::vector<ScriptFunction> DialogFunctions();

/// That of the window on top when it has this id, else empty.
std::shared_ptr<ScriptContext> GetContext(int64_t dialogId);
} // namespace ScriptCallbacks
