#pragma once

#include <string>
#include <string_view>

/// Small values that outlive the program. All are kept as text, so a number can be read as text and the other way
/// round. A value is on disk when `set` returns. From any thread, before everything else exists.
namespace engine::store
{

std::string get(std::string_view key, const char* fallback);
std::string get(std::string_view key, const std::string& fallback);
int get(std::string_view key, int fallback);
float get(std::string_view key, float fallback);
bool get(std::string_view key, bool fallback);

void set(std::string_view key, const char* value);
void set(std::string_view key, const std::string& value);
void set(std::string_view key, int value);
void set(std::string_view key, float value);
void set(std::string_view key, bool value);

/// Tries again to write what a full disk may have refused.
void flush();

/// False while the stored values can't be read. They are not lost then, and not written over.
bool isReadable();

/// Text that only this device can read, for secrets at rest.
std::string protect(std::string_view text);
/// Text that was never protected comes back unchanged; protected text that can't be read is "".
std::string unprotect(std::string_view text);
/// False while the device's key can't be read. What was protected is not lost then, and not to be replaced.
bool canUnprotect();

} // namespace engine::store
