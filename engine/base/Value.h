#pragma once

#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine
{

class Value;
using ValueMap = std::map<std::string, Value, std::less<>>;
using ValueVector = std::vector<Value>;

/// What a property list holds: a flag, a number, a text, a list or a map. Every reading has an answer: numbers are
/// read from texts and the other way round, what has no sense as the type asked for is 0 or empty.
class Value
{
public:
    Value() = default;
    Value(bool value) : m_value(value) {}
    Value(int value) : m_value(value) {}
    Value(float value) : m_value(double(value)) {}
    Value(double value) : m_value(value) {}
    Value(const char* value) : m_value(std::string(value)) {}
    Value(std::string value) : m_value(std::move(value)) {}
    Value(ValueVector value) : m_value(std::move(value)) {}
    Value(ValueMap value) : m_value(std::move(value)) {}

    bool isNull() const { return std::holds_alternative<std::monostate>(m_value); }

    bool asBool() const;
    int asInt() const;
    float asFloat() const { return float(asDouble()); }
    double asDouble() const;
    std::string asString() const;
    const ValueVector& asVector() const;
    const ValueMap& asMap() const;

private:
    std::variant<std::monostate, bool, int, double, std::string, ValueVector, ValueMap> m_value;
};

/// The value under a key, or a null value.
const Value& valueAt(const ValueMap& map, std::string_view key);

} // namespace engine
