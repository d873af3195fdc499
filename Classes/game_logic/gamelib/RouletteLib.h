#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The settings of the roulette. Nothing of it is read yet.
class RouletteLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
