#include "game_logic/loading/ResourceIndex.h"

#include "common/utils/JsonHelper.h"

#include <rapidjson/document.h>

namespace Loading
{
bool IndexEntry::FromJson(const std::string&, const JsonValue& value)
{
    if (!JsonHelper::ReadString(value, "path", path))
        return false;
    JsonHelper::ReadString(value, "md5", md5);
    size = JsonHelper::ReadInt<uint64_t>(JsonHelper::GetValue(value, "size"));
    return true;
}

bool ResourceIndex::FromJson(const std::string& text)
{
    return FromJson(JsonHelper::FromString(text));
}

bool ResourceIndex::FromJson(const JsonValue& value)
{
    static constexpr std::string_view marker = "root_marker";
    if (!value.IsObject())
        return false;

    rootName.clear();
    for (const auto& member : value.GetObject())
    {
        const std::string key(member.name.GetString(), member.name.GetStringLength());
        IndexEntry entry;
        if (!entry.FromJson(key, member.value))
            continue;
        if (rootName.empty() && key.ends_with(marker))
            rootName = key.substr(0, key.size() - marker.size());
        entries[key] = std::move(entry);
    }
    if (rootName.empty())
        rootName = "assets/";
    return true;
}

bool ResourceIndex::HasEntry(const std::string& key, const std::string& path, uint64_t size) const
{
    const auto found = entries.find(key);
    return found != entries.end() && found->second.path == path && found->second.size == size;
}

void ResourceIndex::Compare(const ResourceIndex& other, Entries& changes) const
{
    for (const auto& [key, entry] : other.entries)
    {
        const auto found = entries.find(key);
        if (found == entries.end() || found->second != entry)
            changes[key] = entry;
    }
}
} // namespace Loading
