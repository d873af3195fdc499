#pragma once

#include <filesystem>
#include <string>

namespace server
{

/// The whole file; empty when it can't be read.
std::string ReadFile(const std::filesystem::path& path);

/// The unpacked bytes of a gzip file; empty when it can't be read.
std::string ReadPackedFile(const std::filesystem::path& path);

} // namespace server
