/*
 * Reads a stored value as whatever type the caller asks for, without ever failing. The number
 * readings go through `asDouble`, which hands texts to `parse`; lists and maps are not converted
 * and read as 0 or empty text.
 */
#include "engine/base/Value.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace engine
{

namespace
{

double parse(std::string_view text)
{
    // `from_chars` accepts neither leading spaces nor a plus sign. It stops at the first character
    // that doesn't fit, so "12px" reads as 12, and infinite or undefined numbers become 0.
    while (!text.empty() && (text.front() == ' ' || text.front() == '+'))
        text.remove_prefix(1);
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number); // leaves 0 where there is no number
    return std::isfinite(number) ? number : 0;
}

} // namespace

bool Value::asBool() const
{
    // The word "true" counts here alone: as a number the same text is 0. Other texts are true when
    // they start with a number that isn't 0.
    if (const auto* text = std::get_if<std::string>(&m_value))
        return *text == "true" || parse(*text) != 0;
    return asDouble() != 0;
}

int Value::asInt() const
{
    const double number = asDouble();
    if (std::isnan(number))
        return 0;
    // Limits the number first, because converting a double outside the range of int is undefined.
    // What fits is cut towards zero: -2.7 gives -2.
    if (number >= std::numeric_limits<int>::max())
        return std::numeric_limits<int>::max();
    if (number <= std::numeric_limits<int>::min())
        return std::numeric_limits<int>::min();
    return int(number);
}

double Value::asDouble() const
{
    if (const auto* number = std::get_if<double>(&m_value))
        return *number;
    if (const auto* number = std::get_if<int>(&m_value))
        return *number;
    if (const auto* flag = std::get_if<bool>(&m_value))
        return *flag;
    if (const auto* text = std::get_if<std::string>(&m_value))
        return parse(*text);
    return 0;
}

std::string Value::asString() const
{
    if (const auto* text = std::get_if<std::string>(&m_value))
        return *text;
    if (const auto* flag = std::get_if<bool>(&m_value))
        return *flag ? "true" : "false";
    if (const auto* number = std::get_if<int>(&m_value))
        return std::to_string(*number);
    if (const auto* number = std::get_if<double>(&m_value))
    {
        char text[32];
        // Writes the shortest text that reads back as the same double, 24 characters at most: 0.1
        // gives "0.1" and 2.0 gives "2".
        return {text, std::to_chars(text, text + sizeof text, *number).ptr};
    }
    return "";
}

const ValueVector& Value::asVector() const
{
    // One empty list, never destroyed, serves all misses, so the reference returned is valid even
    // then. A reference to a real list lasts only as long as this value keeps it.
    static const ValueVector& none = *new ValueVector;
    const auto* vector = std::get_if<ValueVector>(&m_value);
    return vector ? *vector : none;
}

const ValueMap& Value::asMap() const
{
    static const ValueMap& none = *new ValueMap;
    const auto* map = std::get_if<ValueMap>(&m_value);
    return map ? *map : none;
}

const Value& valueAt(const ValueMap& map, std::string_view key)
{
    // A missing key gives a shared null value and adds nothing to the map.
    static const Value& none = *new Value;
    const auto found = map.find(key);
    return found == map.end() ? none : found->second;
}

} // namespace engine
