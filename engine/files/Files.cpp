/*
 * Resolves names to real files through a list of search paths, and reads, inflates and writes
 * whole files. Lookups go through fullPath, which remembers hits in the one Places object; its
 * mutex guards the folders and the hits, and each change to the search paths or the package folder
 * clears the hits. Reading takes its path from there and answers failure with empty Data. Writing
 * and the folder calls use a path as given, without a lookup. Helpers called under the lock must
 * not take it again, since std::mutex is not recursive.
 */
#include "engine/files/Files.h"

#include "engine/base/Log.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <unordered_map>

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

namespace engine::files
{

namespace
{

// Empty stays empty: with a slash added it would name the root.
std::string asFolder(std::string path)
{
    if (!path.empty() && path.back() != '/')
        path += '/';
    return path;
}

std::string absoluteFolder(const std::string& path)
{
    // The error_code overload keeps a failure from throwing; the result is then empty.
    std::error_code error;
    return asFolder(isAbsolute(path) ? path : std::filesystem::absolute(path, error).string());
}

std::string setting(const char* name)
{
    const char* value = std::getenv(name);
    return value ? value : "";
}

std::string defaultWritablePath()
{
    if (const std::string path = setting("QZK_WRITABLE"); !path.empty())
        return absoluteFolder(path);
    // A relative XDG_DATA_HOME is passed over, and so is an unset one, since an empty text isn't
    // absolute.
    if (const std::string data = setting("XDG_DATA_HOME"); isAbsolute(data))
        return asFolder(data) + "qzk/";
    const std::string home = setting("HOME");
    return home.empty() ? "/tmp/qzk/" : asFolder(home) + ".local/share/qzk/";
}

std::string defaultPackagePath()
{
    if (const std::string path = setting("QZK_CONTENT"); !path.empty())
        return absoluteFolder(path);

    Dl_info library{};
    static const char anchor = 0; // an address inside this library
    dladdr(&anchor, &library);
    // For /opt/game/libgame.so the cut leaves /opt/game/, which gives /opt/game/content/. Without
    // a slash npos + 1 wraps to 0, and "content" is taken from the current directory.
    const std::string path = library.dli_fname ? library.dli_fname : "";
    return absoluteFolder(path.substr(0, path.rfind('/') + 1) + "content");
}

struct Places
{
    std::mutex mutex;
    std::string writable;
    // Stands before searchPaths, which is initialised from it: members are initialised in the
    // order of their declaration.
    std::string package = defaultPackagePath();
    std::vector<std::string> searchPaths{package};
    std::unordered_map<std::string, std::string> found; // hits only: what is missing may come at any time
};

Places& places()
{
    static Places& places = *new Places;
    return places;
}

// Read without the lock, hence atomic. It silences only missing files; a failure to open or read
// is logged all the same.
std::atomic<bool> g_notifyMissing = true;

bool isFile(const std::string& path)
{
    struct stat status
    {
    };
    return ::stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

std::string search(const Places& p, const std::string& name)
{
    for (const std::string& path : p.searchPaths)
    {
        // With the package /app/content/, "hd" and a.png give /app/content/hd/a.png. Relative
        // paths are joined at each lookup, so they follow a change of the package.
        std::string candidate = asFolder(isAbsolute(path) ? path : p.package + path) + name;
        if (isFile(candidate))
            return candidate;
    }
    return "";
}

void reportUnreadable(std::string_view name, const char* fault)
{
    logError("Can't read file \"%.*s\": %s", int(name.size()), name.data(), fault);
}

/// The full path of a file to be read; a missing one is worth a line.
std::string pathToRead(std::string_view name)
{
    std::string path = fullPath(name);
    if (path.empty() && g_notifyMissing)
        reportUnreadable(name, "missing");
    return path;
}

// Closes its number on every way out of a function; a negative one stands for a failed open. A
// copy would close the same number twice.
struct Descriptor
{
    int number;
    ~Descriptor()
    {
        if (number >= 0)
            ::close(number);
    }
};

/// Some files, as those of /proc, say nothing about their size: it is only a first guess.
Data readFile(const std::string& path, std::string_view name)
{
    const Descriptor file{::open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    struct stat status
    {
    };
    if (file.number < 0 || ::fstat(file.number, &status) != 0)
    {
        reportUnreadable(name, std::strerror(errno));
        return {};
    }

    // The spare byte lets a file of 10 bytes be read without growing: the first read leaves one
    // byte free, and the second finds the end.
    Data data = Data::allocate(size_t(status.st_size) + 1);
    size_t filled = 0;
    while (true)
    {
        const ssize_t count = ::read(file.number, data.mutableBytes() + filled, data.size() - filled);
        if (count < 0 && errno == EINTR)
            continue;
        if (count < 0)
        {
            reportUnreadable(name, std::strerror(errno));
            return {};
        }
        if (count == 0)
            break;

        filled += size_t(count);
        if (filled == data.size())
        {
            // From a reported size of 0 the buffer goes from 1 byte to 4098, then 12292. Growing
            // as soon as it is full matters: a read of 0 bytes would look like the end.
            Data larger = Data::allocate(filled * 2 + 4096);
            std::memcpy(larger.mutableBytes(), data.bytes(), filled);
            data = larger;
        }
    }
    data.shorten(filled);
    return data;
}

bool writeAll(int file, std::string_view bytes)
{
    // write may take only part of the bytes, so the rest goes round again. EINTR means that a
    // signal came first, not a failure.
    while (!bytes.empty())
    {
        const ssize_t count = ::write(file, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            return false;
        bytes.remove_prefix(size_t(count));
    }
    return true;
}

} // namespace

std::string fullPath(std::string_view name)
{
    const std::string file(name);
    if (file.empty())
        return "";
    if (isAbsolute(file))
        return isFile(file) ? file : "";

    Places& p = places();
    std::lock_guard lock(p.mutex);
    // A remembered path is checked again, as the file may be gone; then the entry is dropped and
    // the search starts afresh.
    if (const auto known = p.found.find(file); known != p.found.end())
    {
        if (isFile(known->second))
            return known->second;
        p.found.erase(known);
    }
    std::string path = search(p, file);
    if (!path.empty())
        p.found.emplace(file, path);
    return path;
}

bool exists(std::string_view name)
{
    return !fullPath(name).empty();
}

bool isAbsolute(std::string_view path)
{
    return path.starts_with('/');
}

size_t size(std::string_view name)
{
    struct stat status
    {
    };
    const std::string path = fullPath(name);
    return !path.empty() && ::stat(path.c_str(), &status) == 0 ? size_t(status.st_size) : 0;
}

std::string siblingPath(std::string_view name, std::string_view listFile)
{
    // maps/list.txt and a.png give maps/a.png. Without a slash npos + 1 wraps to 0 and the name
    // stands alone.
    return std::string(listFile.substr(0, listFile.rfind('/') + 1)).append(name);
}

std::string readText(std::string_view name)
{
    return std::string(readData(name).text());
}

Data readData(std::string_view name)
{
    const std::string path = pathToRead(name);
    return path.empty() ? Data() : readFile(path, name);
}

bool isGzip(std::string_view path)
{
    // Uses fullPath, so a missing file is just false, with no log line. A file shorter than two
    // bytes is false too.
    const std::string found = fullPath(path);
    const Descriptor file{found.empty() ? -1 : ::open(found.c_str(), O_RDONLY | O_CLOEXEC)};
    unsigned char mark[2] = {};
    return file.number >= 0 && ::read(file.number, mark, sizeof mark) == 2 && mark[0] == 0x1f && mark[1] == 0x8b;
}

Data inflateGzip(std::string_view path)
{
    return inflateGzip(readData(path), path);
}

Data inflateGzip(const Data& packed, std::string_view path)
{
    if (packed.empty())
        return {};

    z_stream stream{};
    // Added to the window bits, 16 makes zlib accept the gzip format alone.
    constexpr int GzipOnly = 16;
    if (inflateInit2(&stream, MAX_WBITS + GzipOnly) != Z_OK)
        return {};

    stream.next_in = const_cast<Bytef*>(packed.bytes());
    stream.avail_in = uInt(packed.size());
    constexpr size_t Limit = 128 << 20; // a few packed megabytes can stand for gigabytes
    Data data = Data::allocate(std::min(packed.size() * 4, Limit));
    size_t filled = 0;
    int result = Z_OK;
    while (result == Z_OK && filled < Limit)
    {
        if (filled == data.size())
        {
            Data larger = Data::allocate(std::min(filled * 2, Limit));
            std::memcpy(larger.mutableBytes(), data.bytes(), filled);
            data = larger;
        }
        stream.next_out = data.mutableBytes() + filled;
        stream.avail_out = uInt(std::min(data.size() - filled, size_t(UINT_MAX)));
        const uInt room = stream.avail_out;
        // There is always room for output here, so Z_BUF_ERROR means that the input ran out before
        // the stream ended.
        result = inflate(&stream, Z_NO_FLUSH);
        filled += room - stream.avail_out;
        // A file may be several packed ones, one behind the other; anything else that follows is padding.
        if (result == Z_STREAM_END && stream.avail_in > 0 && *stream.next_in == packed.bytes()[0])
            result = inflateReset(&stream);
    }
    inflateEnd(&stream);

    // Z_OK is left over only when the limit ended the loop.
    if (result != Z_STREAM_END)
    {
        reportUnreadable(path, result == Z_OK          ? "the gzip data are too large"
                               : result == Z_BUF_ERROR ? "the gzip data end too early"
                                                       : "damaged gzip data");
        return {};
    }
    data.shorten(filled);
    return data;
}

bool write(std::string_view path, std::string_view bytes)
{
    const std::string target(path);
    // The temporary file lies in the target's folder, so rename stays within one file system and
    // swaps the files in one step. mkostemp makes it readable to its user alone, which the store's
    // device key relies on.
    std::string fresh = target + ".XXXXXX";
    const Descriptor file{::mkostemp(fresh.data(), O_CLOEXEC)};
    // On the disk before it takes the old one's place: power may fail at any moment.
    if (file.number >= 0 && writeAll(file.number, bytes) && ::fdatasync(file.number) == 0 &&
        ::rename(fresh.c_str(), target.c_str()) == 0)
        return true;

    // Logged before unlink, which may change errno.
    logError("Can't write file \"%s\": %s", target.c_str(), std::strerror(errno));
    ::unlink(fresh.c_str());
    return false;
}

std::vector<std::string> searchPaths()
{
    Places& p = places();
    std::lock_guard lock(p.mutex);
    return p.searchPaths;
}

void setSearchPaths(std::vector<std::string> paths)
{
    Places& p = places();
    std::lock_guard lock(p.mutex);
    // The package must stay findable; it goes last, unless the caller has placed it, spelled
    // exactly as stored.
    if (std::find(paths.begin(), paths.end(), p.package) == paths.end())
        paths.push_back(p.package);
    p.searchPaths = std::move(paths);
    p.found.clear();
}

void addSearchPath(std::string path, bool front)
{
    Places& p = places();
    std::lock_guard lock(p.mutex);
    p.searchPaths.insert(front ? p.searchPaths.begin() : p.searchPaths.end(), std::move(path));
    p.found.clear();
}

void purgeLookups()
{
    Places& p = places();
    std::lock_guard lock(p.mutex);
    p.found.clear();
}

std::string writablePath()
{
    Places& p = places();
    std::lock_guard lock(p.mutex);
    if (p.writable.empty())
    {
        p.writable = defaultWritablePath();
        createFolder(p.writable);
    }
    return p.writable;
}

void setWritablePath(std::string path)
{
    path = absoluteFolder(path);
    // Done before the lock is taken, as it touches the disk. A failure is logged, and the path is
    // taken all the same.
    createFolder(path);
    Places& p = places();
    std::lock_guard lock(p.mutex);
    p.writable = std::move(path);
}

std::string packagePath()
{
    Places& p = places();
    std::lock_guard lock(p.mutex);
    return p.package;
}

void setPackagePath(std::string path)
{
    path = absoluteFolder(path);
    Places& p = places();
    std::lock_guard lock(p.mutex);
    // Needs the old package path, so it runs before the assignment below. The package keeps its
    // rank among the search paths.
    std::replace(p.searchPaths.begin(), p.searchPaths.end(), p.package, path);
    p.package = std::move(path);
    p.found.clear();
}

bool createFolder(std::string_view path)
{
    std::error_code error;
    std::filesystem::create_directories(path, error);
    // create_directories returns false for a folder that exists, so the error decides, not the
    // result.
    if (!error)
        return true;
    logError("Can't create folder \"%.*s\": %s", int(path.size()), path.data(), error.message().c_str());
    return false;
}

bool folderExists(std::string_view path)
{
    std::error_code error;
    return std::filesystem::is_directory(path, error);
}

bool removeFolder(std::string_view path)
{
    std::error_code error;
    std::filesystem::remove_all(path, error);
    return !error;
}

bool removeFile(std::string_view path)
{
    return ::unlink(std::string(path).c_str()) == 0 || errno == ENOENT;
}

bool rename(std::string_view folder, std::string_view oldName, std::string_view newName)
{
    const std::string start = asFolder(std::string(folder));
    const std::string from = start + std::string(oldName);
    const std::string to = start + std::string(newName);
    return ::rename(from.c_str(), to.c_str()) == 0;
}

void setNotifyMissing(bool notify)
{
    g_notifyMissing = notify;
}

} // namespace engine::files
