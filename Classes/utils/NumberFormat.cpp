/*
 * Turns numbers into display text: the digits come from the shared string helpers, and most
 * results then pass through WithDecimalMark, which swaps the point for the current language's mark
 * if its table has one.
 */
#include "utils/NumberFormat.h"

#include "common/utils/StringUtils.h"
#include "utils/Localization.h"

#include <algorithm>

using utils::string::toStringGrouped;

namespace
{
std::string WithDecimalMark(const std::string& number)
{
    constexpr const char* c_mark = "T_DECIMAL_MARK";
    const Localization* texts = Localization::Current();
    return texts && texts->HasText(c_mark) ? utils::string::replace(number, ".", tr(c_mark)) : number;
}
} // namespace

std::string FormatGrouped(int64_t amount)
{
    return toStringGrouped(amount);
}

std::string FormatShort(int64_t amount)
{
    constexpr int64_t c_leastShortened = 10'000;
    // Negative amounts are below the limit too, so they are written in full whatever their size.
    return amount < c_leastShortened ? FormatGrouped(amount) : WithDecimalMark(formatNumber(amount));
}

std::string FormatShortK(int64_t amount)
{
    return WithDecimalMark(formatNumberShortK(amount));
}

std::string FormatDecimal(double value, int decimals)
{
    std::string number = utils::string::FloatToString(float(value), decimals);
    const size_t first = number.starts_with('-') ? 1 : 0;
    // Groups from the point leftwards, past any sign: "-1234567.8" becomes "-1 234 567.8", while
    // "-123.4" stays whole.
    for (size_t at = std::min(number.find('.'), number.size()); at > first + 3;)
        number.insert(at -= 3, 1, ' ');
    return WithDecimalMark(number);
}

std::string FormatLevel(int level)
{
    return tr("T_LVL") + " " + std::to_string(level);
}
