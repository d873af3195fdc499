/*
 * Keeps sprite frames and animations by name for the whole run. Loading a list reads its
 * dictionary, takes the texture from the texture cache, turns the entries into frames and notes
 * which names that list brought in, so that unloading takes out those names alone. The maps hold
 * references, while lookups hand out plain pointers, so a caller that outlives the entry needs a
 * reference of its own.
 */
#include "engine/render/SpriteFrameCache.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/render/Animation.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/TextureCache.h"

#include <cstdio>
#include <map>
#include <unordered_map>
#include <vector>

namespace engine
{

namespace
{

/// "{x, y}"
Vec2 readPair(const std::string& text)
{
    // A space in the format matches any run of blanks, even none, so "{1,2}" and "{ 1, 2 }" read
    // alike. Scanning stops at the first mismatch, and what wasn't read keeps its initial value.
    Vec2 pair;
    std::sscanf(text.c_str(), " { %f , %f }", &pair.x, &pair.y);
    return pair;
}

/// "{{x, y}, {width, height}}"
Rect readRect(const std::string& text)
{
    Rect rect;
    std::sscanf(text.c_str(), " { { %f , %f } , { %f , %f } }", &rect.x, &rect.y, &rect.width, &rect.height);
    return rect;
}

SpriteFrame* readFrame(Texture* texture, const ValueMap& entry)
{
    // An empty size is passed on as -1, which makes the frame take the size of its rectangle.
    const std::string size = valueAt(entry, "sourceSize").asString();
    return SpriteFrame::create(texture, readRect(valueAt(entry, "frame").asString()),
                               valueAt(entry, "rotated").asBool(), readPair(valueAt(entry, "offset").asString()),
                               size.empty() ? Size(-1, -1) : Size(readPair(size)));
}

/// The texture that a list names, else the picture of the list's own name.
std::string textureFileOf(const std::string& plist, const ValueMap& list)
{
    const std::string name = valueAt(valueAt(list, "metadata").asMap(), "textureFileName").asString();
    // Only the last extension is replaced: "ui.hero.plist" gives "ui.hero.png".
    return name.empty() ? plist.substr(0, plist.rfind('.')) + ".png" : files::siblingPath(name, plist);
}

} // namespace

struct SpriteFrameCache::State
{
    std::unordered_map<std::string, RefPtr<SpriteFrame>> frames;
    std::map<std::string, std::vector<std::string>> lists; // loaded ones, with the names they brought
};

SpriteFrameCache& SpriteFrameCache::instance()
{
    static auto* cache = new SpriteFrameCache();
    return *cache;
}

SpriteFrameCache::SpriteFrameCache() : m_state(new State()) {}

SpriteFrame* SpriteFrameCache::get(const std::string& name) const
{
    const auto found = m_state->frames.find(name);
    return found == m_state->frames.end() ? nullptr : found->second.get();
}

SpriteFrame* SpriteFrameCache::require(const std::string& name) const
{
    SpriteFrame* frame = get(name);
    if (!frame && !name.empty())
        logError("No sprite frame \"%s\"", name.c_str());
    return frame;
}

void SpriteFrameCache::add(const std::string& name, SpriteFrame* frame)
{
    // Replaces a frame that already has this name, whereas loading a list keeps it.
    if (frame)
        m_state->frames[name] = frame;
}

void SpriteFrameCache::remove(const std::string& name)
{
    // The list that brought the name still counts as loaded, so loading it again returns early and
    // doesn't bring the frame back; it has to be unloaded first.
    m_state->frames.erase(name);
}

bool SpriteFrameCache::loadList(const std::string& plist)
{
    if (isListLoaded(plist))
        return true;
    const ValueMap list = files::readDictionary(plist);
    const ValueMap& frames = valueAt(list, "frames").asMap();
    if (frames.empty())
    {
        logError("\"%s\" is no list of sprite frames", plist.c_str());
        return false;
    }
    Texture* texture = TextureCache::instance().load(textureFileOf(plist, list));
    // Leaves before the list is entered below, so a later call tries again.
    if (!texture)
        return false;

    // Creates the entry, which marks the list as loaded even if all its names turn out to be
    // taken.
    std::vector<std::string>& names = m_state->lists[plist];
    for (const auto& [name, entry] : frames)
    {
        // The first frame of a name wins, and the name isn't noted for this list. If lists A and B
        // both have "hero", A loaded first, unloading B leaves A's frame in place.
        if (!m_state->frames.try_emplace(name, readFrame(texture, entry.asMap())).second)
            continue;
        names.push_back(name);
    }
    return true;
}

void SpriteFrameCache::unloadList(const std::string& plist)
{
    const auto list = m_state->lists.find(plist);
    if (list == m_state->lists.end())
        return;
    for (const std::string& name : list->second)
        m_state->frames.erase(name);
    // Has to come after the loop, which walks the names stored in this entry.
    m_state->lists.erase(list);
}

bool SpriteFrameCache::isListLoaded(const std::string& plist) const
{
    return m_state->lists.contains(plist);
}

void SpriteFrameCache::removeAll()
{
    m_state->frames.clear();
    // If the lists stayed, loading one again would return early without its frames.
    m_state->lists.clear();
}

struct AnimationCache::State
{
    std::unordered_map<std::string, RefPtr<Animation>> animations;
};

AnimationCache& AnimationCache::instance()
{
    static auto* cache = new AnimationCache();
    return *cache;
}

AnimationCache::AnimationCache() : m_state(new State()) {}

Animation* AnimationCache::get(const std::string& name) const
{
    const auto found = m_state->animations.find(name);
    return found == m_state->animations.end() ? nullptr : found->second.get();
}

void AnimationCache::add(const std::string& name, Animation* animation)
{
    // Null is ignored and doesn't clear an existing entry; another animation replaces it.
    if (animation)
        m_state->animations[name] = animation;
}

void AnimationCache::remove(const std::string& name)
{
    m_state->animations.erase(name);
}

void AnimationCache::removeAll()
{
    m_state->animations.clear();
}

} // namespace engine
