/*
 * Formats log lines into one shared buffer and hands them to the crash log. LoggerCreate publishes
 * a single logger, and the free functions look it up and do nothing more than report its absence
 * when there is none yet. Log filters by severity and category and adds a prefix, while LogToCL
 * does neither. Failed assertions build a format of limited length, go through the same Log, and
 * are also passed to the engine's complaint call.
 */
#include "common/utils/Logger.h"

#include "common/utils/Assert.h"
#include "common/utils/CrashReporter.h"
#include "engine/base/Log.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <new>
#include <pthread.h>

namespace
{
constexpr size_t c_lineSize = 32768;
constexpr size_t c_assertSize = 511;

std::atomic<LoggerAndroid*> s_logger{nullptr};

/// The logger, or null after one line to the platform's own log.
LoggerAndroid* Find(const char* function)
{
    // Pairs with the release store in LoggerCreate: a thread that sees the pointer also sees the
    // finished Init.
    LoggerAndroid* logger = s_logger.load(std::memory_order_acquire);
    if (!logger)
        engine::log(engine::LogError, "Logger", std::string(function) + ": there is no logger yet");
    return logger;
}

/// Builds a format of limited length. Literal text keeps its percent signs, which count as one character each.
class FormatBuilder
{
public:
    explicit FormatBuilder(size_t limit) : m_left(limit) {}

    void AddLiteral(std::string_view text)
    {
        // The text ends up inside a format, so each percent sign is doubled to print as one. "50%"
        // uses up 3 of the limit but is stored as "50%%".
        for (char symbol : text.substr(0, Take(text.size())))
            m_text.append(symbol == '%' ? 2 : 1, symbol);
    }

    /// Adds a format; a placeholder that the limit cuts in half is left out.
    void AddFormat(std::string_view format)
    {
        const std::string_view kept = format.substr(0, Take(format.size()));
        // Half a placeholder would join with the text added after it and could read an argument of
        // the wrong type.
        m_text += kept.substr(0, WholePlaceholders(kept));
    }

    std::string& Text() { return m_text; }

private:
    size_t Take(size_t size)
    {
        // Once the limit is used up this gives 0, so later parts add nothing.
        const size_t taken = size < m_left ? size : m_left;
        m_left -= taken;
        return taken;
    }

    static size_t WholePlaceholders(std::string_view format)
    {
        size_t at = 0;
        while ((at = format.find('%', at)) != std::string_view::npos)
        {
            // Skips flags, width, precision and length up to the conversion letter. In "%d of %-5"
            // the first placeholder ends at "d"; the second has no letter, so the result is 6 and
            // "%d of " is kept. For "%%" the second sign counts as the letter.
            const size_t end = format.find_first_not_of("0123456789.*+-# 'hljztLq", at + 1);
            if (end == std::string_view::npos)
                return at;
            at = end + 1;
        }
        return format.size();
    }

    std::string m_text;
    size_t m_left;
};
} // namespace

Logger::Logger() : m_line(c_lineSize) {}

bool Logger::IsLogged(Severity severity, std::string_view category) const
{
    if (severity < m_settings.minSeverity)
        return false;

    // An entry for the category overrides the default in both directions, but can't bring back a
    // line below the minimum severity.
    const auto found = m_settings.categories.find(category);
    return found != m_settings.categories.end() ? found->second : m_settings.defaultEnabled;
}

void Logger::Log(Severity severity, std::string_view category, const char* format, va_list arguments)
{
    if (!IsLogged(severity, category))
        return;

    // No string object: lines may come while the thread's own are being destroyed.
    thread_local char thread[24] = {};
    // Filled at the thread's first logged line and reused after that. The largest 64-bit number
    // has 20 digits, so it fits.
    if (!*thread)
        std::snprintf(thread, sizeof(thread), "%lu", (unsigned long)pthread_self());

    // Java passes severities of its own.
    const auto& names = m_settings.severityNames;
    const std::string_view name = size_t(severity) < names.size() ? std::string_view(names[size_t(severity)]) : "???";

    // Held until the line has been delivered, since all threads write into the same m_line.
    std::lock_guard lock(m_mutex);
    size_t prefix = 0;
    for (const std::string_view part : {std::string_view("[tid="), std::string_view(thread), std::string_view("] ["),
                                        name, std::string_view("] ["), category, std::string_view("] ")})
        prefix = Put(prefix, part);
    Append(prefix, format, arguments);
    PlatformLogImpl(m_line.data(), false);
}

