#pragma once

#include <string>
#include <vector>

namespace Loading
{
struct ResourceIndex;

/// The index that was downloaded last, below the writable folder.
inline constexpr const char* c_indexFile = "index/index.json";
/// The folder of the downloaded files, which are kept by their index keys.
inline constexpr const char* c_downloadFolder = "_dl/";

/// The full path of an index key's file.
std::string DownloadPath(const std::string& key);
/// The keys of all downloaded files, sorted.
std::vector<std::string> ListDownloads();

/// The path under which the server named the stored index; "" has it downloaded again.
std::string GetStoredIndexPath();
void SetStoredIndexPath(const std::string& path);

/// False when the file is missing or damaged.
bool ReadStoredIndex(ResourceIndex& index);
} // namespace Loading
