#pragma once

#include "common/utils/FunctionRef.h"
#include "common/utils/Json.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Reading JSON. A missing member or one of another kind reads as a default, so look-ups can be chained untested.
namespace JsonHelper
{
// Documents. A text that doesn't parse gives a null root.

JsonDocument CreateNull();
JsonDocument CreateObject();
JsonDocument CreateArray();
JsonDocument FromString(const std::string& text);
JsonDocument RapidFromStringWithComments(const std::string& text);
/// Replaces the document; skips a leading byte-order mark.
void CreateFromString(JsonDocument& document, std::string_view text);
/// Replaces the document by a deep copy, also of a value of its own.
void CreateFromVal(JsonDocument& document, const JsonValue& value);
void Nullify(JsonValue& value);
std::string AsString(const JsonValue& value, bool pretty = false);

// Kinds and sizes.

bool IsNull(const JsonValue& value);
bool IsObject(const JsonValue& value);
bool IsArray(const JsonValue& value);
bool IsNumeric(const JsonValue& value);
/// True for anything but an array with elements.
bool IsArrayEmpty(const JsonValue& value);
uint32_t GetArraySize(const JsonValue& value);

// Members. References and pointers look into the document.

bool HasValue(const JsonValue& value, std::string_view name);
bool HasObject(const JsonValue& value, std::string_view name);
bool HasArray(const JsonValue& value, std::string_view name);
const JsonValue* TryGetValue(const JsonValue& value, std::string_view name);
const JsonValue* TryGetObject(const JsonValue& value, std::string_view name);
const JsonValue* TryGetArray(const JsonValue& value, std::string_view name);
const JsonValue& GetValue(const JsonValue& value, std::string_view name);  // else null
const JsonValue& GetObject(const JsonValue& value, std::string_view name); // else null
const JsonValue& GetArray(const JsonValue& value, std::string_view name);  // else an empty array
const JsonValue& AsObject(const JsonValue& value);                         // else an empty object
const JsonValue& AsArray(const JsonValue& value);                          // else an empty array

// Typed reads.

/// The text of a string; any other kind is reported and reads as "".
std::string ReadString(const JsonValue& value);
/// The text of a string or number; any other kind is reported and reads as "".
std::string ValueAsString(const JsonValue& value);
/// Leaves the text alone when the member is no string or number.
bool ReadString(const JsonValue& value, std::string_view name, std::string& text);

/// Booleans, numbers, and texts that begin like "true", "yes" or "1".
bool ReadBool(const JsonValue& value);
/// Stores false when the member is missing or null.
bool ReadBool(const JsonValue& value, std::string_view name, bool& result);

/// A number, or the number at the start of a text, as any number type; 0 for other kinds.
template <class T>
T ReadInt(const JsonValue& value);

/// Leaves the number alone when the member is missing or null.
template <class T>
bool ReadInt(const JsonValue& value, std::string_view name, T& number);

// Visits. A callback that returns bool ends the walk with true. Anything but an array (object) has nothing to visit.

void ForEachElement(const JsonValue& array, FunctionRef<bool(uint64_t index, const JsonValue& element)> visit);
void ForEachMember(const JsonValue& object, FunctionRef<bool(const char* name, const JsonValue& member)> visit);

template <class Callback>
void EnumerateArr(const JsonValue& array, Callback&& callback)
{
    ForEachElement(array, [&](uint64_t index, const JsonValue& element) {
        if constexpr (std::is_same_v<decltype(callback(index, element)), bool>)
            return callback(index, element);
        else
            return callback(index, element), false;
    });
}

template <class Callback>
void EnumerateArr(const JsonValue& value, std::string_view name, Callback&& callback)
{
    EnumerateArr(GetArray(value, name), callback);
}

template <class Callback>
void EnumerateObj(const JsonValue& object, Callback&& callback)
{
    ForEachMember(object, [&](const char* name, const JsonValue& member) {
        if constexpr (std::is_same_v<decltype(callback(name, member)), bool>)
            return callback(name, member);
        else
            return callback(name, member), false;
    });
}

template <class Callback>
void EnumerateObj(const JsonValue& value, std::string_view name, Callback&& callback)
{
    EnumerateObj(GetObject(value, name), callback);
}

/// Appends the numbers of a member that is an array.
template <class T>
void ReadNumbers(const JsonValue& value, std::string_view name, std::vector<T>& numbers)
{
    ForEachElement(GetArray(value, name), [&](uint64_t, const JsonValue& number) {
        numbers.push_back(ReadInt<T>(number));
        return false;
    });
}

template <class Callback>
void DoForVal(const JsonValue& value, std::string_view name, Callback&& callback)
{
    if (const JsonValue* member = TryGetValue(value, name))
        callback(*member);
}

template <class Callback>
void DoForArr(const JsonValue& value, std::string_view name, Callback&& callback)
{
    if (const JsonValue* member = TryGetArray(value, name))
        callback(*member);
}

template <class Callback>
void DoForObj(const JsonValue& value, std::string_view name, Callback&& callback)
{
    if (const JsonValue* member = TryGetObject(value, name))
        callback(*member);
}
} // namespace JsonHelper

/// Debug lines with the value's pretty text. Everything logged can end in a crash report: no secrets.
void LogJsonValue(const JsonValue& value);
void LogJsonValue(const char* message, const JsonValue& value);
void LogJsonValueWithTag(const std::string& tag, const JsonValue& value);
