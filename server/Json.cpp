#include "server/Json.h"

#include <charconv>
#include <cmath>
#include <cstdlib>

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

namespace server
{

Json Parse(std::string_view text)
{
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
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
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
    if (value.IsInt64())
        return value.GetInt64();
    if (value.IsBool())
        return value.GetBool();
    if (value.IsNumber())
        return std::abs(value.GetDouble()) < 9e18 ? static_cast<int64_t>(value.GetDouble()) : fallback;
    if (!value.IsString())
        return fallback;
    int64_t number = fallback;
    std::from_chars(value.GetString(), value.GetString() + value.GetStringLength(), number);
    return number;
}

double AsNumber(const Json& value, double fallback)
{
    if (value.IsNumber())
        return value.GetDouble();
    return value.IsString() ? std::strtod(value.GetString(), nullptr) : fallback;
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
