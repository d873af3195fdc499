#pragma once

#include "common/utils/StringUtils.h"

#include <cstring>
#include <limits>
#include <rapidjson/document.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/stringbuffer.h>
#include <string>
#include <string_view>

/// How values of either side are looked up, converted and written. Value is any rapidjson::GenericValue.
namespace JsonRules
{
/// Stands between the parser and a document, and stops the parser where values are nested too deeply: parsing,
/// copying, writing and destroying all recurse.
template <class Document>
class DepthGuard
{
public:
    explicit DepthGuard(Document& document) : m_document(document) {}

    bool StartObject() { return ++m_depth <= c_maxDepth && m_document.StartObject(); }
    bool StartArray() { return ++m_depth <= c_maxDepth && m_document.StartArray(); }
    bool EndObject(unsigned count) { return --m_depth >= 0 && m_document.EndObject(count); }
    bool EndArray(unsigned count) { return --m_depth >= 0 && m_document.EndArray(count); }

    bool Null() { return m_document.Null(); }
    bool Bool(bool value) { return m_document.Bool(value); }
    bool Int(int value) { return m_document.Int(value); }
    bool Uint(unsigned value) { return m_document.Uint(value); }
    bool Int64(int64_t value) { return m_document.Int64(value); }
    bool Uint64(uint64_t value) { return m_document.Uint64(value); }
    bool Double(double value) { return m_document.Double(value); }
    bool RawNumber(const char* text, unsigned size, bool copy) { return m_document.RawNumber(text, size, copy); }
    bool String(const char* text, unsigned size, bool copy) { return m_document.String(text, size, copy); }
    bool Key(const char* text, unsigned size, bool copy) { return m_document.Key(text, size, copy); }

private:
    static constexpr int c_maxDepth = 200;

    Document& m_document;
    int m_depth = 0;
};

/// Reads a text into a new document, which stays null and has a parse error when the text is no JSON or too deep.
template <unsigned Flags = rapidjson::kParseDefaultFlags, class Document>
void Parse(Document& document, std::string_view text)
{
    DepthGuard guard(document);
    bool parsed = false;
    auto read = [&](Document&) {
        rapidjson::MemoryStream stream(text.data(), text.size());
        return parsed = !rapidjson::Reader().Parse<Flags>(stream, guard).IsError();
    };
    document.Populate(read);
    if (!parsed)
        document.Parse(""); // the only way to mark it
}

/// The first member of that name, or null.
template <class Value>
Value* FindMember(Value& object, std::string_view name)
{
    if (!object.IsObject())
        return nullptr;
    for (auto member = object.MemberBegin(), end = object.MemberEnd(); member != end; ++member)
    {
        if (member->name.GetStringLength() == name.size() &&
            std::memcmp(member->name.GetString(), name.data(), name.size()) == 0)
            return &member->value;
    }
    return nullptr;
}

/// A string up to its first NUL, or a number as text. False for other kinds.
template <class Value>
bool ReadText(const Value& value, std::string& text)
{
    using utils::string::toString;
    if (value.IsString())
        text = value.GetString();
    else if (value.IsInt())
        text = toString(value.GetInt());
    else if (value.IsUint())
        text = toString(value.GetUint());
    else if (value.IsInt64())
        text = toString(value.GetInt64());
    else if (value.IsUint64())
        text = toString(int64_t(value.GetUint64()));
    else if (value.IsNumber())
        text = toString(float(value.GetDouble()));
    else
        return false;
    return true;
}

/// False when a value can't be read as a truth.
template <class Value>
bool ReadTruth(const Value& value, bool& truth)
{
    if (value.IsBool())
        truth = value.GetBool();
    else if (value.IsString() && value.GetStringLength() > 0)
        truth = std::string_view("TtYy1").find(value.GetString()[0]) != std::string_view::npos;
    else if (value.IsInt64())
        truth = value.GetInt64() != 0;
    else if (value.IsUint64())
        truth = true;
    else if (value.IsNumber())
        truth = value.GetDouble() > std::numeric_limits<double>::epsilon();
    else
        return false;
    return true;
}

template <class T>
T FromDouble(double number)
{
    if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
    {
        using Limits = std::numeric_limits<T>;
        if (!(number > double(Limits::min()))) // NaN too
            return Limits::min();
        if (number >= double(Limits::max()))
            return Limits::max();
    }
    return static_cast<T>(number);
}

/// A number, or a text that starts with one. False for other kinds.
template <class T, class Value>
bool ReadNumber(const Value& value, T& number)
{
    if (value.IsInt())
        number = static_cast<T>(value.GetInt());
    else if (value.IsUint())
        number = static_cast<T>(value.GetUint());
    else if (value.IsInt64())
        number = static_cast<T>(value.GetInt64());
    else if (value.IsUint64())
        number = static_cast<T>(value.GetUint64());
    else if (value.IsNumber())
        number = FromDouble<T>(value.GetDouble());
    else if (value.IsString())
        number = utils::string::toNumber<T>(value.GetString());
    else
        return false;
    return true;
}

template <class Value>
std::string Write(const Value& value, bool pretty)
{
    rapidjson::StringBuffer buffer;
    if (pretty)
    {
        rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(buffer);
        value.Accept(writer);
    }
    else
    {
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        value.Accept(writer);
    }
    return {buffer.GetString(), buffer.GetSize()};
}

inline std::string_view WithoutByteOrderMark(std::string_view text)
{
    return text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text;
}
} // namespace JsonRules

/// The number types that values can be read as.
#define QX_JSON_NUMBERS(X)                                                                                             \
    X(bool)                                                                                                            \
    X(signed char)                                                                                                     \
    X(unsigned char)                                                                                                   \
    X(short)                                                                                                           \
    X(unsigned short) X(int) X(unsigned int) X(long) X(unsigned long) X(long long) X(unsigned long long) X(float)      \
        X(double)
