#include "server/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

namespace server
{

namespace
{

constexpr int64_t c_largest = 1'000'000'000'000'000;

/// Values are written and freed by recursion, so their depth must be bounded.
bool IsTooDeep(std::string_view text, int deepest)
{
    int depth = 0;
    bool quoted = false;
    for (size_t i = 0; i < text.size() && depth <= deepest; ++i)
    {
        const char c = text[i];
        if (quoted && c == '\\')
            ++i;
        else if (c == '"')
            quoted = !quoted;
        else if (!quoted && (c == '[' || c == '{'))
            ++depth;
        else if (!quoted && (c == ']' || c == '}'))
            --depth;
    }
    return depth > deepest;
}

/// JSON has no number that isn't finite, but a text such as 9e308 is read as one.
struct Writer : rapidjson::Writer<rapidjson::StringBuffer>
{
    using Base = rapidjson::Writer<rapidjson::StringBuffer>;
    using Base::Base;
    bool Double(double value) { return std::isfinite(value) ? Base::Double(value) : Null(); }
};

} // namespace

Json Parse(std::string_view text, int deepest)
{
    if (IsTooDeep(text, deepest))
        return {};
    rapidjson::GenericDocument<rapidjson::UTF8<>, rapidjson::CrtAllocator, rapidjson::CrtAllocator> document;
    document.Parse<rapidjson::kParseIterativeFlag>(text.data(), text.size());
    Json result;
    if (!document.HasParseError())
        result.Swap(document);
    return result;
}

std::string ToText(const Json& value)
{
    rapidjson::StringBuffer buffer;
    Writer writer(buffer);
    value.Accept(writer);
    return {buffer.GetString(), buffer.GetSize()};
}

const Json& Get(const Json& object, std::string_view name)
{
    static const Json null;
    if (!object.IsObject())
        return null;
    const auto member = object.FindMember(Json(rapidjson::StringRef(name.data(), name.size())));
    return member == object.MemberEnd() ? null : member->value;
}

int64_t AsInt(const Json& value, int64_t fallback)
{
    int64_t number = fallback;
    if (value.IsInt64())
        number = value.GetInt64();
    else if (value.IsBool())
        return value.GetBool();
    else if (value.IsNumber())
        return static_cast<int64_t>(std::clamp<double>(value.GetDouble(), -c_largest, c_largest));
    else if (value.IsString())
        std::from_chars(value.GetString(), value.GetString() + value.GetStringLength(), number);
    else
        return fallback;
    return std::clamp(number, -c_largest, c_largest);
}

double AsNumber(const Json& value, double fallback)
{
    if (value.IsNumber())
        return value.GetDouble();
    const double number = value.IsString() ? std::strtod(value.GetString(), nullptr) : fallback;
    return std::isfinite(number) ? number : fallback; // JSON can't hold the others
}

std::string AsText(const Json& value, std::string_view fallback)
{
    if (value.IsString())
        return {value.GetString(), value.GetStringLength()};
    return value.IsNumber() ? ToText(value) : std::string(fallback);
}

bool AsBool(const Json& value, bool fallback)
{
    if (value.IsBool())
        return value.GetBool();
    return value.IsNull() ? fallback : AsInt(value, fallback) != 0;
}

void Set(Json& object, std::string_view name, Json value)
{
    const auto member = object.FindMember(Json(rapidjson::StringRef(name.data(), name.size())));
    if (member != object.MemberEnd())
        member->value = std::move(value);
    else
        Add(object, name, std::move(value));
}

} // namespace server
