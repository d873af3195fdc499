/*
 * Keeps what was downloaded in the writable folder and finds it again: the files by their index
 * keys, the index itself as JSON, and the path that belongs to that index in the device's store.
 */
#include "game_logic/loading/StoredIndex.h"

#include "common/utils/files/FileHelper.h"
#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "game_logic/loading/ResourceIndex.h"

#include <algorithm>

namespace Loading
{
namespace
{
constexpr const char* c_pathKey = "loading.indexUrl"; // kept on the device
constexpr uint64_t c_maxDepth = 32;                   // of folders
} // namespace

std::string DownloadPath(const std::string& key)
{
    return engine::files::writablePath() + c_downloadFolder + key;
}

std::vector<std::string> ListDownloads()
{
    std::vector<std::string> keys =
        FileHelper::ListDirContentsRecursively(DownloadPath(""), FileHelper::Files, c_maxDepth);
    std::sort(keys.begin(), keys.end());
    return keys;
}

std::string GetStoredIndexPath()
{
    return engine::store::get(c_pathKey, "");
}

void SetStoredIndexPath(const std::string& path)
{
    engine::store::set(c_pathKey, path);
    // Flushed at once rather than left in memory, since the app may be ended at any moment.
    engine::store::flush();
}

bool ReadStoredIndex(ResourceIndex& index)
{
    return index.FromJson(engine::files::readText(engine::files::writablePath() + c_indexFile));
}
} // namespace Loading
