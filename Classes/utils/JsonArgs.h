/*
 * Gathers named values of mixed C++ types into one JSON object, by turning each into a JsonArg
 * that holds a JVal and moving these into Args in the order given.
 */
#pragma once

#include "utils/JsonHelperWrite.h"

#include <initializer_list>
#include <rapidjson/document.h>
#include <type_traits>

/// A named value of Args, below.
class JsonArg
{
public:
    // Without this an int would convert equally well to bool and to double, and {"id", 5} would be
    // ambiguous.
    template <class T>
    requires(std::is_integral_v<T> && !std::is_same_v<T, bool>) JsonArg(std::string_view name, T number)
        : m_name(name),
          m_value(int64_t(number))
    {
    }
    JsonArg(std::string_view name, bool value) : m_name(name), m_value(value) {}
    JsonArg(std::string_view name, double number) : m_name(name), m_value(number) {}
    // Without this a pointer would become a bool, a conversion preferred to string_view. The text
    // must not be null.
    JsonArg(std::string_view name, const char* text) : JsonArg(name, std::string_view(text)) {}
    JsonArg(std::string_view name, const std::string& text) : JsonArg(name, std::string_view(text)) {}
    JsonArg(std::string_view name, std::string_view text) : m_name(name) { JsonHelperWrite::SetString(m_value, text); }
    JsonArg(std::string_view name, const std::vector<std::string>& texts) : m_name(name), m_value(rapidjson::kArrayType)
    {
        for (const std::string& text : texts)
            JsonHelperWrite::PushBackString(m_value, text);
    }
    JsonArg(std::string_view name, JVal&& value) : m_name(name), m_value(std::move(value)) {}

private:
    friend struct Args;

    // Borrowed: the name must live until Args has copied it.
    std::string_view m_name;
    mutable JVal m_value; // lists are read-only, values move on
};

/// The arguments of a server call as a JSON object: Args{{"id", 5}, {"name", "Tower"}}.
struct Args : JVal
{
    Args() : JVal(rapidjson::kObjectType) {}
    Args(std::initializer_list<JsonArg> members) : Args()
    {
        for (const JsonArg& member : members)
            JsonHelperWrite::AddField(*this, member.m_name, std::move(member.m_value));
    }
};
