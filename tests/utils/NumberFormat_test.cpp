/*
 * Checks that number formatting takes its decimal mark and level word from the loaded texts, and
 * uses a point before there are any.
 */
#include "utils/NumberFormat.h"

#include "utils/Localization.h"

#include <gtest/gtest.h>

TEST(NumberFormat, FollowsTheLanguage)
{
    EXPECT_EQ(FormatShort(1'250'000), "1.2M") << "before there are texts";
    Localization texts;
    const std::string german = "T_DECIMAL_MARK,\",\"\nT_LVL,Stufe";
    ASSERT_TRUE(texts.FromBuffer(german.data(), german.size()));
    EXPECT_EQ(FormatDecimal(1.5), "1,5");
    EXPECT_EQ(FormatDecimal(2), "2");
    EXPECT_EQ(FormatDecimal(-1125.5), "-1 125,5");
    // The sign is no digit, so no group space follows it.
    EXPECT_EQ(FormatDecimal(-125), "-125");
    EXPECT_EQ(FormatShort(4200), "4 200");
    EXPECT_EQ(FormatShort(1'250'000), "1,2M");
    EXPECT_EQ(FormatShortK(4200), "4,2k");
    EXPECT_EQ(FormatLevel(3), "Stufe 3");
}
