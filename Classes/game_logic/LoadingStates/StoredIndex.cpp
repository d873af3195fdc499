/*
 * Keeps the path of the resource index in the device's store and reads the index itself from the
 * writable folder.
 */
#include "game_logic/LoadingStates/StoredIndex.h"

#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "game_logic/LoadingStates/ResourceIndex.h"

namespace Loading
{
namespace
{
constexpr const char* c_pathKey = "loading.indexUrl"; // kept on the device
}

std::string DownloadPath(const std::string& key)
{
    return engine::files::writablePath() + c_downloadFolder + key;
}

std::string GetStoredIndexPath()
{
    return engine::store::get(c_pathKey, "");
}

void SetStoredIndexPath(const std::string& path)
{
    engine::store::set(c_pathKey, path);
    // Flushed at once, so the path survives when the app is ended abruptly.
    engine::store::flush();
}

bool ReadStoredIndex(ResourceIndex& index)
{
    return index.FromJson(engine::files::readText(engine::files::writablePath() + c_indexFile));
}
} // namespace Loading
