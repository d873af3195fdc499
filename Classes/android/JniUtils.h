#pragma once

#include <string>

namespace JniUtils
{
/// The path of a class of the app's own package: "SystemInfo" is "com/zandorav/qzk/SystemInfo".
inline std::string GetJavaClass(const char* name)
{
    return std::string("com/zandorav/qzk/") + name;
}
} // namespace JniUtils
