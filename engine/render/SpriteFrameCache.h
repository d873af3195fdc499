#pragma once

#include "engine/base/Ref.h"

#include <string>

namespace engine
{

class Animation;
class SpriteFrame;

/// Sprite frames by their exact names. `get` gives null for an absent one, and neither logs nor loads.
class SpriteFrameCache
{
public:
    static SpriteFrameCache& instance();

    SpriteFrame* get(const std::string& name) const;
    /// Finds a frame that has to be there, and logs an error when it isn't. An empty name gives null in silence.
    SpriteFrame* require(const std::string& name) const;
    void add(const std::string& name, SpriteFrame* frame);
    void remove(const std::string& name);

    bool loadList(const std::string& plist);
    void unloadList(const std::string& plist);
    bool isListLoaded(const std::string& plist) const;

    void removeAll();

private:
    SpriteFrameCache();
    struct State;
    State* m_state; // never destroyed
};

/// Animations by name; null when absent.
class AnimationCache
{
public:
    static AnimationCache& instance();

    Animation* get(const std::string& name) const;
    void add(const std::string& name, Animation* animation);
    void remove(const std::string& name);
    void removeAll();

private:
    AnimationCache();
    struct State;
    State* m_state; // never destroyed
};

} // namespace engine
