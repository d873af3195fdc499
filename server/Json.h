#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include <rapidjson/document.h>

namespace server
{

/// A JSON value that owns its memory: it can be moved anywhere without a document behind it.
using Json = rapidjson::GenericValue<rapidjson::UTF8<>, rapidjson::CrtAllocator>;

inline rapidjson::CrtAllocator g_memory;

/// Null when the text is no JSON, or nested deeper than any honest one.
Json Parse(std::string_view text, int deepest = 500);
std::string ToText(const Json& value);
inline Json Copy(const Json& value)
{
    return Json(value, g_memory);
}

/// Readers take what comes: an absent member or a wrong kind gives the fallback, numbers may be texts. Whole numbers
/// are cut to a size with which sums can't overflow.
const Json& Get(const Json& object, std::string_view name);
int64_t AsInt(const Json& value, int64_t fallback = 0);
double AsNumber(const Json& value, double fallback = 0);
std::string AsText(const Json& value, std::string_view fallback = {});
bool AsBool(const Json& value, bool fallback = false);
inline bool Has(const Json& object, std::string_view name)
{
    return !Get(object, name).IsNull();
}
inline int64_t Int(const Json& object, std::string_view name, int64_t fallback = 0)
{
    return AsInt(Get(object, name), fallback);
}
inline double Number(const Json& object, std::string_view name, double fallback = 0)
{
    return AsNumber(Get(object, name), fallback);
}
inline std::string Text(const Json& object, std::string_view name)
{
    return AsText(Get(object, name));
}
inline bool Bool(const Json& object, std::string_view name, bool fallback = false)
{
    return AsBool(Get(object, name), fallback);
}

/// The elements of an array; nothing for any other kind.
struct Items
{
    explicit Items(const Json& value) : m_value(value.IsArray() ? &value : nullptr) {}
    Items(const Json& object, std::string_view name) : Items(Get(object, name)) {}
    const Json* begin() const { return m_value ? m_value->Begin() : nullptr; }
    const Json* end() const { return m_value ? m_value->End() : nullptr; }

private:
    const Json* m_value;
};

/// A record that lists its fields once, for the file as well as for answers:
/// template <class Self, class Visit> static void Fields(Self& self, Visit&& visit) { visit("id", self.id); }
template <class T>
concept Record = requires(T& record)
{
    T::Fields(record, [](const char*, auto&) {});
};

template <class T>
Json ToJson(const T& value);

inline void Add(Json& object, std::string_view name, Json value)
{
    object.AddMember(Json(name.data(), static_cast<rapidjson::SizeType>(name.size()), g_memory), std::move(value),
                     g_memory);
}

/// Replaces the member or adds it.
void Set(Json& object, std::string_view name, Json value);

template <class T>
Json ToJson(const T& value)
{
    if constexpr (std::is_same_v<T, Json>)
        return Copy(value);
    else if constexpr (std::is_same_v<T, bool>)
        return Json(value);
    else if constexpr (std::is_enum_v<T>)
        return Json(static_cast<int64_t>(value));
    else if constexpr (std::is_integral_v<T>)
        return Json(static_cast<int64_t>(value));
    else if constexpr (std::is_floating_point_v<T>)
        return Json(static_cast<double>(value));
    else if constexpr (std::is_convertible_v<const T&, std::string_view>)
    {
        const std::string_view text = value;
        return Json(text.data(), static_cast<rapidjson::SizeType>(text.size()), g_memory);
    }
    else if constexpr (Record<const T>)
    {
        Json object(rapidjson::kObjectType);
        T::Fields(value, [&](const char* name, const auto& field) { Add(object, name, ToJson(field)); });
        return object;
    }
    else if constexpr (requires { typename T::mapped_type; })
    {
        Json object(rapidjson::kObjectType);
        for (const auto& [key, item] : value)
        {
            if constexpr (std::is_integral_v<typename T::key_type>)
                Add(object, std::to_string(key), ToJson(item));
            else
                Add(object, key, ToJson(item));
        }
        return object;
    }
    else
    {
        Json array(rapidjson::kArrayType);
        for (const auto& item : value)
            array.PushBack(ToJson(item), g_memory);
        return array;
    }
}

template <class T>
void FromJson(const Json& json, T& value)
{
    if constexpr (std::is_same_v<T, Json>)
        value = Copy(json);
    else if constexpr (std::is_same_v<T, bool>)
        value = AsBool(json, value);
    else if constexpr (std::is_enum_v<T>)
        value = static_cast<T>(AsInt(json, static_cast<int64_t>(value)));
    else if constexpr (std::is_integral_v<T>)
        value = static_cast<T>(AsInt(json, static_cast<int64_t>(value)));
    else if constexpr (std::is_floating_point_v<T>)
        value = static_cast<T>(AsNumber(json, value));
    else if constexpr (std::is_same_v<T, std::string>)
        value = AsText(json, value);
    else if constexpr (Record<T>)
        T::Fields(value, [&](const char* name, auto& field) {
            if (const Json& member = Get(json, name); !member.IsNull())
                FromJson(member, field);
        });
    else if constexpr (requires { typename T::mapped_type; })
    {
        value.clear();
        if (!json.IsObject())
            return;
        for (const auto& member : json.GetObject())
        {
            if constexpr (std::is_integral_v<typename T::key_type>)
                FromJson(member.value, value[static_cast<typename T::key_type>(AsInt(member.name))]);
            else
                FromJson(member.value, value[AsText(member.name)]);
        }
    }
    else
    {
        value.clear();
        for (const Json& item : Items(json))
            FromJson(item, value.emplace_back());
    }
}

/// One member of an object under construction.
struct Member
{
    template <class T>
    Member(std::string_view key, T&& content) : name(key),
                                                value(Take(std::forward<T>(content)))
    {
    }

    std::string_view name;
    mutable Json value; // moved out of the initializer list

private:
    template <class T>
    static Json Take(T&& content)
    {
        if constexpr (std::is_same_v<T, Json>)
            return std::move(content);
        else
            return ToJson(content);
    }
};

/// Object({{"result", true}, {"id", 5}})
inline Json Object(std::initializer_list<Member> members = {})
{
    Json object(rapidjson::kObjectType);
    for (const Member& member : members)
        Add(object, member.name, std::move(member.value));
    return object;
}

inline Json Array()
{
    return Json(rapidjson::kArrayType);
}
inline void Append(Json& array, Json value)
{
    array.PushBack(std::move(value), g_memory);
}

/// An array with make(item) for each item.
template <class Range, class Make>
Json Array(const Range& items, Make make)
{
    Json array = Array();
    for (const auto& item : items)
        Append(array, make(item));
    return array;
}

} // namespace server
