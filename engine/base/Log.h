#pragma once

#include <string_view>

namespace engine
{

/// The platform's numbers.
enum LogPriority : int
{
    LogVerbose = 2,
    LogDebug = 3,
    LogInfo = 4,
    LogWarning = 5,
    LogError = 6,
    LogFatal = 7,
};

/// Writes one line to the platform's log. From any thread, before everything else exists.
void log(int priority, std::string_view tag, std::string_view text);

/// One line under the engine's own tag.
[[gnu::format(printf, 1, 2)]] void logError(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void logInfo(const char* format, ...);

/// Logs a failed assertion and where it stands; false.
bool assertFailed(const char* text, const char* file, const char* function, int line);

} // namespace engine

/// Logs when the condition fails and goes on; yields the condition, so that the caller can leave:
/// `if (!ENGINE_ASSERT(child, "no child")) return;`
#define ENGINE_ASSERT(condition, text)                                                                                 \
    (static_cast<bool>(condition) || ::engine::assertFailed(text, __FILE__, __func__, __LINE__))
