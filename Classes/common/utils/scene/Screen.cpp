/*
 * Keeps screen-wide state behind plain functions: the signal and the cut-out record are
 * function-local statics, while the scale lives in the layout reader itself.
 */
#include "common/utils/scene/Screen.h"

#include "common/utils/Signals.h"
#include "common/utils/StringUtils.h"
#include "engine/layout/Reader.h"
#include "engine/scene/Director.h"

namespace utils::screen
{
Connectable<OrientationEventOrder, Orientation, ScreenOffset const&>& GetOrientationSignal()
{
    // Made at the first call and never deleted, so listeners that disconnect while the program
    // exits still find it.
    static auto* signal = new Signal<OrientationEventOrder, Orientation, ScreenOffset const&>;
    return *signal;
}

Orientation GetOrientation()
{
    return Orientation::Left;
}

ScreenOffset& GetOffset()
{
    static ScreenOffset offset;
    return offset;
}
} // namespace utils::screen

namespace utils
{
void SetResolutionScale(float scale)
{
    engine::Reader::resolutionScale = scale;
}

float GetResolutionScale()
{
    return engine::Reader::resolutionScale;
}

bool IsSquareDevice()
{
    const engine::Size size = engine::Director::instance().visibleSize();
    // 1024 by 768 gives 1.33 and counts as square; 960 by 640 gives 1.5 and does not.
    return size.width / size.height < 1.48f;
}
} // namespace utils

std::map<std::string, std::string> GetGLSystemInfo()
{
    engine::Director& director = engine::Director::instance();
    std::map<std::string, std::string> info;
    for (const char* name : {"GL_VENDOR", "GL_RENDERER", "GL_VERSION", "GL_EXTENSIONS"})
        info[name] = director.view().graphicsText(name);
    const engine::Size size = director.visibleSize();
    info["GL_SZ"] = utils::string::toString(size.width) + ";" + utils::string::toString(size.height);
    return info;
}
