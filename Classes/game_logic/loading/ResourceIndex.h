#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <map>
#include <string>

namespace Loading
{
/// A file that the resource host serves.
struct IndexEntry
{
    std::string path; // on the host
    std::string md5;  // 32 lower-case digits
    uint64_t size = 0;

    /// False when the value names no path.
    bool FromJson(const std::string& key, const JsonValue& value);
    bool operator==(const IndexEntry&) const = default;
};

/// Every file of the game that can be downloaded, by its path below the download folder.
struct ResourceIndex
{
    using Entries = std::map<std::string, IndexEntry>;

    /// Adds to what is there. False when the text holds no JSON object.
    bool FromJson(const std::string& text);
    bool FromJson(const JsonValue& value);

    const std::string& GetRootName() const { return rootName; }
    bool HasEntry(const std::string& key, const std::string& path, uint64_t size) const;
    /// Collects the other index's entries that are new here or differ.
    void Compare(const ResourceIndex& other, Entries& changes) const;

    Entries entries;
    std::string rootName; // what all keys begin with
};
} // namespace Loading
