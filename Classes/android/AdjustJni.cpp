#include "android/JniUtils.h"
#include "common/utils/Logger.h"

extern "C" JNIEXPORT void JNICALL Java_com_zandorav_qzk_AdjustHelper_j2nSafeSetAttribution(JNIEnv*, jclass,
                                                                                           jobject attribution)
{
    LoggerDoLog(ILogger::Debug, "AdjustJni", attribution ? "incoming attribution" : "null attribution");
}
