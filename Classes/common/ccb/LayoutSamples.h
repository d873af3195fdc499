#pragma once

/// Pictures of what `DoLayout` does, drawn over the running scene for developers. A touch takes them away.
namespace Layout
{
// Nine nodes with some random rectangles each, one for each alignment. Their sides are from minimum to below maximum.

/// Shows nodes, framed in blue, that take the size of their rows.
void CreateTestResize(int count, int minimum, int maximum, bool vertical);
/// Shows nodes that keep their size; their rows stand in them or fill them.
void CreateTestLeave(int count, int minimum, int maximum, bool fill, bool vertical);
} // namespace Layout
