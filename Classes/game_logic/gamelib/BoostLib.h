#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The boosts. Nothing of it is read yet.
class BoostLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
