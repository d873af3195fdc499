#pragma once

namespace debug
{
/// Called after every failed assertion: a place for a breakpoint.
void FailAssert();

/// Logs a failed assertion. Always false.
bool AssertFailed(const char* condition, const char* file, int line, const char* format, ...)
    __attribute__((cold, format(printf, 4, 5)));
} // namespace debug

/// Logs one critical line when the condition is false, and goes on: the code after it copes with the case.
/// It yields the condition, so "if (!QX_ASSERT(unit, "no unit %d", id)) return;" works too.
#define QX_ASSERT(condition, ...)                                                                                      \
    (static_cast<bool>(condition) || ::debug::AssertFailed(#condition, __FILE__, __LINE__, __VA_ARGS__))
