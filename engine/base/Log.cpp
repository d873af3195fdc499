/*
 * Builds lines of text, writes them to standard error and passes mistakes on to a listener. The
 * printf-like functions format first and hand the finished text to `log`, where the writing
 * happens. Errors and failed assertions reach the listener after they are logged, on the thread
 * that reports them.
 */
#include "engine/base/Log.h"

#include <algorithm>
#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <string>

#include <cxxabi.h>
#include <unistd.h>

namespace engine
{

namespace
{

constexpr const char* Tag = "engine";

std::atomic<void (*)(std::string_view)> s_complaintListener = nullptr;

std::string format(const char* text, va_list arguments)
{
    // The measuring pass uses up its argument list, so it gets a copy. A format error, reported as
    // a negative length, counts as 0.
    va_list again;
    va_copy(again, arguments);
    std::string line(size_t(std::max(0, std::vsnprintf(nullptr, 0, text, again))), '\0');
    va_end(again);
    std::vsnprintf(line.data(), line.size() + 1, text, arguments);
    return line;
}

} // namespace

void log(int priority, std::string_view tag, std::string_view text)
{
    // Indexed by priority: 6 gives E, while 0, 1 and numbers outside the text give a question
    // mark.
    constexpr std::string_view Letters = "??VDIWEF";
    while (!text.empty() && text.back() == '\n')
        text.remove_suffix(1);

    std::string line;
    line.reserve(tag.size() + text.size() + 5);
    line += priority >= 0 && size_t(priority) < Letters.size() ? Letters[size_t(priority)] : '?';
    line += '/';
    line += tag;
    line += ": ";
    line += text;
    line += '\n';

    // One write, so that lines of several threads never mix. There is nobody to tell when it fails.
    [[maybe_unused]] const auto written = ::write(STDERR_FILENO, line.data(), line.size());
}

void logError(const char* text, ...)
{
    va_list arguments;
    va_start(arguments, text);
    const std::string line = format(text, arguments);
    va_end(arguments);
    log(LogError, Tag, line);
    complain(line);
}

void logInfo(const char* text, ...)
{
    va_list arguments;
    va_start(arguments, text);
    log(LogInfo, Tag, format(text, arguments));
    va_end(arguments);
}

void complain(std::string_view text)
{
    // Loaded once, so that a listener reset between test and call can't lead to calling null.
    if (const auto listener = s_complaintListener.load())
        listener(text);
}

void setComplaintListener(void (*listener)(std::string_view))
{
    s_complaintListener = listener;
}

std::string typeName(const std::type_info& type)
{
    char* spelt = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
    const std::string name = spelt ? spelt : type.name();
    // The demangler allocates with malloc; after a failure this frees null, which is allowed.
    std::free(spelt);
    return name;
}

bool assertFailed(const char* text, const char* file, const char* function, int line)
{
    // Not `logError`, which would complain as well and tell the listener twice.
    logInfo("Assert failed: %s", text);
    const std::string place = std::string(file) + " function:" + function + " line:" + std::to_string(line);
    log(LogError, Tag, place);
    complain("Assert failed: " + std::string(text) + ", " + place);
    return false;
}

} // namespace engine