void Logger::LogToCL(const char* format, va_list arguments)
{
    std::lock_guard lock(m_mutex);
    Append(0, format, arguments);
    PlatformLogImpl(m_line.data(), true);
}

size_t Logger::Put(size_t start, std::string_view text)
{
    const size_t end = start + text.size();
    // Leaves at least one place behind the text, which Append needs for its terminator or for
    // going on.
    if (end >= m_line.size())
        m_line.resize(end + 1);
    std::copy(text.begin(), text.end(), m_line.begin() + long(start));
    return end;
}

void Logger::Append(size_t start, const char* format, va_list arguments)
{
    // The first vsnprintf uses up the arguments, so a second pass needs its own copy.
    va_list again;
    va_copy(again, arguments);
    const std::string_view plain = format;
    const int length = std::vsnprintf(m_line.data() + start, m_line.size() - start, plain.data(), arguments);
    if (length < 0)
        m_line[Put(start, plain)] = '\0'; // no format after all, as "100%"
    // The length doesn't count the terminator. With start 20 and a buffer of 32768, a length of
    // 32747 just fits; 32748 makes the buffer grow to 32769 and the text is formatted again. The
    // buffer keeps its new size for later lines.
    if (length >= 0 && start + size_t(length) >= m_line.size())
    {
        m_line.resize(start + size_t(length) + 1);
        std::vsnprintf(m_line.data() + start, m_line.size() - start, format, again);
    }
    va_end(again);
}

void LoggerAndroid::SetParam(const std::string& key, const std::string& value, bool)
{
    firebase::crashlytics::SetCustomKey(key.c_str(), value.c_str());
}

void LoggerAndroid::PlatformLogImpl(const char* line, bool)
{
    firebase::crashlytics::Log(line);
}

void LoggerCreate(ILogger::Initializer& initializer)
{
    // Later calls keep the first logger and ignore their initializer.
    if (s_logger.load(std::memory_order_acquire))
        return;

    auto* logger = new (std::nothrow) LoggerAndroid;
    if (!logger)
        return;
    logger->Init(initializer);
    s_logger.store(logger, std::memory_order_release); // last: Java threads may log already
}

void LoggerDoLog(ILogger::Severity severity, std::string_view category, const char* format, ...)
{
    LoggerAndroid* logger = Find(__func__);
    if (!logger)
        return;
    va_list arguments;
    va_start(arguments, format);
    logger->Log(severity, category, format, arguments);
    va_end(arguments);
}

void LoggerComplain(std::string_view category, const std::string& text)
{
    // The text is passed as an argument, so percent signs in it aren't taken for placeholders.
    LoggerDoLog(ILogger::Error, category, "%s", text.c_str());
    engine::complain(text);
}

void LoggerDoLogToCL(const char* format, ...)
{
    LoggerAndroid* logger = Find(__func__);
    if (!logger)
        return;
    va_list arguments;
    va_start(arguments, format);
    logger->LogToCL(format, arguments);
    va_end(arguments);
}

void LoggerSetParam(const std::string& key, const std::string& value, bool flag)
{
    if (LoggerAndroid* logger = Find(__func__))
        logger->SetParam(key, value, flag);
}

namespace debug
{
void FailAssert() {}

bool AssertFailed(const char* condition, const char* file, int line, const char* format, ...)
{
    FormatBuilder text(c_assertSize);
    text.AddLiteral("ASSERT ");
    text.AddLiteral(condition);
    text.AddLiteral(", File: ");
    text.AddLiteral(file);
    text.AddLiteral(", Line: ");
    text.AddLiteral(std::to_string(line));
    text.AddLiteral(", ");
    // The caller's format gets what the condition, file and line have left of the limit. Arguments
    // whose placeholders were cut off simply stay unread.
    text.AddFormat(format);
    text.AddLiteral(" ");
    // Added past the limit, so even a shortened line ends with a line break.
    text.Text() += '\n';

    if (LoggerAndroid* logger = Find(__func__))
    {
        va_list arguments;
        va_start(arguments, format);
        logger->Log(ILogger::Critical, "ASSERT", text.Text().c_str(), arguments);
        va_end(arguments);
    }
    // Without a logger the failure still reaches the engine. The arguments are started afresh
    // because Log has used up the first list; a longer message is cut to 510 characters.
    char message[c_assertSize] = "";
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(message, sizeof message, format, arguments);
    va_end(arguments);
    engine::complain("ASSERT " + std::string(condition) + ", " + file + ":" + std::to_string(line) + ", " + message);
    FailAssert();
    return false;
}
} // namespace debug
