/*
 * Pins the text helpers with tables of input and expected output: numbers to text and back,
 * shortened counts, plural forms, replacing, splitting and trimming. The cases don't depend on
 * each other, so new ones can go anywhere in a table. Many sit right at a limit, where rounding,
 * cutting or clamping changes the result.
 */
#include "common/utils/StringUtils.h"

#include <climits>
#include <gtest/gtest.h>

using namespace utils::string;
using Texts = std::vector<std::string>;

TEST(StringUtils, NumbersToText)
{
    // Characters are written as numbers. The -1 below needs a plain char that is signed, and
    // LONG_MIN a long of 64 bits.
    EXPECT_EQ(toString('A'), "65");
    EXPECT_EQ(toString(char(0xFF)), "-1");
    EXPECT_EQ(toString((unsigned char)0xFF), "255");
    EXPECT_EQ(toString(LONG_MIN), "-9223372036854775808");
    // Six significant digits are kept, so 1234567.5 becomes 1.23457e+06.
    const std::pair<float, const char*> fractions[] = {
        {0.1f, "0.1"}, {1e6f, "1e+06"}, {2.5f, "2.5"}, {3.0f, "3"}, {-0.00001f, "-1e-05"}, {1234567.5f, "1.23457e+06"}};
    for (const auto& [number, text] : fractions)
        EXPECT_EQ(toString(number), text);

    // The sign isn't counted as a digit, and no blank stands before a full first group, as in 123
    // 456.
    const std::pair<long, const char*> groups[] = {{0, "0"},          {999, "999"},           {-999, "-999"},
                                                   {-1234, "-1 234"}, {1234567, "1 234 567"}, {123456, "123 456"}};
    for (const auto& [number, text] : groups)
        EXPECT_EQ(toStringGrouped(number), text);
}

TEST(StringUtils, FloatToString)
{
    // Halves are rounded away from zero (-1.25 to -1.3, 2.5 to 3), closing zeros are dropped, and
    // -0.004 becomes 0 without a sign.
    const struct
    {
        float value;
        int decimals;
        const char* text;
    } cases[] = {{1.05f, 2, "1.05"}, {1.5f, 2, "1.5"}, {2.0f, 2, "2"},  {-0.004f, 2, "0"},    {-1.25f, 1, "-1.3"},
                 {2.5f, 0, "3"},     {-2.5f, 0, "-3"}, {7.0f, -1, "0"}, {0.001f, 3, "0.001"}, {10.02f, 2, "10.02"}};
    for (const auto& test : cases)
        EXPECT_EQ(FloatToString(test.value, test.decimals), test.text) << test.value << " " << test.decimals;
}

TEST(StringUtils, CountsAreCutAndShortened)
{
    // Values are cut, not rounded: 1999 gives 1.9k and 999999 stays 999k. One decimal is shown
    // below ten units, so 1250000 is 1.2M but 10999 is 10k. The two functions differ from 1000 to
    // 9999, which formatNumber leaves in full. The negative case stays as it is.
    const struct
    {
        long value;
        const char* text;
        const char* shortK;
    } cases[] = {{999, "999", "999"},        {-5000, "-5000", "-5000"}, {1000, "1000", "1k"},
                 {1999, "1999", "1.9k"},     {9999, "9999", "9.9k"},    {10999, "10k", "10k"},
                 {999999, "999k", "999k"},   {1000000, "1M", "1M"},     {1250000, "1.2M", "1.2M"},
                 {9999999, "9.9M", "9.9M"},  {10000000, "10M", "10M"},  {1500000000, "1.5G", "1.5G"},
                 {25000000000, "25G", "25G"}};
    for (const auto& test : cases)
    {
        EXPECT_EQ(formatNumber(test.value), test.text);
        EXPECT_EQ(formatNumberShortK(test.value), test.shortK);
    }
}

