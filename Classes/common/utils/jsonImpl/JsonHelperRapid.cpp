/*
 * Makes and parses rapidjson documents, looks up members, reads them as text, truth or number,
 * walks through them and logs them. Lookups build on TryGetValue, which gives a null pointer for a
 * missing member or a value that is no object. GetValue, GetObject and GetArray replace that
 * pointer by a shared constant, so lookups can be chained without checks. The conversions are
 * those of JsonRules. A failed parse gives a null document, in which every lookup finds nothing.
 */
#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/jsonImpl/JsonRules.h"

namespace JsonHelper
{
namespace
{
// Handed out by reference in place of missing values, so they have to live as long as the program.
const JsonValue c_null;
const JsonValue c_emptyArray(rapidjson::kArrayType);
const JsonValue c_emptyObject(rapidjson::kObjectType);

std::string NoText()
{
    QX_ASSERT(false, "value is not a string");
    return {};
}
} // namespace

JsonDocument CreateNull()
{
    return {};
}

JsonDocument CreateObject()
{
    return JsonDocument(rapidjson::kObjectType);
}

JsonDocument CreateArray()
{
    return JsonDocument(rapidjson::kArrayType);
}

JsonDocument FromString(const std::string& text)
{
    JsonDocument document;
    JsonRules::Parse(document, text);
    return document;
}

JsonDocument RapidFromStringWithComments(const std::string& text)
{
    JsonDocument document;
    JsonRules::Parse<rapidjson::kParseCommentsFlag>(document, text);
    return document;
}

void CreateFromString(JsonDocument& document, std::string_view text)
{
    // The parser does not detect encodings, so a leading UTF-8 mark would make the text invalid.
    // FromString does not remove it.
    text = JsonRules::WithoutByteOrderMark(text);
    // Parsed apart, because the text may point into the old document. After a failure the target
    // is null and its old content is gone.
    JsonDocument parsed;
    JsonRules::Parse(parsed, text);
    document = std::move(parsed);
}

void CreateFromVal(JsonDocument& document, const JsonValue& value)
{
    JsonDocument copy;
    // Values depend on the allocator that made them, so the copy uses its own, which moves into
    // the target together with it.
    copy.CopyFrom(value, copy.GetAllocator());
    document = std::move(copy); // last: the value may live in the old document
}

void Nullify(JsonValue& value)
{
    value.SetNull();
}

std::string AsString(const JsonValue& value, bool pretty)
{
    return JsonRules::Write(value, pretty);
}

bool IsNull(const JsonValue& value)
{
    return value.IsNull();
}

bool IsObject(const JsonValue& value)
{
    return value.IsObject();
}

bool IsArray(const JsonValue& value)
{
    return value.IsArray();
}

bool IsNumeric(const JsonValue& value)
{
    return value.IsNumber();
}

bool IsArrayEmpty(const JsonValue& value)
{
    // Also true for a value that is no array.
    return GetArraySize(value) == 0;
}

uint32_t GetArraySize(const JsonValue& value)
{
    return value.IsArray() ? value.Size() : 0;
}

const JsonValue* TryGetValue(const JsonValue& value, std::string_view name)
{
    return JsonRules::FindMember(value, name);
}

const JsonValue* TryGetObject(const JsonValue& value, std::string_view name)
{
    const JsonValue* member = TryGetValue(value, name);
    // A member of another kind counts as missing, here and in TryGetArray.
    return member && member->IsObject() ? member : nullptr;
}

const JsonValue* TryGetArray(const JsonValue& value, std::string_view name)
{
    const JsonValue* member = TryGetValue(value, name);
    return member && member->IsArray() ? member : nullptr;
}

bool HasValue(const JsonValue& value, std::string_view name)
{
    return TryGetValue(value, name) != nullptr;
}

bool HasObject(const JsonValue& value, std::string_view name)
{
    return TryGetObject(value, name) != nullptr;
}

bool HasArray(const JsonValue& value, std::string_view name)
{
    return TryGetArray(value, name) != nullptr;
}

const JsonValue& GetValue(const JsonValue& value, std::string_view name)
{
    const JsonValue* member = TryGetValue(value, name);
    // The result is null both for a missing member and for one that is null in the JSON; HasValue
    // tells them apart.
    return member ? *member : c_null;
}

const JsonValue& GetObject(const JsonValue& value, std::string_view name)
{
    const JsonValue* member = TryGetObject(value, name);
    // Null and not an empty object, so IsObject on the result shows whether there was one.
    // GetArray gives an empty array instead, which hides the difference.
    return member ? *member : c_null;
}

const JsonValue& GetArray(const JsonValue& value, std::string_view name)
{
    const JsonValue* member = TryGetArray(value, name);
    return member ? *member : c_emptyArray;
}

const JsonValue& AsObject(const JsonValue& value)
{
    return value.IsObject() ? value : c_emptyObject;
}

const JsonValue& AsArray(const JsonValue& value)
{
    return value.IsArray() ? value : c_emptyArray;
}

std::string ReadString(const JsonValue& value)
{
    // Takes strings only: the number 5 is reported and gives "" here, but "5" in ValueAsString.
    return value.IsString() ? value.GetString() : NoText();
}

std::string ValueAsString(const JsonValue& value)
{
    std::string text;
    return JsonRules::ReadText(value, text) ? text : NoText();
}

bool ReadString(const JsonValue& value, std::string_view name, std::string& text)
{
    // The text keeps its old value when the member is missing or has no text form, such as true or
    // an array, so a caller can preset a default.
    return JsonRules::ReadText(GetValue(value, name), text);
}

bool ReadBool(const JsonValue& value)
{
    // Stays false for kinds that ReadTruth refuses: null, arrays, objects and the empty string.
    bool truth = false;
    JsonRules::ReadTruth(value, truth);
    return truth;
}

bool ReadBool(const JsonValue& value, std::string_view name, bool& result)
{
    const JsonValue& member = GetValue(value, name);
    // Written even without a member, so a preset true turns false, unlike the preset in ReadInt
    // below.
    result = ReadBool(member);
    return !member.IsNull();
}

template <class T>
T ReadInt(const JsonValue& value)
{
    // Stays 0 for kinds that can't be read as a number.
    T number{};
    JsonRules::ReadNumber(value, number);
    return number;
}

template <class T>
bool ReadInt(const JsonValue& value, std::string_view name, T& number)
{
    const JsonValue& member = GetValue(value, name);
    // A missing or null member leaves the number alone, so a default survives. An array is there
    // but unreadable: it sets 0 and returns true.
    if (member.IsNull())
        return false;
    number = ReadInt<T>(member);
    return true;
}

// The templates are defined in this source file, so each type needs an instantiation here for
// callers elsewhere to link. A new type goes into QX_JSON_NUMBERS.
#define QX_INSTANTIATE(T)                                                                                              \
    template T ReadInt<T>(const JsonValue&);                                                                           \
    template bool ReadInt<T>(const JsonValue&, std::string_view, T&);
QX_JSON_NUMBERS(QX_INSTANTIATE)
#undef QX_INSTANTIATE

void ForEachElement(const JsonValue& array, FunctionRef<bool(uint64_t, const JsonValue&)> visit)
{
    // The count is taken once, so the visitor must not shrink the array. A value that is no array
    // has size 0 and is not visited.
    for (uint32_t i = 0, count = GetArraySize(array); i < count; ++i)
    {
        // True from the visitor ends the walk, here and in ForEachMember.
        if (visit(i, array[i]))
            return;
    }
}

void ForEachMember(const JsonValue& object, FunctionRef<bool(const char*, const JsonValue&)> visit)
{
    if (!object.IsObject())
        return;
    // Visits repeated names as well, in stored order, while a lookup finds only the first.
    for (auto member = object.MemberBegin(); member != object.MemberEnd(); ++member)
    {
        // Passed as a C string, so a name with a NUL inside appears cut there, whereas lookups
        // compare its full length.
        if (visit(member->name.GetString(), member->value))
            return;
    }
}
} // namespace JsonHelper

void LogJsonValue(const JsonValue& value)
{
    LogJsonValueWithTag("Json", value);
}

void LogJsonValue(const char* message, const JsonValue& value)
{
    // The JSON is an argument and not the format, because a "%" in it would be taken for a
    // conversion.
    LoggerDoLog(ILogger::Debug, "Json", "%s\n%s", message, JsonHelper::AsString(value, true).c_str());
}

void LogJsonValueWithTag(const std::string& tag, const JsonValue& value)
{
    LoggerDoLog(ILogger::Debug, tag, "%s", JsonHelper::AsString(value, true).c_str());
}
