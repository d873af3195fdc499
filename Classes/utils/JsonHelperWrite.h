#pragma once

#include "common/utils/FunctionRef.h"
#include "common/utils/Json.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Building and changing JSON that the game keeps. Storing a value moves it: the argument is null afterwards.
namespace JsonHelperWrite
{
using Path = std::vector<std::string>;

std::string AsString(const JVal& value, bool pretty = false);
/// Null when the text doesn't parse; skips a leading byte-order mark.
JVal FromString(std::string_view text);

// Members. Add appends without a look at the names that are there; Set replaces the first member of that name.
// A null target becomes an object; one of another kind is reported and loses its content.

void AddField(JVal& target, std::string_view name, JVal&& value);
void AddString(JVal& target, std::string_view name, std::string_view text);
void AddInt(JVal& target, std::string_view name, int64_t number);
void AddFloat(JVal& target, std::string_view name, double number);
void AddBool(JVal& target, std::string_view name, bool value);
void SetField(JVal& target, std::string_view name, JVal&& value);
void SetString(JVal& target, std::string_view name, std::string_view text);
void SetInt(JVal& target, std::string_view name, int64_t number);
void SetFloat(JVal& target, std::string_view name, double number);
void SetBool(JVal& target, std::string_view name, bool value);
/// Sets a value at the end of a path and makes the objects on the way. False, with the value unmoved, when
/// something else than an object is in the way.
bool SetField(JVal& root, const Path& path, JVal&& value);

// Whole values.

void SetString(JVal& target, std::string_view text);
void SetInt(JVal& target, int64_t number);
void SetFloat(JVal& target, double number);
void SetBool(JVal& target, bool value);
void SetNull(JVal& target);
void Copy(JVal& target, const JVal& source);
/// Turns a value that was read into one that can be changed and kept. There is no other way.
void Copy(JVal& target, const JsonValue& source);

// Arrays. A null target becomes an array; one of another kind is reported and loses its content.

void PushBack(JVal& target, JVal&& value);
void PushBackString(JVal& target, std::string_view text);
uint32_t GetArraySize(const JVal& value);

/// Removes the first member of that name; the last member takes its place.
void RemoveField(JVal& target, std::string_view name);
void RemoveField(JVal& root, const Path& path);

// Reading. Reads return false and leave their result alone when there is nothing to convert.

bool IsNull(const JVal& value);
bool IsObject(const JVal& value);
const JVal& GetValue(const JVal& value, std::string_view name); // else null
const JVal& GetValue(const JVal& value, const Path& path);      // else null
const JVal* TryGetArray(const JVal& value, std::string_view name);
const JVal* TryGetObject(const JVal& value, std::string_view name);
JVal* TryGetObject(JVal& value, std::string_view name);

bool ReadString(const JVal& value, std::string& text);
bool ReadString(const JVal& value, std::string_view name, std::string& text);
bool ReadBool(const JVal& value, bool& result);
bool ReadBool(const JVal& value, std::string_view name, bool& result);
template <class T>
bool ReadInt(const JVal& value, T& number);

// Visits.

void EnumerateArr(const JVal& array, FunctionRef<void(uint64_t index, const JVal& element)> visit);
void EnumerateArr(const JVal& value, std::string_view name,
                  FunctionRef<void(uint64_t index, const JVal& element)> visit);
void EnumerateObj(const JVal& object, FunctionRef<void(const char* name, const JVal& member)> visit);
void EnumerateObj(const JVal& value, std::string_view name,
                  FunctionRef<void(const char* name, const JVal& member)> visit);
void DoForArr(const JVal& value, std::string_view name, FunctionRef<void(const JVal& array)> visit);

/// Calls back with the member when it is an object; one of a writable value may be changed.
template <class Value, class Callback>
void DoForObj(Value& value, std::string_view name, Callback&& callback)
{
    if (auto* member = TryGetObject(value, name))
        callback(*member);
}
} // namespace JsonHelperWrite

/// Debug lines with the value's pretty text. Everything logged can end in a crash report: no secrets.
void LogJsonValue(const JVal& value);
void LogJsonValue(const char* message, const JVal& value);