TEST(StringUtils, PluralForms)
{
    // With three forms the last digit decides, except that 11 to 14 take the third: 21 gives a, 22
    // gives b, 12 and 114 give c. With two forms just 1 takes the first. One group is replaced per
    // call, and a group without a bar or a closing bracket stays as it was.
    const struct
    {
        const char* text;
        std::vector<long> counts;
        const char* result;
    } cases[] = {
        {"$m(a|b|c)", {1, 21, 31, 101}, "a"},
        {"$m(a|b|c)", {2, 4, 22, 34}, "b"},
        {"$m(a|b|c)", {0, 5, 11, 12, 20, 100, 111, 114, -1}, "c"},
        {"$m(a|b|c|d)", {0}, "c|d"},
        {"$m(a|b)", {1}, "a"},
        {"$m(a|b)", {0, 2, 21}, "b"},
        {"x $m(|s) $m(p|q)", {1}, "x  $m(p|q)"},
        {"$m(a)|b", {1}, "$m(a)|b"},
        {"$m(a|b", {1}, "$m(a|b"},
        {"(a|b)", {1}, "(a|b)"},
    };
    for (const auto& test : cases)
        for (long count : test.counts)
            EXPECT_EQ(replace3End(test.text, count), test.result) << count;
}

TEST(StringUtils, ReplaceSplitTrim)
{
    // The search goes on behind the inserted text: four quotes give two, not one, and the next
    // case can't run forever.
    EXPECT_EQ(replace("\"\"\"\"", "\"\"", "\""), "\"\"");
    EXPECT_EQ(replace("a-b-", "-", "--"), "a--b--");
    EXPECT_EQ(replace("aaa", "", "b"), "aaa");
    // With 1 as the last argument the first match stays and the second is replaced.
    EXPECT_EQ(innerReplace("%a%%a%", "%a%", "1", 1), "%a%1");
    // Empty parts are kept, so four commas make five parts and an empty text makes one.
    EXPECT_EQ(split("", ','), Texts{""});
    EXPECT_EQ(split(",a,,b,", ','), (Texts{"", "a", "", "b", ""}));
    std::string text = " \t a b\r\n";
    EXPECT_EQ(trim(text), "a b");
    text = " \n";
    EXPECT_EQ(trim(text), "");
    // The two bytes of a letter outside ASCII must stay untouched, or the UTF-8 would break.
    EXPECT_EQ(ToUpper("aZ\xC3\xA9"), "AZ\xC3\xA9");
    EXPECT_EQ(Capitalize("") + Capitalize("tower of"), "Tower of");
    EXPECT_EQ(GenerateRandomString(0), "");
    EXPECT_EQ(GenerateRandomString(20).size(), 20u);
    EXPECT_EQ(ToString({{"b", "2"}, {"a", "\""}}), "{{\"a\", \"\"\"}, {\"b\", \"2\"}}");
    EXPECT_EQ(ToString({}), "{}");
}

TEST(StringUtils, ReadsLeadingNumbers)
{
    EXPECT_EQ(toNumber<int>(" +42x"), 42);
    EXPECT_EQ(toNumber<int>("99999999999"), INT_MAX);
    EXPECT_EQ(toNumber<int>("-99999999999999999999999"), INT_MIN);
    EXPECT_EQ(toNumber<int>("-2147483648"), INT_MIN);
    EXPECT_EQ(toNumber<long>("-9223372036854775808"), LONG_MIN);
    // Just 1e3 adds something, its leading 1; the other three read as 0.
    EXPECT_EQ(toNumber<int>("1e3") + toNumber<int>("abc") + toNumber<int>("") + toNumber<int>("- 5"), 1);
    EXPECT_EQ(toNumber<double>("1e3"), 1000);
    EXPECT_EQ(toNumber<double>("-.5z"), -0.5);
    EXPECT_EQ(toNumber<double>("inf"), 0);
    EXPECT_EQ(toNumber<float>("1e99"), std::numeric_limits<float>::max());
    EXPECT_TRUE(toNumber<bool>("2"));
    EXPECT_FALSE(toNumber<bool>("true"));

    const StringWithNumbersComparator less;
    EXPECT_TRUE(less("9", "10") && less("10abc", "11"));
    // Neither has a leading number, so neither is less than the other. A map ordered by this would
    // take them for the same key.
    EXPECT_FALSE(less("level2", "level10") || less("level10", "level2"));
}
