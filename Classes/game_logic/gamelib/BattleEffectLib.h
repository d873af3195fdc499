#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// The effects shown in battles. Nothing of it is read yet.
class BattleEffectLib
{
public:
    void LoadFromJson(const JsonValue&) {}
};
} // namespace Lib
