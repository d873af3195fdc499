/*
 * Converts between numbers and text and does small edits on strings, without using the locale for
 * digits. Numbers are written through ToText and read through ParseInteger or ParseFraction, which
 * toNumber picks by type. The parsers skip leading space, take off one sign, read the size and
 * ignore what follows it. The two functions at the end build on this to shorten counts and to
 * choose plural forms.
 */
#include "common/utils/StringUtils.h"

#include "common/utils/Assert.h"

#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <limits>

namespace utils::string
{
namespace
{
template <class... Format>
std::string ToText(Format... format)
{
    // A 64-bit integer needs at most 20 characters and a double with six digits fewer than 40, so
    // to_chars can't run out of room.
    char text[40];
    return {text, std::to_chars(text, text + sizeof(text), format...).ptr};
}

bool IsSpace(char symbol)
{
    // A negative char passed to isspace is undefined behaviour, hence the cast, which matters for
    // bytes of UTF-8 text.
    return std::isspace(static_cast<unsigned char>(symbol)) != 0;
}

/// Keys are English in every locale: a Turkish i has another capital.
char Upper(char symbol)
{
    return symbol >= 'a' && symbol <= 'z' ? char(symbol - 'a' + 'A') : symbol;
}

std::string_view SkipSpace(std::string_view text)
{
    while (!text.empty() && IsSpace(text.front()))
        text.remove_prefix(1);
    return text;
}

/// Takes a leading sign off the text; true for a minus.
bool TakeSign(std::string_view& text)
{
    const bool signedText = !text.empty() && (text.front() == '-' || text.front() == '+');
    const bool negative = signedText && text.front() == '-';
    text.remove_prefix(signedText ? 1 : 0);
    return negative;
}

// Reads the size as the widest unsigned type and fits it to T afterwards, so one path serves all
// integer types. As signed char "300" gives 127 and "-300" gives -128. A second sign, as in "+-5",
// is no digit and gives 0.
template <class T>
T ParseInteger(std::string_view text)
{
    using Limits = std::numeric_limits<T>;
    text = SkipSpace(text);
    const bool negative = TakeSign(text);
    unsigned long long size = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), size);
    if (result.ec == std::errc::invalid_argument)
        return 0;

    const bool tooLarge = result.ec == std::errc::result_out_of_range;
    // The lowest value has no positive twin: "-128" as signed char has size 128, above 127, and
    // gets its right result from the limit.
    if (std::is_signed_v<T> && negative)
        return tooLarge || size > (unsigned long long)(Limits::max()) ? Limits::min() : T(-(long long)(size));
    if (tooLarge || size > (unsigned long long)(Limits::max()))
        return Limits::max();
    return negative ? T(0 - size) : T(size);
}

template <class T>
T ParseFraction(std::string_view text)
{
    using Limits = std::numeric_limits<T>;
    text = SkipSpace(text);
    const bool negative = TakeSign(text);
    if (text.empty() || !(std::isdigit(static_cast<unsigned char>(text.front())) || text.front() == '.'))
        return 0; // "inf" and "nan" are no numbers here
    T size = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), size);
    // from_chars reports too large and too small alike and leaves size untouched. For a float,
    // "1e50" becomes the largest float and "1e-50" becomes 0.
    if (result.ec == std::errc::result_out_of_range)
    {
        const double wide = std::strtod(std::string(text).c_str(), nullptr); // tells too large from too small
        size = wide > 1 ? Limits::max() : T(0);
    }
    return negative ? -size : size;
}

std::string Grouped(long value)
{
    std::string text = ToText(value);
    const int start = value < 0 ? 1 : 0;
    // Goes from the back, so an insertion never shifts a place still to come: 1234567 becomes
    // "1234 567", then "1 234 567". Stopping at start keeps "-123" from getting a space behind its
    // minus.
    for (int at = int(text.size()) - 3; at > start; at -= 3)
        text.insert(size_t(at), 1, ' ');
    return text;
}
} // namespace

namespace detail
{
std::string FromSigned(long long value)
{
    return ToText(value);
}

std::string FromUnsigned(unsigned long long value)
{
    return ToText(value);
}

std::string FromDouble(double value)
{
    return ToText(value, std::chars_format::general, 6);
}
} // namespace detail

template <class T>
T toNumber(std::string_view text)
{
    // Any number but 0 is true; a word such as "true" has no number and gives false.
    if constexpr (std::is_same_v<T, bool>)
        return ParseInteger<long long>(text) != 0;
    else if constexpr (std::is_floating_point_v<T>)
        return ParseFraction<T>(text);
    else
        return ParseInteger<T>(text);
}

// The template's body is visible only here, so other files can link toNumber just for the types
// listed. A new type needs a line of its own.
template bool toNumber(std::string_view);
template signed char toNumber(std::string_view);
template unsigned char toNumber(std::string_view);
template short toNumber(std::string_view);
template unsigned short toNumber(std::string_view);
template int toNumber(std::string_view);
template unsigned int toNumber(std::string_view);
template long toNumber(std::string_view);
template unsigned long toNumber(std::string_view);
template long long toNumber(std::string_view);
template unsigned long long toNumber(std::string_view);
template float toNumber(std::string_view);
template double toNumber(std::string_view);

template <>
std::string toStringGrouped(int value)
{
    return Grouped(value);
}

template <>
std::string toStringGrouped(long value)
{
    return Grouped(value);
}

