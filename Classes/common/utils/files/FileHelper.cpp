/*
 * Splits paths, turns texts into file names, lists folders and takes MD5 digests. The listings
 * share ForEachEntry, which reads a single folder; Listing calls it again for sub-folders down to
 * a depth limit and collects paths relative to its root. HasEmptyFile checks sizes on top of that
 * recursive listing.
 */
#include "common/utils/files/FileHelper.h"

#include "common/utils/FunctionRef.h"
#include "common/utils/Md5.h"
#include "engine/files/Files.h"

#include <algorithm>
#include <dirent.h>

namespace
{
constexpr uint64_t c_maxDepth = 32; // of folders that the game has made itself

void ForEachEntry(const std::string& folder, FunctionRef<void(const std::string& name, bool isFolder)> visit)
{
    DIR* handle = opendir(folder.c_str());
    // A folder that can't be opened is treated as an empty one.
    if (!handle)
        return;
    while (const dirent* entry = readdir(handle))
    {
        // This also drops "." and "..", which would lead the recursion back into the same folders.
        if (entry->d_name[0] != '.')
            visit(entry->d_name, entry->d_type == DT_DIR);
    }
    closedir(handle);
}

/// One recursive listing: what it looks for, and what it has found.
struct Listing
{
    const std::string& root;
    uint32_t flags;
    uint64_t maxDepth;
    std::vector<std::string> found;

    // The prefix is "" or ends in "/": with root "a/", prefix "b/" and name "c", the list gets
    // "b/c".
    void Add(const std::string& prefix, uint64_t depth)
    {
        ForEachEntry(root + prefix, [&](const std::string& name, bool isFolder) {
            if (flags & (isFolder ? FileHelper::Folders : FileHelper::Files))
                found.push_back(prefix + name);
            // The top level has depth 1, so a maxDepth of 2 enters its folders but none below
            // them.
            if (isFolder && depth < maxDepth)
                Add(prefix + name + "/", depth + 1);
        });
    }
};
} // namespace

std::string FileHelper::GetDirFromFilePath(const std::string& path)
{
    // Without a "/", npos + 1 wraps to 0 and the result is empty; "a/b.txt" gives "a/".
    return path.substr(0, path.rfind('/') + 1);
}

void FileHelper::GetDirAndFilenameFromFilePath(const std::string& path, std::string& folder, std::string& name)
{
    const size_t split = path.rfind('/') + 1;
    std::string file = path.substr(split); // first: the path may be one of the results
    folder = path.substr(0, split);
    name = std::move(file);
}

std::string FileHelper::EscapeFileName(const std::string& text)
{
    constexpr const char* c_digits = "0123456789ABCDEF";
    std::string name;
    // Unsigned, so that bytes from 0x80 up don't become negative indices into the digits.
    for (const unsigned char byte : text)
    {
        const bool isLetter = (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z');
        if (isLetter || (byte >= '0' && byte <= '9') || byte == '-' || byte == '_')
            name += char(byte);
        else
            name += {'%', c_digits[byte / 16], c_digits[byte % 16]};
    }
    return name;
}

std::vector<std::string> FileHelper::ListDirContents(const std::string& folder)
{
    std::vector<std::string> names;
    ForEachEntry(folder, [&](const std::string& name, bool) { names.push_back(name); });
    return names;
}

std::vector<std::string> FileHelper::ListDirContentsRecursively(const std::string& folder, uint32_t flags,
                                                                uint64_t maxDepth)
{
    Listing listing{folder, flags, maxDepth, {}};
    if (flags)
        listing.Add("", 1);
    // A member of a local is not moved by a plain return, so without std::move the list would be
    // copied.
    return std::move(listing.found);
}

bool FileHelper::HasEmptyFile(const std::string& folder)
{
    const std::vector<std::string> files = ListDirContentsRecursively(folder, Files, c_maxDepth);
    // Joined without a separator, so the folder must end in "/".
    return std::ranges::any_of(files, [&](const std::string& file) { return engine::files::size(folder + file) == 0; });
}

std::string FileHelper::GetFileMd5(const std::string& path)
{
    if (!engine::files::exists(path))
        return "";
    const engine::Data data = engine::files::readData(path);
    return utils::md5::GetDataMd5(data.bytes(), uint32_t(data.size()));
}
