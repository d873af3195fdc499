#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The spells. Nothing of it is read yet.
class SpellLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
