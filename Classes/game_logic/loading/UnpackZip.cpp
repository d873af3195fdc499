/*
 * Brings the zip packs of the index into folders of their own and remembers them in a check list.
 * The steps share g_packs: InitPackMap fills it from the list, CheckIndexEntry marks what the
 * index still has and what has changed, UnpackChangedFiles acts on these marks and writes the list
 * anew, and AddSearchPaths uses the outcome. The order matters, since each step relies on what the
 * one before left in the map.
 */
#include "game_logic/loading/UnpackZip.h"

#include "common/utils/Assert.h"
#include "common/utils/files/FileHelper.h"
#include "common/utils/files/FileWrapper.h"
#include "common/utils/files/StreamReader.h"
#include "engine/files/Files.h"
#include "game_logic/loading/StoredIndex.h"

#include <array>
#include <map>
#include <memory>
#include <minizip/unzip.h>

namespace files = engine::files;

namespace UnpackZip
{
namespace
{
constexpr std::string_view c_packEnding = ".zip";
constexpr uint32_t c_magic = 0x7570636B; // "upck"

struct PackInfo
{
    std::string md5;      // of the archive
    bool changed = false; // to be unpacked
    bool inIndex = false;
};

std::map<std::string, PackInfo> g_packs; // by index key

std::string Root()
{
    return files::writablePath() + "unpack/";
}

std::string CheckListPath()
{
    return Root() + "unpackCheckList";
}

/// The archive's name without its ending, and a "/"; empty when that is no folder of its own.
std::string PackFolderByArchive(const std::string& key)
{
    // The key must end in ".zip": "res/maps/forest.zip" gives "forest/". A bare "forest.zip" and
    // "res/.zip" give "", which UnpackFolder refuses, since Root() + "" would be the folder of all
    // packs.
    const size_t slash = key.rfind('/');
    if (slash == std::string::npos)
        return {};
    const std::string name = key.substr(slash + 1, key.size() - slash - 1 - c_packEnding.size());
    return name.empty() || name == "." || name == ".." ? std::string() : name + "/";
}

/// Whether a name is that of a hidden file, or leads into a folder that is meant for tools only.
bool IsLeftOut(const std::string& name)
{
    // "forest/.cache" and "forest/_src/a.png" are left out, "forest/a_b.png" isn't. The first test
    // also catches "forest/../a.png", which would land outside the pack's folder.
    return name.find("/.") != std::string::npos || name.find("/_") != std::string::npos;
}

class Archive
{
public:
    explicit Archive(const std::string& path) : m_zip(unzOpen64(path.c_str()), &unzClose) {}

    bool IsOpen() const { return m_zip != nullptr; }
    bool First() { return Keep(unzGoToFirstFile(m_zip.get())); }
    bool Next() { return Keep(unzGoToNextFile(m_zip.get())); }
    /// False once the archive proved damaged.
    bool IsSound() const { return m_isSound; }

    bool IsEntryEmpty()
    {
        unz_file_info64 info;
        return unzGetCurrentFileInfo64(m_zip.get(), &info, nullptr, 0, nullptr, 0, nullptr, 0) == UNZ_OK &&
               info.uncompressed_size == 0;
    }

