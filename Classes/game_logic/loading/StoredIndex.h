#pragma once

#include <string>
#include <vector>

namespace Loading
{
struct ResourceIndex;

/// The index that was downloaded last, below the writable folder.
inline constexpr const char* c_indexFile = "index/index.json";
/// Where its files are kept, by their keys.
inline constexpr const char* c_downloadFolder = "_dl/";

/// The full path of an index key's file.
std::string DownloadPath(const std::string& key);
/// The keys of all files that are there, sorted.
std::vector<std::string> ListDownloads();

/// The path under which the server named the stored index; "" has it downloaded again.
std::string GetStoredIndexPath();
void SetStoredIndexPath(const std::string& path);

/// False when the file is missing or damaged.
bool ReadStoredIndex(ResourceIndex& index);
} // namespace Loading