// Works on a whole count of the smallest decimal unit: 1.5 with 2 decimals is 150 units, split
// into whole 1 and fraction 50, and printed as "1.5".
std::string FloatToString(float value, int decimals)
{
    const double scale = std::pow(10.0, decimals);
    if (scale < 1 || scale > 1e9)
        return "0";
    // The product is a float's, as prices have always been rounded.
    const double magnitude = double(std::fabs(float(scale) * value)) + 0.5;
    // Converting a double beyond the range of long long is undefined. NaN fails the comparison
    // too, so both end as "0".
    const long long units = magnitude < 9e18 ? (long long)(magnitude) : 0;
    // Leaving here also keeps a small negative value from printing as "-0".
    if (units == 0)
        return "0";

    const long long whole = units / (long long)(scale);
    const long long fraction = units % (long long)(scale);
    std::string text = (value < 0 ? "-" : "") + ToText(whole);
    if (fraction == 0)
        return text;

    std::string digits = ToText(fraction);
    // Restores zeros lost in the number: for 1.05 with 2 decimals the fraction is 5 and must read
    // "05".
    digits.insert(0, size_t(decimals) - digits.size(), '0');
    digits.erase(digits.find_last_not_of('0') + 1);
    return text + "." + digits;
}

std::string innerReplace(std::string text, std::string_view pattern, std::string_view replacement, size_t start)
{
    if (pattern.empty())
        return text;
    size_t at = text.find(pattern, start);
    if (at == std::string::npos)
        return text;

    std::string result;
    size_t copied = 0;
    // Searches only the source text, behind the last match, so replacements are never searched
    // again: "aa" to "a" turns "aaa" into "aa". An empty pattern would match without end, hence
    // the check above.
    for (; at != std::string::npos; at = text.find(pattern, copied))
    {
        result.append(text, copied, at - copied).append(replacement);
        copied = at + pattern.size();
    }
    return result.append(text, copied);
}

std::string replace(std::string text, std::string_view pattern, std::string_view replacement)
{
    return innerReplace(std::move(text), pattern, replacement, 0);
}

std::vector<std::string> split(std::string_view text, char separator)
{
    std::vector<std::string> parts;
    for (size_t at = text.find(separator); at != std::string_view::npos; at = text.find(separator))
    {
        parts.emplace_back(text.substr(0, at));
        text.remove_prefix(at + 1);
    }
    // The rest is added even when empty, so an empty text gives one empty part and "a," gives two
    // parts.
    parts.emplace_back(text);
    return parts;
}

std::string& ltrim(std::string& text)
{
    return text.erase(0, text.size() - SkipSpace(text).size());
}

std::string& rtrim(std::string& text)
{
    while (!text.empty() && IsSpace(text.back()))
        text.pop_back();
    return text;
}

std::string& trim(std::string& text)
{
    return ltrim(rtrim(text));
}

std::string ToUpper(std::string text)
{
    for (char& symbol : text)
        symbol = Upper(symbol);
    return text;
}

std::string Capitalize(std::string text)
{
    if (!text.empty())
        text.front() = Upper(text.front());
    return text;
}

bool StringEndsWith(std::string_view text, std::string_view suffix)
{
    return text.ends_with(suffix);
}

bool StringWithNumbersComparator::operator()(std::string_view left, std::string_view right) const
{
    // Texts with equal numbers count as equal: in a map with this order "5a" and "5b" share one
    // entry, and texts without a number sort as 0.
    return toNumber<int>(left) < toNumber<int>(right);
}

std::string GenerateRandomString(int length)
{
    static constexpr std::string_view c_alphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::string text;
    for (int i = 0; i < length; ++i)
        text += c_alphabet[size_t(std::rand()) % c_alphabet.size()];
    return text;
}

std::string ToString(const std::map<std::string, std::string>& values)
{
    std::string text = "{";
    for (const auto& [key, value] : values)
    {
        if (text.size() > 1)
            text += ", ";
        text.append("{\"").append(key).append("\", \"").append(value).append("\"}");
    }
    return text + "}";
}
} // namespace utils::string

std::string formatNumberFunc(long value, bool shortK)
{
    using utils::string::toString;
    // The count was already cut by integer division, so nothing rounds up: 1290000 gives 12 tenths
    // and "1.2M". A zero tenth vanishes, as in "4k" for 4000.
    const auto tenths = [](long count) { return toString(float(count) / 10.0f); };

    // Negative values also leave here, written in full.
    if (value < 1000 || (value < 10000 && !shortK))
        return toString(value);
    if (value < 10000)
        return tenths(value / 100) + "k";
    if (value < 1000000)
        return toString(value / 1000) + "k";
    if (value < 10000000)
        return tenths(value / 100000) + "M";
    if (value < 1000000000)
        return toString(value / 1000000) + "M";
    if (value < 10000000000)
        return tenths(value / 100000000) + "G";
    return toString(value / 1000000000) + "G";
}

std::string replace3End(std::string text, long count)
{
    static constexpr std::string_view c_marker = "$m(";
    const size_t start = text.find(c_marker);
    if (start == std::string::npos)
        return text;
    const size_t first = start + c_marker.size();
    const size_t end = text.find(')', first);
    const size_t bar = text.find('|', first);
    // An incomplete marker stays in the text as it is.
    if (end == std::string::npos || bar == std::string::npos || bar > end)
        return text;

    const auto put = [&](size_t from, size_t to) {
        return text.replace(start, end + 1 - start, text.substr(from, to - from));
    };
    const size_t second = text.find('|', bar + 1);
    if (second == std::string::npos || second > end)
        return count == 1 ? put(first, bar) : put(bar + 1, end);

    // The last two digits decide, and 11 to 20 keep their own value: 21 ends as 1 and takes the
    // first form, 22 as 2 and takes the second, while 111 stays 11 and takes the third.
    long rest = count % 100;
    if (rest > 20)
        rest %= 10;
    if (rest == 1)
        return put(first, bar);
    if (rest >= 2 && rest <= 4)
        return put(bar + 1, second);
    return put(second + 1, end);
}
