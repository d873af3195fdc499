#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The diamonds. Nothing of it is read yet.
class DiamondLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
