/*
 * Builds nodes and sprites that call a function when tapped. The factories with a callback make
 * the node first and then pass the callback to the handler that is a member of that node, so both
 * live equally long. The factories without a callback leave the handler uninitialised.
 */
#include "common/engine_extras/TouchableSprite/TouchableSprite.h"

#include "common/utils/Assert.h"
#include "engine/render/SpriteFrameCache.h"

namespace
{
// `handler` is a member of `node`, so callers must rule out a null node before they name it.
// Returns the node so that a factory can end in one expression.
template <class T>
T* Listen(T* node, DeprecatedTouchHandler& handler, DeprecatedTouchHandler::Callback callback,
          std::optional<int> priority)
{
    // Tests whether a priority was given, not its value: 0 counts as a priority.
    if (priority)
        handler.Init(std::move(callback), node, *priority);
    else
        handler.Init(std::move(callback), node);
    return node;
}
} // namespace

TouchableNode* TouchableNode::createEmpty(Callback callback, std::optional<int> priority)
{
    auto* node = engine::make<TouchableNode>();
    return node ? Listen(node, node->m_handler, std::move(callback), priority) : nullptr;
}

TouchableSprite* TouchableSprite::createWithName(const std::string& frameName)
{
    engine::SpriteFrame* frame = engine::SpriteFrameCache::instance().require(frameName);
    if (!QX_ASSERT(frame != nullptr, "Invalid frame name: %s", frameName.c_str()))
        return nullptr;
    TouchableSprite* sprite = createWithoutName();
    sprite->setFrame(frame);
    return sprite;
}

TouchableSprite* TouchableSprite::createWithSpriteFrameName(const std::string& frameName, Callback callback,
                                                            std::optional<int> priority)
{
    TouchableSprite* sprite = createWithName(frameName);
    return sprite ? Listen(sprite, sprite->m_handler, std::move(callback), priority) : nullptr;
}

TouchableSprite* TouchableSprite::createEmpty(Callback callback, std::optional<int> priority)
{
    TouchableSprite* sprite = createWithoutName();
    return Listen(sprite, sprite->m_handler, std::move(callback), priority);
}

TouchableSprite* TouchableSprite::createWithoutName()
{
    return engine::make<TouchableSprite>();
}
