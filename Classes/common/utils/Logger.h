#pragma once

#include <cstdarg>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

/// The program's one reporting channel. Most code needs only the free functions below.
class ILogger
{
public:
    enum Severity : int
    {
        Debug,
        Info,
        Warning,
        Error,
        Critical
    };

    struct Settings
    {
        std::map<std::string, bool, std::less<>> categories; // on or off by name
        int minSeverity = Debug;
        std::vector<std::string> severityNames = {"D", "I", "W", "E", "C"};
        bool defaultEnabled = true; // for categories that aren't listed
        std::string tag;
    };

    /// Fills the settings once, before anybody can log.
    class Initializer
    {
    public:
        virtual ~Initializer() = default;
        virtual void Init(Settings& settings) = 0;
    };

    virtual void Log(Severity severity, std::string_view category, const char* format, va_list arguments) = 0;
    virtual void LogToCL(const char* format, va_list arguments) = 0;
    virtual void SetParam(const std::string& key, const std::string& value, bool flag) = 0;
    virtual bool IsLogged(Severity severity, std::string_view category) const = 0;
    virtual ~ILogger() = default;
};

/// Writes a line "[tid=…] [severity] [category] text". Any thread.
void LoggerDoLog(ILogger::Severity severity, std::string_view category, const char* format, ...)
    __attribute__((format(printf, 3, 4)));

/// An error line about something that should be there and isn't. The game goes on; a test fails. Any thread.
void LoggerComplain(std::string_view category, const std::string& text);

/// Writes a bare line to the crash log, whatever the settings say. Any thread.
void LoggerDoLogToCL(const char* format, ...) __attribute__((format(printf, 1, 2)));

/// Attaches a key and its value to crash reports.
void LoggerSetParam(const std::string& key, const std::string& value, bool flag = false);

/// Creates the process-wide logger. A second call changes nothing.
void LoggerCreate(ILogger::Initializer& initializer);

/// Filters and formats lines; where they go is up to the platform.
class Logger : public ILogger
{
public:
    Logger();

    void Init(Initializer& initializer) { initializer.Init(m_settings); }
    const Settings& GetSettings() const { return m_settings; }

    void Log(Severity severity, std::string_view category, const char* format, va_list arguments) override;
    void LogToCL(const char* format, va_list arguments) override;
    bool IsLogged(Severity severity, std::string_view category) const override;

protected:
    virtual void PlatformLogImpl(const char* line, bool toCrashLog) = 0;

private:
    /// Both write at a place in the line; the first returns where its text ends.
    size_t Put(size_t start, std::string_view text);
    void Append(size_t start, const char* format, va_list arguments);

    std::vector<char> m_line; // keeps the size of the longest line so far
    Settings m_settings;
    std::mutex m_mutex;
};

/// Hands every line and key to the crash reporter.
class LoggerAndroid final : public Logger
{
public:
    void SetParam(const std::string& key, const std::string& value, bool flag) override;

protected:
    void PlatformLogImpl(const char* line, bool toCrashLog) override;
};
