#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The unit types. Nothing of it is read yet.
class UnitLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
