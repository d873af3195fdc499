#pragma once

#include "utils/Rows.h"

#include <functional>
#include <string>

/// What the buttons of the home screen do, by their selectors in its layout.
namespace home_buttons
{
bool Set(const char* selector, void (*press)());
/// Finds what a button does. Empty when no HOME_BUTTON names its selector.
std::function<void()> Find(const std::string& selector);
} // namespace home_buttons

/// Says what a button does, in the source of the window that it opens: HOME_BUTTON("OnMenuTop", RatingsDialog::Show);
#define HOME_BUTTON(selector, ...) GAME_ROW(home_buttons::Set(selector, __VA_ARGS__))
