#pragma once

#include "common/utils/Signals.h"
#include "common/utils/Singleton.h"
#include "engine/render/Texture.h"

#include <memory>
#include <set>
#include <string>

namespace utils
{
class StreamReader;
}

namespace SFLI
{
/// Fills the engine's sprite-frame cache from the game's own lists (.sfli) and the engine's (.plist). Whoever needs
/// pictures asks for their list first; asking again costs next to nothing.
class FrameLoader
{
public:
    using PixelFormat = engine::PixelFormat;

    static FrameLoader& Instance() { return *Singleton<FrameLoader>::instance(); }

    /// Loads a list unless it is loaded. What goes wrong is logged; its frames are missing then.
    void LoadFile(const std::string& path, PixelFormat format = PixelFormat::Automatic);
    bool isSpriteFramesWithFileLoaded(const std::string& path) const;
    /// Loads a list even if it is loaded, but a ".plist" only once. Frames whose names are taken aren't replaced.
    void LoadSpriteFrames(const std::string& path, PixelFormat format = PixelFormat::Automatic);
    /// Decodes the texture on a worker; the signal tells when the frames are there.
    void ReloadSpriteFramesAsync(const std::string& path, PixelFormat format = PixelFormat::Automatic);
    void RemoveSpriteFrames(const std::string& path);
    /// Forgets what is loaded: for those who emptied the sprite-frame cache.
    void Reset() { m_loaded.clear(); }

    /// A background load has ended, with its texture or null.
    Connectable<const std::string&, engine::Texture*>& GetLoadedSignal() { return m_loadedSignal; }

private:
    std::shared_ptr<utils::StreamReader> LoadSFLI(const std::string& path, std::string& textureName) const;
    void LoadSprites(engine::Texture* texture, utils::StreamReader& reader, const std::string& path,
                     const std::string& textureName);

    std::set<std::string> m_loaded; // .sfli lists, as their callers write them
    SafeSignal<const std::string&, engine::Texture*> m_loadedSignal;
};
} // namespace SFLI
