/*
 * Fills the engine's sprite-frame cache from two kinds of lists. A path that ends in .plist goes
 * to the engine's own list loader; anything else is read as a binary list: a magic number, the
 * name of a texture, then frame records up to the end of the data. LoadSFLI checks the header and
 * leaves the reader at the first record, from where EachFrame goes on, so a reader serves one
 * pass. The direct and the background load share these steps and differ in how they get the
 * texture; m_loaded then notes the binary lists, while the engine's cache answers for its own.
 */
#include "common/engine_extras/SFLILoader.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "common/utils/files/StreamReader.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/render/TextureCache.h"

namespace SFLI
{
namespace
{
constexpr uint32_t c_magic = 0x73666C69; // "sfli"

bool IsPlist(const std::string& path)
{
    return utils::string::StringEndsWith(path, ".plist");
}

/// Textures that are made while it lives get this format.
class FormatScope
{
public:
    // Remembers the global default so that the destructor restores it on every way out, early
    // returns included.
    explicit FormatScope(engine::PixelFormat format) : m_before(engine::Texture::defaultFormat())
    {
        engine::Texture::setDefaultFormat(format);
    }
    ~FormatScope() { engine::Texture::setDefaultFormat(m_before); }
    FormatScope(const FormatScope&) = delete;

private:
    engine::PixelFormat m_before;
};

struct Frame
{
    static Frame FromStream(utils::StreamReader& reader);

