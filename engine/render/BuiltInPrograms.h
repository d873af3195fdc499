/*
 * Lists shader programs, each a key with vertex and fragment text.
 */
#pragma once

#include <span>

namespace engine
{

struct BuiltInProgram
{
    const char* key;
    const char* vertexText;
    const char* fragmentText;
};

std::span<const BuiltInProgram> builtInPrograms();

} // namespace engine
