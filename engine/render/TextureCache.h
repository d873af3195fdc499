#pragma once

#include "engine/base/Ref.h"
#include "engine/render/Texture.h"

#include <functional>
#include <string>

namespace engine
{

class TextureCache
{
public:
    static TextureCache& instance();

    /// The cached texture of a file, loaded on first use; null when it can't be read.
    Texture* load(const std::string& file);
    /// The cached texture of that file or key, never loading.
    Texture* get(const std::string& key) const;
    Texture* add(const std::string& key, const Image& image);

    /// Decodes on a worker; `done` runs on the engine thread with the texture, or null for an unreadable file.
    /// Of several requests for one file the later completion is the one that runs.
    void loadAsync(const std::string& file, PixelFormat format, std::function<void(Texture*)> done);
    /// The completion will not run; the texture still enters the cache.
    void cancelAsync(const std::string& file);

    /// Visits every texture with its key; that of a file is its full path.
    void forEach(const std::function<void(const std::string& key, Texture*)>& visit) const;

    void remove(const std::string& key);
    /// Drops textures that nobody but the cache holds. Those of cached sprite frames count as used.
    void removeUnused();
    void removeAll();
    /// Reads the files again whose textures were lost with their context. The objects stay the same.
    void restore();

private:
    TextureCache();
    struct State;
    State* m_state; // never destroyed: game objects are released during static destruction
};

} // namespace engine
