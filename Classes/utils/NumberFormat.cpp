#include "utils/NumberFormat.h"

#include "common/utils/StringUtils.h"
#include "utils/Localization.h"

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
    return amount < c_leastShortened ? FormatGrouped(amount) : WithDecimalMark(formatNumber(amount));
}

std::string FormatShortK(int64_t amount)
{
    return WithDecimalMark(formatNumberShortK(amount));
}

std::string FormatDecimal(double value, int decimals)
{
    return WithDecimalMark(utils::string::FloatToString(float(value), decimals));
}

std::string FormatLevel(int level)
{
    return tr("T_LVL") + " " + std::to_string(level);
}
