/*
 * Keeps textures by full path or free key and fills the cache either at once or through a worker.
 * A direct load reads and uploads within the call. An asynchronous one queues the path for
 * decoding, and the pixels return through the engine thread's queue to the step that creates the
 * texture and runs the completion. The maps of textures and requests have no lock, so they must be
 * touched on the engine thread only; the worker shares just the job queue.
 */
#include "engine/render/TextureCache.h"

#include "engine/base/FunctionQueue.h"
#include "engine/files/Files.h"
#include "engine/render/Image.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <thread>
#include <utility>

namespace engine
{

namespace
{

/// Decodes pictures one after another on a thread of its own, which starts with the first of them.
class Decoder
{
public:
    using Done = std::function<void(Pixels)>;

    /// `done` runs on the worker.
    void decode(std::string path, Done done)
    {
        const std::lock_guard lock(m_mutex);
        m_jobs.emplace_back(std::move(path), std::move(done));
        m_wake.notify_one();
        // The exchange yields the old value, so the thread starts once, under the lock. It is
        // detached and uses this object, which therefore must never be destroyed.
        if (!std::exchange(m_started, true))
            std::thread([this] { run(); }).detach();
    }

private:
    [[noreturn]] void run()
    {
        for (;;)
        {
            std::unique_lock lock(m_mutex);
            // The condition is checked before sleeping, so a job queued before the thread got here
            // isn't missed, and a spurious wake-up does no harm.
            m_wake.wait(lock, [this] { return !m_jobs.empty(); });
            auto [path, done] = std::move(m_jobs.front());
            m_jobs.pop_front();
            // Released before the slow decoding, so that queuing another picture doesn't have to
            // wait for it.
            lock.unlock();
            done(Pixels::read(path));
        }
    }

    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::deque<std::pair<std::string, Done>> m_jobs;
    bool m_started = false;
};

/// Textures go by the file that a name stands for now; keys that are no files by themselves.
std::string keyOf(const std::string& name)
{
    // A name without a file, say "glyphs", stays "glyphs" as its key.
    std::string path = files::fullPath(name);
    return path.empty() ? name : path;
}

} // namespace

struct TextureCache::State
{
    struct Request
    {
        PixelFormat format;
        std::function<void(Texture*)> done; // empty when cancelled
    };

    std::map<std::string, RefPtr<Texture>, std::less<>> textures;
    std::map<std::string, Request, std::less<>> requests;
    Decoder decoder;

    Texture* find(const std::string& key) const
    {
        const auto found = textures.find(key);
        return found == textures.end() ? nullptr : found->second.get();
    }

    Texture* add(const std::string& key, const Pixels& pixels)
    {
        Texture* texture =
            pixels.empty() ? nullptr : Texture::fromPixels(pixels.width, pixels.height, pixels.bytes.data());
        // Nothing is cached for a failure, so the next load tries again.
        if (!texture)
            return nullptr;
        textures[key] = texture;
        return texture;
    }

    void finish(const std::string& key, const std::string& file, const Pixels& pixels)
    {
        const auto found = requests.find(key);
        if (found == requests.end())
            return;
        const Request request = std::move(found->second);
        // Erased before the completion runs, so that the completion can request the same file
        // afresh.
        requests.erase(found);

        // A direct load may have cached the file during decoding; that texture wins and the pixels
        // are dropped. The reference keeps it alive even if the completion removes it from the
        // cache.
        RefPtr<Texture> texture = find(key);
        if (!texture)
            texture = add(key, pixels);
        if (texture && texture->fileName().empty())
            texture->setFileName(file);
        if (request.done)
            request.done(texture.get());
    }
};

TextureCache& TextureCache::instance()
{
    static auto* cache = new TextureCache();
    return *cache;
}

TextureCache::TextureCache() : m_state(new State()) {}

Texture* TextureCache::load(const std::string& file)
{
    const std::string key = keyOf(file);
    if (Texture* texture = m_state->find(key))
        return texture;
    Texture* texture = m_state->add(key, Pixels::read(file));
    // Keeps the name as the caller gave it, while the cache key is the full path.
    if (texture)
        texture->setFileName(file);
    return texture;
}

Texture* TextureCache::get(const std::string& key) const
{
    return m_state->find(keyOf(key));
}

Texture* TextureCache::add(const std::string& key, const Image& image)
{
    Texture* texture = Texture::fromImage(image);
    if (!texture)
        return nullptr;
    texture->setFileName(key);
    // Replaces an earlier texture of this key; whoever holds a reference to the old one keeps it.
    m_state->textures[keyOf(key)] = texture;
    return texture;
}

void TextureCache::loadAsync(const std::string& file, PixelFormat format, std::function<void(Texture*)> done)
{
    const std::string key = keyOf(file);
    // Must be asked before the next line creates the entry, or nothing would ever be decoded.
    const bool decoding = m_state->requests.contains(key);
    // A running decode serves the newest completion, also when the earlier one was cancelled.
    m_state->requests[key] = {format, std::move(done)};
    if (decoding)
        return;

    const auto finish = [this, key, file](const Pixels& pixels) { m_state->finish(key, file, pixels); };
    // Empty pixels will do for a cached texture, which is found by its key before they are looked
    // at.
    if (m_state->find(key))
        runOnEngineThread([finish] { finish({}); });
    else
        m_state->decoder.decode(key, [finish](Pixels pixels) {
            // Runs on the worker, so it only passes the pixels on, moved rather than copied.
            runOnEngineThread([finish, pixels = std::move(pixels)] { finish(pixels); });
        });
}

void TextureCache::cancelAsync(const std::string& file)
{
    const auto found = m_state->requests.find(keyOf(file));
    // The request itself stays; without it the decoded picture would be dropped instead of cached.
    if (found != m_state->requests.end())
        found->second.done = nullptr;
}

void TextureCache::remove(const std::string& key)
{
    m_state->textures.erase(keyOf(key));
}

void TextureCache::forEach(const std::function<void(const std::string&, Texture*)>& visit) const
{
    // The visitor must not remove the texture it is given, as that would invalidate the iteration.
    for (const auto& [key, texture] : m_state->textures)
        visit(key, texture.get());
}

void TextureCache::removeUnused()
{
    // A count of 1 is the cache's own reference.
    std::erase_if(m_state->textures, [](const auto& entry) { return entry.second->referenceCount() == 1; });
}

void TextureCache::removeAll()
{
    m_state->textures.clear();
}

void TextureCache::restore()
{
    for (const auto& [key, texture] : m_state->textures)
    {
        // Keys that are no files have nothing to read again, so their owners must refill them.
        if (texture->isAlive() || !files::exists(key))
            continue;
        const Pixels pixels = Pixels::read(key);
        // The upload uses the texture's stored size, so a picture whose size has changed wouldn't
        // match the buffer.
        if (pixels.width == texture->pixelWidth() && pixels.height == texture->pixelHeight())
            texture->restore(pixels.bytes.data());
    }
}

} // namespace engine
