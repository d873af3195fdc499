#include "engine/base/Log.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <string>

#include <unistd.h>

namespace engine
{

namespace
{

constexpr const char* Tag = "engine";

std::string format(const char* text, va_list arguments)
{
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
    log(LogError, Tag, format(text, arguments));
    va_end(arguments);
}

void logInfo(const char* text, ...)
{
    va_list arguments;
    va_start(arguments, text);
    log(LogInfo, Tag, format(text, arguments));
    va_end(arguments);
}

bool assertFailed(const char* text, const char* file, const char* function, int line)
{
    logInfo("Assert failed: %s", text);
    logError("%s function:%s line:%d", file, function, line);
    return false;
}

} // namespace engine
