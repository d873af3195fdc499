#pragma once

#include "common/utils/Json.h"

#include <string>

struct Args;

/// What a player has already seen on this device, so that it no longer counts as new. Each kind has a file of its own.
namespace SeenMarks
{
/// The file for one kind of marks of the player who is logged in.
std::string GetPath(const std::string& kind);
/// A null document when nothing was saved yet.
JsonDocument Read(const std::string& path);
/// Replaces the file's marks. Where there is no room for the new ones, the old ones stay.
void Save(const std::string& path, const Args& marks);
} // namespace SeenMarks
