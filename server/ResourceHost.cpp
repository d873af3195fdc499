#include "server/ResourceHost.h"

#include <algorithm>
#include <cstdio>

#include "server/Calendar.h"
#include "server/Files.h"
#include "server/Secrets.h"

namespace server
{

namespace
{

constexpr std::string_view c_prefix = "/res/";
constexpr const char* c_library = "assets/flat/lib.json.gz";

} // namespace

ResourceHost::ResourceHost(const std::filesystem::path& content, int64_t now)
{
    const std::filesystem::path root = content / "downloads";
    if (!content.empty() && std::filesystem::is_directory(root))
        for (const auto& entry : std::filesystem::recursive_directory_iterator(root))
            if (entry.is_regular_file())
                Add(std::filesystem::relative(entry.path(), root).generic_string(), {entry.path(), {}});
    if (!content.empty() && !m_files.contains(c_library))
        std::fprintf(stderr, "game server: no game data, %s/%s is missing\n", root.c_str(), c_library);
    AddMadeFiles(now);

    std::string index = ToText(m_index);
    m_indexName = Md5(index) + ".json";
    m_files[m_indexName] = {{}, std::move(index)};
}

void ResourceHost::AddMadeFiles(int64_t now)
{
    const auto library = m_files.find(c_library);
    const Json data = library == m_files.end() ? Json() : Parse(ReadPackedFile(library->second.path));
    const auto add = [this](const std::string& key, std::string bytes) {
        if (!m_files.contains(key))
            Add(key, {{}, std::move(bytes)});
    };

    add("assets/root_marker", "root");
    add("assets/searchpath", "assets");
    const int64_t thisYear = ServiceYear(now);
    for (const int64_t year : {thisYear, thisYear + 1})
    {
        const std::string folder = "assets/flat/year/" + std::to_string(year) + "/";
        add(folder + "tempIndexList.fl", TemporaryIndexFile());
        add(folder + "schedules.fl", ScheduleFile(year, Get(data, "promoEvent")));
    }
}

void ResourceHost::Add(const std::string& key, File file)
{
    const std::string bytes = file.path.empty() ? file.bytes : ReadFile(file.path);
    server::Add(m_index, key, Object({{"path", key}, {"md5", Md5(bytes)}, {"size", bytes.size()}}));
    m_files[key] = std::move(file);
}

HttpReply ResourceHost::Answer(const std::string& path) const
{
    HttpReply reply;
    reply.type = "application/octet-stream";
    const auto file = path.starts_with(c_prefix) ? m_files.find(path.substr(c_prefix.size())) : m_files.end();
    if (file == m_files.end())
        reply.status = 404;
    else
        reply.body = file->second.path.empty() ? file->second.bytes : ReadFile(file->second.path);
    return reply;
}

Json ResourceHost::Indexer(int port) const
{
    Json urls = Array();
    for (const char* host : {"localhost", "127.0.0.1"})
        Append(urls, ToJson("https://" + std::string(host) + ":" + std::to_string(port) + std::string(c_prefix) +
                            m_indexName));
    return Object({{"currentVersionIndex", "index/" + m_indexName}, {"indexVersionUrls", std::move(urls)}});
}

} // namespace server
