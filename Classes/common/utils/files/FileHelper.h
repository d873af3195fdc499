#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// Paths, folder listings and digests of files. Listings skip names that begin with "." and keep the system's order.
class FileHelper
{
public:
    enum ListFlags : uint32_t
    {
        Files = 1,
        Folders = 2
    };

    /// Up to and including the last "/"; "" without one.
    static std::string GetDirFromFilePath(const std::string& path);
    static void GetDirAndFilenameFromFilePath(const std::string& path, std::string& folder, std::string& name);

    /// A text from outside, such as a user id, as part of a file's name: letters, digits, "-" and "_" stay, every other
    /// byte becomes "%" and two hexadecimal digits.
    static std::string EscapeFileName(const std::string& text);

    static std::vector<std::string> ListDirContents(const std::string& folder);
    /// Paths relative to the folder, whose own path must end in "/" for sub-folders to be entered. Depths 0 and 1 stay
    /// at the top level.
    static std::vector<std::string> ListDirContentsRecursively(const std::string& folder, uint32_t flags,
                                                               uint64_t maxDepth);

    /// Whether one of the files below is empty: that is what a power failure leaves of those written just before.
    static bool HasEmptyFile(const std::string& folder);

    /// 32 lower-case hexadecimal characters; "" for a missing file.
    static std::string GetFileMd5(const std::string& path);
};
