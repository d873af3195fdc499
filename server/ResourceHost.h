#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>

#include "server/Door.h"
#include "server/Json.h"

namespace server
{

/// Hands out what the game downloads: every file below the content's folder "downloads", under its path there.
/// The index of these files, the list of temporary resources and the calendar of events are made at the start.
class ResourceHost
{
public:
    /// Without a content folder the index lists only the files that are made at the start.
    ResourceHost(const std::filesystem::path& content, int64_t now);

    /// Paths begin with "/res/".
    HttpReply Answer(const std::string& path) const;

    /// The answer that tells the game where the index of files is. The index's name changes whenever a file does.
    Json Indexer(int port) const;

private:
    struct File
    {
        std::filesystem::path path; // empty when the bytes are held here
        std::string bytes;
    };

    void Add(const std::string& key, File file);
    void AddMadeFiles(int64_t now);

    std::map<std::string, File> m_files;
    Json m_index{rapidjson::kObjectType};
    std::string m_indexName;
};

} // namespace server