    std::string name;
    engine::Rect rect;
    bool isRotated = false;
    engine::Vec2 offset;
    engine::Size untrimmedSize;
};

// The list stores these numbers as signed 16-bit integers, so they lie between -32768 and 32767
// before they are widened to float.
float ReadShort(utils::StreamReader& reader)
{
    int16_t value = 0;
    reader.Read(value);
    return value;
}

// The order of the reads is the layout of a record in the file. Errors aren't checked here:
// EachFrame asks the reader once after the whole record, before the frame is used.
Frame Frame::FromStream(utils::StreamReader& reader)
{
    Frame frame;
    reader.Read(frame.name);
    frame.rect.x = ReadShort(reader);
    frame.rect.y = ReadShort(reader);
    frame.rect.width = ReadShort(reader);
    frame.rect.height = ReadShort(reader);
    reader.Read(frame.isRotated);
    reader.Read(frame.offset.x);
    reader.Read(frame.offset.y);
    frame.untrimmedSize.width = ReadShort(reader);
    frame.untrimmedSize.height = ReadShort(reader);
    return frame;
}

/// Calls the function with each whole record of a list.
template <class Function>
void EachFrame(utils::StreamReader& reader, const std::string& path, Function&& function)
{
    while (!reader.IsEnded())
    {
        const Frame frame = Frame::FromStream(reader);
        // Records before the cut have been handed over by then, so a list that is cut short still
        // yields its first frames.
        if (!QX_ASSERT(!reader.HasError(), "SFLI file %s is cut short.", path.c_str()))
            return;
        function(frame);
    }
}

/// "a/b.sfli" becomes "a/b.png".
std::string PictureBeside(const std::string& path)
{
    // Without a dot rfind gives npos, substr keeps the whole path and the ending is appended:
    // "list" becomes "list.png".
    return path.substr(0, path.rfind('.')) + ".png";
}
} // namespace

void FrameLoader::LoadFile(const std::string& path, PixelFormat format)
{
    if (!isSpriteFramesWithFileLoaded(path))
        LoadSpriteFrames(path, format);
}

bool FrameLoader::isSpriteFramesWithFileLoaded(const std::string& path) const
{
    return IsPlist(path) ? engine::SpriteFrameCache::instance().isListLoaded(path) : m_loaded.contains(path);
}

void FrameLoader::LoadSpriteFrames(const std::string& path, PixelFormat format)
{
    if (!engine::files::exists(path))
    {
        LoggerDoLog(ILogger::Critical, "SFLILoader", "File \"%s\" does not exist!", path.c_str());
        return engine::complain("No list of frames \"" + path + "\"");
    }

    // Has to live until the textures below are made, for the format applies to what is made in its
    // lifetime.
    const FormatScope scope(format);
    if (IsPlist(path))
    {
        engine::SpriteFrameCache::instance().loadList(path);
        return;
    }
    std::string textureName;
    const auto reader = LoadSFLI(path, textureName);
    // A null reader leads to a null texture, so the one check below covers a bad header as well as
    // a missing picture.
    engine::Texture* texture = reader ? engine::TextureCache::instance().load(textureName) : nullptr;
    if (!QX_ASSERT(texture, "Cant load texture %s", path.c_str()))
        return;
    LoadSprites(texture, *reader, path, textureName);
    m_loaded.insert(path);
}

void FrameLoader::ReloadSpriteFramesAsync(const std::string& path, PixelFormat format)
{
    auto& textures = engine::TextureCache::instance();
    if (IsPlist(path))
    {
        const FormatScope scope(format);
        engine::SpriteFrameCache::instance().loadList(path);
        return m_loadedSignal.Call(path, textures.get(path));
    }
    std::string textureName;
    const auto reader = LoadSFLI(path, textureName);
    // Failure is signalled too, with a null texture, so that whoever waits for this list hears of
    // its end.
    if (!QX_ASSERT(reader && engine::files::exists(textureName),
                   "SFLI::FrameLoader. ERROR: Texture file %s, for atlas %s is not found.", textureName.c_str(),
                   path.c_str()))
        return m_loadedSignal.Call(path, nullptr);

    textures.cancelAsync(textureName);
    // The callback can run after this call has returned, so it holds copies of both strings and a
    // share of the reader, which still stands at the first frame.
    textures.loadAsync(textureName, format, [this, reader, path, textureName](engine::Texture* texture) {
        if (QX_ASSERT(texture, "Cant load texture %s", path.c_str()))
        {
            LoadSprites(texture, *reader, path, textureName);
            m_loaded.insert(path);
        }
        m_loadedSignal.Call(path, texture);
    });
}

void FrameLoader::RemoveSpriteFrames(const std::string& path)
{
    auto& frames = engine::SpriteFrameCache::instance();
    if (IsPlist(path))
    {
        frames.unloadList(path);
    }
    else
    {
        std::string textureName;
        // m_loaded keeps paths and no frame names, so the names are read from the file again. If
        // its header is wrong, nothing is removed and the list's mark stays.
        const auto reader = LoadSFLI(path, textureName);
        if (!reader)
            return;
        EachFrame(*reader, path, [&frames](const Frame& frame) { frames.remove(frame.name); });
        m_loaded.erase(path);
    }
    engine::TextureCache::instance().removeUnused();
}

/// A reader that stands at the first frame, or null.
std::shared_ptr<utils::StreamReader> FrameLoader::LoadSFLI(const std::string& path, std::string& textureName) const
{
    const engine::Data data = engine::files::readData(path);
    auto reader = std::make_shared<utils::StreamReader>(data);
    uint32_t magic = 0;
    // Shorter data leaves the magic number at 0, which then fails the header check.
    if (data.size() >= sizeof(magic))
        reader->Read(magic);
    if (!QX_ASSERT(magic == c_magic, "Incorrect header in SFLI file %s.", path.c_str()))
        return nullptr;

    reader->Read(textureName);
    if (!textureName.empty())
    {
        textureName = engine::files::siblingPath(textureName, path);
        return reader;
    }
    textureName = PictureBeside(path);
    LoggerDoLog(ILogger::Warning, "SFLILoader", "SFLILoader: Trying to use file %s as texture", textureName.c_str());
    return reader;
}

void FrameLoader::LoadSprites(engine::Texture* texture, utils::StreamReader& reader, const std::string& path,
                              const std::string& textureName)
{
    auto& frames = engine::SpriteFrameCache::instance();
    EachFrame(reader, path, [&](const Frame& frame) {
        // The first frame under a name wins, within a list and between lists. A second load of the
        // same list therefore adds just the names that the cache lacks.
        if (frames.get(frame.name))
            return;
        engine::SpriteFrame* spriteFrame =
            engine::SpriteFrame::create(texture, frame.rect, frame.isRotated, frame.offset, frame.untrimmedSize);
        // The return leaves just this call of the lambda: a frame that can't be made is passed
        // over and the rest still load.
        if (!QX_ASSERT(spriteFrame, "Cant create load spriteframe %s from %s", frame.name.c_str(), path.c_str()))
            return;
        spriteFrame->setTextureFile(textureName);
        frames.add(frame.name, spriteFrame);
    });
}
} // namespace SFLI
