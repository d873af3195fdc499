#pragma once

#include "common/utils/StringUtils.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <optional>

/// A value in a text: a text or a number.
struct TextValue
{
    TextValue(std::string value) : text(std::move(value)) {}
    TextValue(const char* value) : text(value) {}
    template <class T>
    requires std::is_integral_v<T> TextValue(T value) : text(FormatGrouped(value)), count(long(value)) {}
    template <class T>
    requires std::is_floating_point_v<T> TextValue(T value) : text(FormatDecimal(value)), count(long(value)) {}

    std::string text;
    std::optional<long> count;
};

/// The text of a key with its values in place of "%param%" (the first) and "%param1%", "%param2%"… A word in several
/// forms takes the one for the first number. Other people's texts that go into markup need label::Escape.
std::string trWith(const std::string& key, const std::vector<TextValue>& values);

/// tr("T_UPGRADE_TO_LEVEL", level + 1)
template <class... Values>
requires(sizeof...(Values) > 0) std::string tr(const std::string& key, const Values&... values)
{
    return trWith(key, {TextValue(values)...});
}
