#pragma once

#include <functional>
#include <string>

/// The crash reporter. Its library is loaded at the first use; without it nothing is recorded.
namespace firebase::crashlytics
{
/// Appends a line to the crash log. Any thread.
void Log(const char* message);

/// Sets a value that crash reports carry. Any thread.
void SetCustomKey(const char* key, const char* value);

/// What stands in for the library; an empty function takes nothing.
struct Recorder
{
    std::function<void(const std::string& line)> log;
    std::function<void(const std::string& key, const std::string& value)> setKey;
};

/// Sends everything to a recorder from now on; an empty one brings the library back.
void Use(Recorder recorder);
} // namespace firebase::crashlytics
