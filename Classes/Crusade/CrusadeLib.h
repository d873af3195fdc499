#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The rules of the crusade. Nothing of it is read yet.
class CrusadeLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
