#pragma once

#include <filesystem>
#include <string>

namespace server
{

/// The whole file; empty when it can't be read.
std::string ReadFile(const std::filesystem::path& path);

/// The same for a file packed by gzip.
std::string ReadPackedFile(const std::filesystem::path& path);

} // namespace server
