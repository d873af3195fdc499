/*
 * Fills the marks of a translated text in one pass from left to right, after the word form has
 * been chosen by the first value that carries a number.
 */
#include "utils/TextValues.h"

#include <algorithm>

std::string trWith(const std::string& key, const std::vector<TextValue>& values)
{
    constexpr std::string_view c_mark = "%param";
    const auto number = std::ranges::find_if(values, [](const TextValue& value) { return value.count.has_value(); });
    const std::string text = number != values.end() ? replace3End(tr(key), *number->count) : tr(key);
    std::string result;
    size_t done = 0;
    for (size_t mark = 0; (mark = text.find(c_mark, done)) != std::string::npos;)
    {
        const size_t number = mark + c_mark.size();
        const size_t end = text.find('%', number);
        // "%param%" gives index 0 and "%param2%" gives '2' - '1' = 1. Longer numbers such as
        // "%param12%", and marks with no closing sign, get an index past the end.
        const size_t index = end == number ? 0 : end == number + 1 ? size_t(text[number] - '1') : values.size();
        result.append(text, done, mark - done);
        if (index < values.size())
        {
            result += values[index].text;
            // Goes on behind the mark in the source text, so a "%param" inside an inserted value
            // isn't replaced in turn.
            done = end + 1;
        }
        else // no mark, or no value for it
        {
            result += c_mark;
            done = number;
        }
    }
    return result.append(text, done);
}
