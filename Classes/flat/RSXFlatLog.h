#pragma once

namespace RSX
{
namespace Flat
{
struct Animation;
}

/// Writes a clip to the log as text like JSON, to look into a file while developing.
void LogFlatAnimation(const Flat::Animation& animation);
} // namespace RSX
