#pragma once

#include <string>
#include <string_view>
#include <typeinfo>

namespace engine
{

/// Priorities of log lines, with the platform's numbers.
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

/// Writes a line under the engine's own tag. `logError` also calls `complain`.
[[gnu::format(printf, 1, 2)]] void logError(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void logInfo(const char* format, ...);

/// Tells of a mistake in the program or its files, after which the program goes on: a failed assertion, something that
/// is missing. Writes no log. Nobody listens but tests, which fail on it. From any thread.
void complain(std::string_view text);
void setComplaintListener(void (*listener)(std::string_view text));

/// As the source spells it, with namespaces.
std::string typeName(const std::type_info& type);
template <class T>
std::string className(const T& object)
{
    return typeName(typeid(object));
}

/// Logs a failed assertion and where it stands. Always returns false.
bool assertFailed(const char* text, const char* file, const char* function, int line);

} // namespace engine

/// Logs when the condition fails and goes on; yields the condition, so that the caller can leave:
/// `if (!ENGINE_ASSERT(child, "no child")) return;`
#define ENGINE_ASSERT(condition, text)                                                                                 \
    (static_cast<bool>(condition) || ::engine::assertFailed(text, __FILE__, __func__, __LINE__))
