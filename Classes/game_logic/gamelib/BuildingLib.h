#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The building types. Nothing of it is read yet.
class BuildingLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
