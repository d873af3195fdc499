#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The charges of traps. Nothing of it is read yet.
class TrapLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
