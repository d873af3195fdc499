/*
 * Keeps the world on disk as one JSON document. Save writes the whole text to a neighbouring file,
 * syncs it and only then renames it over the real one, so a write that fails leaves the last good
 * state in place. Load accepts only a document with the version that Save puts in, and throws on
 * another.
 */
#include "server/state/Store.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include <fcntl.h>
#include <unistd.h>

namespace server
{

namespace
{

constexpr int c_version = 1;
constexpr int c_deepest = 1000; // what came in a request lies deeper here

void WriteAll(const std::filesystem::path& path, const std::string& text)
{
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file < 0)
        throw std::runtime_error("cannot write " + path.string() + ": " + std::strerror(errno));
    size_t done = 0;
    while (done < text.size())
    {
        // A write may take only part of the text, so the next one goes on from done. An error or a
        // zero ends the loop, and the length check below turns that into a failure.
        const ssize_t wrote = ::write(file, text.data() + done, text.size() - done);
        if (wrote <= 0)
            break;
        done += static_cast<size_t>(wrote);
    }
    const bool good = done == text.size() && ::fsync(file) == 0;
    ::close(file);
    if (!good)
    {
        ::unlink(path.c_str()); // or half a file takes the last room
        throw std::runtime_error("cannot write " + path.string());
    }
}

} // namespace

World Store::Load() const
{
    World world;
    if (m_file.empty() || !std::filesystem::exists(m_file))
        return world;
    std::ifstream file(m_file, std::ios::binary);
    std::stringstream text;
    text << file.rdbuf();
    const Json json = Parse(text.str(), c_deepest);
    if (Int(json, "version") != c_version || !Get(json, "world").IsObject())
        throw std::runtime_error(m_file.string() + " is no state of this server; move it away to start anew");
    FromJson(Get(json, "world"), world);
    const Json& alliances = Get(Get(json, "world"), "alliances");
    // With week 0 and alliances at 5 and 7, the world gets 7.
    if (world.week == 0 && alliances.IsObject()) // older files keep it with each of them
        for (const auto& alliance : alliances.GetObject())
            world.week = std::max(world.week, Int(alliance.value, "week"));
    for (auto& [id, player] : world.players)
    {
        player.sessionBefore = player.session;
        player.lastRequestBefore = player.lastRequest;
    }
    return world;
}

void Store::Save(const World& world) const
{
    if (m_file.empty())
        return;
    if (m_file.has_parent_path())
        std::filesystem::create_directories(m_file.parent_path());
    // It lies in the same directory, so the rename stays within one file system and replaces the
    // old file in one step.
    const std::filesystem::path fresh = m_file.string() + ".new";
    WriteAll(fresh, ToText(Object({{"version", c_version}, {"world", world}})));
    std::filesystem::rename(fresh, m_file);
}

} // namespace server
