/*
 * Registers a function with SystemWatchDog that logs the state of the network. The function asks
 * the Java class SystemInfo for a number, and Describe turns that number into the logged text.
 */
#include "android/JniUtils.h"
#include "common/utils/Logger.h"
#include "common/utils/SystemWatchDog.h"
#include "engine/platform/Jni.h"

namespace
{
const char* Describe(int connectivity)
{
    switch (connectivity)
    {
    case 0:
        return "Network connectivity: Nor present";
    case 1:
        return "Network connectivity: Cellullar";
    case 2:
        return "Network connectivity: WiFi";
    default:
        return "Network connectivity: UNKNOWN";
    }
}

void DumpNetworkConnectivity()
{
    int connectivity = 1;
    const std::string helper = JniUtils::GetJavaClass("SystemInfo");
    if (const auto method = engine::jni::findStaticMethod(helper.c_str(), "GetNetworkConnectivity", "()I"))
    {
        connectivity = method.env->CallStaticIntMethod(method.classId, method.id);
        // A Java exception left pending would upset the next JNI call on this thread.
        engine::jni::clearException(method.env);
    }
    else
    {
        LoggerDoLog(ILogger::Debug, "Vorlaith", "SystemInfo.GetNetworkConnectivity not found");
    }
    LoggerDoLogToCL("%s", Describe(connectivity));
}

// The comma expression yields true, so the registration runs as part of static initialization.
[[maybe_unused]] const bool s_installed = (SystemWatchDog::UseNetworkDump(DumpNetworkConnectivity), true);
} // namespace
