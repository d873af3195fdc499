#pragma once

// A table whose rows stand in many sources, each beside the feature that it belongs to. The table is a function's
// static variable; a macro of its own says what a row holds. Rows are filled while the library loads, in no order.

#define GAME_ROW_NAME(line) row##line
#define GAME_ROW_AT(line, ...) [[maybe_unused]] static const bool GAME_ROW_NAME(line) = __VA_ARGS__

/// Runs an expression that fills a row, and gives a bool.
#define GAME_ROW(...) GAME_ROW_AT(__LINE__, __VA_ARGS__)
