/*
 * Catches the lines and keys that reach the crash reporter, so that a test can ask for them
 * afterwards. The hooks set by the constructor point to this object, which is why it can't be
 * copied and why the destructor removes them. Writers and readers share one mutex, and readers get
 * copies.
 */
#pragma once

#include "Complaints.h"

#include "common/utils/CrashReporter.h"
#include "common/utils/Logger.h"

#include <map>
#include <mutex>
#include <string>
#include <vector>

/// Records what the program logs while it lives. Link a room of Classes.
class LogCapture
{
public:
    LogCapture()
    {
        struct Defaults : ILogger::Initializer
        {
            void Init(ILogger::Settings&) override {}
        } defaults;
        LoggerCreate(defaults);
        firebase::crashlytics::Use({[this](const std::string& line) { Add(line); },
                                    [this](const std::string& key, const std::string& value) { Set(key, value); }});
    }
    ~LogCapture() { firebase::crashlytics::Use({}); }
    LogCapture(const LogCapture&) = delete;

    std::vector<std::string> Lines() const
    {
        std::lock_guard lock(m_mutex);
        return m_lines;
    }

    /// How many lines hold a text. The complaints so far that hold it are the caller's to judge.
    int Count(std::string_view text) const
    {
        // The result is dropped on purpose: once taken from the book, these complaints no longer
        // fail the test at its end.
        TakeComplaints(text);
        int count = 0;
        // Works on a copy, so lines logged meanwhile don't count; a line that holds the text twice
        // counts once.
        for (const std::string& line : Lines())
            count += line.find(text) != std::string::npos ? 1 : 0;
        return count;
    }

    std::string Key(const std::string& key) const
    {
        std::lock_guard lock(m_mutex);
        const auto found = m_keys.find(key);
        return found != m_keys.end() ? found->second : "";
    }

private:
    void Add(const std::string& line)
    {
        std::lock_guard lock(m_mutex);
        m_lines.push_back(line);
    }

    void Set(const std::string& key, const std::string& value)
    {
        std::lock_guard lock(m_mutex);
        m_keys[key] = value;
    }

    mutable std::mutex m_mutex;
    std::vector<std::string> m_lines;
    std::map<std::string, std::string> m_keys;
};
