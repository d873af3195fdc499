#pragma once

#include "tests/support/driver/Driver.h"

/// The test runs on both shapes of screen:
///
///     ON_BOTH_SCREENS(Shop);
///     TEST_P(Shop, Opens) { Driver game({.screen = GetParam()}); }
struct OnBothScreens : testing::TestWithParam<engine::Size>
{
    static std::string Name(const testing::TestParamInfo<engine::Size>& info) { return info.index ? "narrow" : "wide"; }
};
#define ON_BOTH_SCREENS(Suite)                                                                                         \
    using Suite = OnBothScreens;                                                                                       \
    INSTANTIATE_TEST_SUITE_P(, Suite, testing::Values(Driver::c_wide, Driver::c_narrow), OnBothScreens::Name)
