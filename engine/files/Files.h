#pragma once

#include "engine/base/Value.h"
#include "engine/files/Data.h"

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

/// The file system as the game sees it: names are found through search paths. From any thread.
namespace engine::files
{

/// The first hit along the search paths, or "". An absolute path that exists is returned as it is.
std::string fullPath(std::string_view name);
bool exists(std::string_view name);
bool isAbsolute(std::string_view path);
/// In bytes; 0 when missing.
size_t size(std::string_view name);
/// The path of a name that is written relative to the folder of another file.
std::string siblingPath(std::string_view name, std::string_view listFile);

/// Missing or unreadable: empty, with a line in the log.
std::string readText(std::string_view name);
Data readData(std::string_view name);
/// A property list (.plist); empty when it is missing or damaged.
ValueMap readDictionary(std::string_view name);

bool isGzip(std::string_view path);
/// The inflated bytes; empty when the file is missing or damaged.
Data inflateGzip(std::string_view path);
/// Inflates the bytes of a file that was read before. The path is only for the log.
Data inflateGzip(const Data& packed, std::string_view path);

/// Writes a new file that takes the old one's place only when it is complete.
bool write(std::string_view path, std::string_view bytes);

/// The folders in which names are looked up, relative ones below the app package, which is always among them. The full
/// path of a file found in an absolute one begins with that folder, byte for byte.
std::vector<std::string> searchPaths();
void setSearchPaths(std::vector<std::string> paths);
void addSearchPath(std::string path, bool front = false);
/// Forgets where files were found. Needed when a new file is to be found in place of an older one of its name.
void purgeLookups();

/// Where the game may write; ends in "/". From the environment's QZK_WRITABLE, else a folder of the user's own.
std::string writablePath();
void setWritablePath(std::string path);
/// The root of the app package; ends in "/". From the environment's QZK_CONTENT, else "content" beside this library.
std::string packagePath();
void setPackagePath(std::string path);

/// With its parents.
bool createFolder(std::string_view path);
bool folderExists(std::string_view path);
/// With its contents. True also when there was none.
bool removeFolder(std::string_view path);
/// True also when there was none.
bool removeFile(std::string_view path);
/// Replaces a file of the new name.
bool rename(std::string_view folder, std::string_view oldName, std::string_view newName);

/// Whether reading what is missing is worth a line in the log; on by default.
void setNotifyMissing(bool notify);

} // namespace engine::files
