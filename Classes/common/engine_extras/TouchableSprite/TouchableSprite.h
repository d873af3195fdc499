#pragma once

#include "common/engine_extras/TouchableSprite/DeprecatedTouchHandler.h"
#include "engine/render/Sprite.h"

#include <optional>

// Nodes that call a function when tapped. Without a priority they hear of touches in the order of drawing.

/// An area without a picture; it takes no touch until it has a content size.
class TouchableNode : public engine::Node
{
public:
    using Callback = DeprecatedTouchHandler::Callback;

    static TouchableNode* createEmpty(Callback callback, std::optional<int> priority = {});

private:
    DeprecatedTouchHandler m_handler;
};

class TouchableSprite : public engine::Sprite
{
public:
    using Callback = DeprecatedTouchHandler::Callback;

    // Null, with a report, when no frame of that name is loaded.
    /// Deaf to touches.
    static TouchableSprite* createWithName(const std::string& frameName);
    static TouchableSprite* createWithSpriteFrameName(const std::string& frameName, Callback callback,
                                                      std::optional<int> priority = {});

    static TouchableSprite* createEmpty(Callback callback, std::optional<int> priority = {});
    /// Empty and deaf.
    static TouchableSprite* createWithoutName();

private:
    DeprecatedTouchHandler m_handler;
};
