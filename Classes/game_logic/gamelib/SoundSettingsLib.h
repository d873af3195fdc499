#pragma once

#include "common/utils/Json.h"

namespace Lib
{
/// How the sounds of a battle fade.
class SoundSettingsLib
{
public:
    void LoadFromJson(const JsonValue& root);

    struct
    {
        float x = 0;
        float y = 0;
        float z = 0;
    } battlePosDelta;
    float battleVolumeDelta = 0;
};
} // namespace Lib
