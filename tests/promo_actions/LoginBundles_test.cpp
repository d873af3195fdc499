/*
 * Checks that a window's name decides its login bundles: eight, a single one, or none for names
 * without any.
 */
#include "promo_actions/LoginBundles.h"

#include <gtest/gtest.h>

TEST(LoginBundles, AreNamedByTheWindow)
{
    EXPECT_EQ(GetLoginBundles("BundleWindow").size(), 8u);
    ASSERT_EQ(GetLoginBundles("BundleWindowCatalyst").size(), 1u);
    EXPECT_EQ(GetLoginBundles("BundleWindowCatalyst")[0], "Catalyst");
    for (const char* other : {"BundleWindowHero99", "NewsWindow", ""})
        EXPECT_TRUE(GetLoginBundles(other).empty()) << other;
}
