#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The perks and their tasks. Nothing of it is read yet.
class PerksLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