    /// Empty for an entry that can't be read.
    std::string Name()
    {
        unz_file_info64 info;
        if (unzGetCurrentFileInfo64(m_zip.get(), &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK)
            return {};
        std::string name(info.size_filename, '\0');
        unzGetCurrentFileInfo64(m_zip.get(), &info, name.data(), name.size(), nullptr, 0, nullptr, 0);
        return name;
    }

    bool Extract(const std::string& path)
    {
        FileWrapper file(path);
        if (unzOpenCurrentFile(m_zip.get()) != UNZ_OK || !file.Open("wb"))
            return false;
        std::array<char, 8192> buffer;
        int size = 0;
        bool isWritten = true;
        while (isWritten && (size = unzReadCurrentFile(m_zip.get(), buffer.data(), buffer.size())) > 0)
            isWritten = file.Write(buffer.data(), 1, size_t(size)) == size_t(size);
        const bool isWhole = unzCloseCurrentFile(m_zip.get()) == UNZ_OK; // compares the checksum
        // The last size is 0 at the end of the entry and negative after a read error, so an entry
        // that breaks off fails here even though all writes went well.
        return file.Close() && isWritten && isWhole && size == 0;
    }

private:
    bool Keep(int result)
    {
        // The end of the list stops the loop just as an error does, but only the error makes the
        // archive unsound.
        m_isSound = result == UNZ_OK || result == UNZ_END_OF_LIST_OF_FILE;
        return result == UNZ_OK;
    }

    std::unique_ptr<void, int (*)(void*)> m_zip;
    bool m_isSound = true;
};

/// True when the folder holds all that the archive has for it.
bool ExtractFolder(Archive& archive, const std::string& folder)
{
    bool isAnyTaken = false;
    for (bool hasEntry = archive.First(); hasEntry; hasEntry = archive.Next())
    {
        const std::string name = archive.Name();
        if (name.empty())
            return false;
        if (name.ends_with('/') || !name.starts_with(folder) || IsLeftOut(name))
            continue;
        isAnyTaken = true;
        if (archive.IsEntryEmpty())
            continue; // reads the same when it isn't there, and an empty file counts as damaged
        const std::string path = Root() + name;
        if (!QX_ASSERT(archive.Extract(path), "UnpackZip. Error while unpacking file '%s'", path.c_str()))
            return false;
    }
    // An archive with nothing below its own folder counts as failed, and so does one whose list of
    // entries broke off.
    return isAnyTaken && archive.IsSound();
}

bool UnpackFolder(const std::string& archivePath, const std::string& folder)
{
    Archive archive(archivePath);
    if (folder.empty() || !archive.IsOpen())
        return false;
    // The old version goes first, or files that the new one lacks would stay. After a failure the
    // folder is removed again, so that a half-filled one can't pass for an unpacked pack.
    files::removeFolder(Root() + folder);
    files::createFolder(Root() + folder); // also for files that are all empty
    if (ExtractFolder(archive, folder))
        return true;
    files::removeFolder(Root() + folder);
    return false;
}

/// Puts the archive's contents in place of the archive.
bool Unpack(const std::string& key, const PackInfo& pack)
{
    // The checksum is compared before UnpackFolder deletes anything, so a bad download leaves the
    // old folder as it was. The archive goes only after success.
    const std::string archive = Loading::DownloadPath(key);
    if (!QX_ASSERT(!pack.md5.empty() && FileHelper::GetFileMd5(archive) == pack.md5, "Bad md5 when unpack '%s'",
                   archive.c_str()) ||
        !QX_ASSERT(UnpackFolder(archive, PackFolderByArchive(key)), "Error when unpack '%s'", archive.c_str()))
        return false;
    files::removeFile(archive);
    return true;
}

/// The packs of the index by their folders. False when two of them would delete each other's files.
bool GatherFolders(std::map<std::string, std::string>& keyByFolder)
{
    for (const auto& [key, pack] : g_packs)
    {
        // "a/forest.zip" and "b/forest.zip" both give "forest/", so the second emplace fails,
        // before any pack is touched.
        if (pack.inIndex && !QX_ASSERT(keyByFolder.emplace(PackFolderByArchive(key), key).second,
                                       "Error when unpack '%s': another pack has its name", key.c_str()))
            return false;
    }
    return true;
}

bool WriteCheckList()
{
    FileWrapper file(CheckListPath());
    if (!file.Open("wb"))
        return false;
    // InitPackMap reads this back in the same order: the magic number, then key and MD5 in turn.
    // Change both together.
    file.Write(c_magic);
    for (const auto& [key, pack] : g_packs)
    {
        if (!pack.inIndex)
            continue;
        file.Write(key);
        file.Write(pack.md5);
    }
    return file.Close();
}
} // namespace

void InitPackMap()
{
    g_packs.clear();
    if (!files::exists(CheckListPath()))
        return;
    utils::StreamReader reader(files::readData(CheckListPath()));
    uint32_t magic = 0;
    reader.Read(magic);
    if (magic != c_magic)
        return;
    while (!reader.IsEnded())
    {
        std::string key;
        std::string md5;
        reader.Read(key);
        reader.Read(md5);
        // A list that breaks off keeps the packs read so far; the others count as new if the index
        // has them.
        if (reader.HasError())
            return;
        g_packs[key].md5 = md5;
    }
}

bool CheckIndexEntry(const std::string& key, const std::string& md5)
{
    if (!key.ends_with(c_packEnding))
        return false;
    PackInfo& pack = g_packs[key];
    // Compared before the line below stores the new MD5. A second call for the same key in one
    // pass would find that MD5 already there and could take an old folder for the new version.
    const bool isCurrent =
        !pack.md5.empty() && pack.md5 == md5 && !FileHelper::HasEmptyFile(Root() + PackFolderByArchive(key));
    pack = {md5, !isCurrent, true};
    return isCurrent;
}

bool UnpackChangedFiles()
{
    // Starts with the folders of all packs in the index; those found on the device are struck out
    // below, and what remains is missing.
    std::map<std::string, std::string> missing; // folders to keys
    if (!GatherFolders(missing))
        return false;

    bool hasChanged = false;
    for (auto& [key, pack] : g_packs)
    {
        if (pack.changed && !Unpack(key, pack))
            return false;
        hasChanged |= pack.changed || !pack.inIndex;
        // The archive of an unpacked pack is gone, so a second call must not try it again.
        pack.changed = false;
    }

    for (const std::string& name : FileHelper::ListDirContentsRecursively(Root(), FileHelper::Folders, 1))
    {
        // The erase gives 0 for a folder that no pack of the index owns, such as that of a dropped
        // pack.
        if (!missing.erase(name + "/"))
            files::removeFolder(Root() + name);
    }
    for (const auto& [folder, key] : missing)
        g_packs.erase(key); // the next loading fetches it again

    if (hasChanged || !missing.empty())
        QX_ASSERT(WriteCheckList(), "Error when writing unpack checkList");
    return missing.empty();
}

void AddSearchPaths()
{
    if (g_packs.empty())
        return;
    // Through the root a file can be asked for as "forest/tree.png", through the pack's own folder
    // as "tree.png" too.
    files::addSearchPath(Root());
    for (const auto& [key, pack] : g_packs)
    {
        if (pack.inIndex)
            files::addSearchPath(Root() + PackFolderByArchive(key));
    }
}
} // namespace UnpackZip
