/*
 * Runs the clock of a clip and keeps the sprites and marker nodes that its frames use. While
 * scheduled, update turns elapsed seconds into a frame number, and ShowFrameAtIndex wraps it,
 * holds it at the last frame or stops the clip. Showing a frame here only stores its index and
 * sets m_dirty; the sprites are taken later, when the frame is built. A build takes sprites from a
 * SpriteCache with GetSprite, adds more with AddSprite when that returns null, and ends with
 * HideUnusedSprites, which makes them free for the next frame.
 */
#include "common/RSX/RSXPlayer.h"

#include "common/RSX/RSXShaderComponent.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/render/Texture.h"

#include <cmath>

using engine::Sprite;

namespace RSX
{
namespace
{
// Below the largest 32-bit int, about 2.147e9, so that ShowFrameAtTime can convert the time
// without overflow.
constexpr float c_latestFrame = 1e9f; // whoever was away for years is there already
}

Player::Player() = default;
Player::~Player() = default;

Connectable<std::string, engine::Node*>& Player::GetMarkerSignal()
{
    if (m_markersOff)
    {
        LoggerDoLog(ILogger::Debug, "RSX::Object::GetMarkerSignal()", "Enabling markers for marker signal usage");
        m_markersOff = false;
    }
    return m_markerSignal;
}

void Player::SetProgramPicker(const utils::shader::Picker& picker)
{
    SetShaderComponent(std::make_shared<ShaderComponentCustom>(picker));
}

void Player::onEnter()
{
    Node::onEnter();
    if (!m_paused && m_state != Stopped)
        ScheduleUpdate();
}

void Player::onExit()
{
    Node::onExit();
    // State and time stay as they are, so a player that enters again goes on from the same place.
    UnscheduleUpdate();
}

void Player::ScheduleUpdate()
{
    if (m_updateScheduled)
        return;
    m_updateScheduled = true;
    scheduleUpdate();
}

void Player::UnscheduleUpdate()
{
    if (!m_updateScheduled)
        return;
    m_updateScheduled = false;
    unscheduleUpdate();
}

void Player::update(float elapsed)
{
    const engine::RefPtr<Player> kept(this); // whoever hears of the end may drop the player
    if (m_paused)
        return;
    if (m_dtDependent)
    {
        // The frame is shown before the time moves on, so a clip that starts at 0 shows frame 0
        // first. With a delay of 1/30, an elapsed 0.05 adds 1.5 frames, and the next update shows
        // frame 1.
        ShowFrameAtTime(m_time);
        // The time also runs while the player waits for its model, although ShowFrameAtIndex shows
        // nothing then.
        m_time = std::fmin(m_time + elapsed / m_frameDelay, c_latestFrame);
    }
    else
    {
        // After Rewind the current frame is -1, so the first update shows frame 0.
        ShowFrameAtIndex(m_state == Playing ? m_currentFrame + 1 : 0);
    }

    if (m_state != Stopped)
        return;
    if (!m_looped)
    {
        // Comes before the signal: a listener that starts another clip schedules the player again,
        // and that must not be undone here.
        UnscheduleUpdate();
        m_finishSignal.Call();
    }
    if (m_removeOnFinish && m_state == Stopped) // who heard of the end may have begun another clip
        removeFromParent();
}

void Player::RemoveOnFinish()
{
    // A playing clip is only marked, and update removes the node at its end. It must stop looping
    // for that, or the end would never come. A paused one stays until it is resumed.
    if (m_state == Playing && m_currentFrame < GetFrameCount())
    {
        m_looped = false;
        m_removeOnFinish = true;
        return;
    }
    const engine::RefPtr<Player> kept(this);
    QX_ASSERT(dynamic_cast<Player*>(parent()) == nullptr, "Invalid operation");
    m_finishSignal.Call();
    removeFromParent();
}

// Sets neither m_state nor the update schedule; both are left to the caller. The frame index of -1
// differs from any valid one, so the first frame shown is marked as dirty.
void Player::Rewind(PlayMode mode, float start)
{
    m_looped = mode == Looped;
    m_removeOnFinish = mode == OnceThenRemove;
    m_paused = false;
    m_time = start;
    m_currentFrame = -1;
}

void Player::Halt()
{
    UnscheduleUpdate();
    m_state = Stopped;
    m_paused = false;
    m_time = 0;
    m_currentFrame = -1;
}

void Player::SetArea(const engine::Rect& area)
{
    setContentSize(area.size());
    // The anchor is the place of the origin within the area: x = -20 with a width of 100 gives
    // 0.2. A side of length zero can't be divided by, so its anchor stays, or becomes 0 when both
    // are zero.
    if (area.size() == engine::Size::Zero)
        setAnchor({0, 0});
    else
        setAnchor({area.width != 0 ? -area.x / area.width : anchor().x,
                   area.height != 0 ? -area.y / area.height : anchor().y});
}

void Player::ShowFrameAtIndex(int index)
{
    const int frameCount = GetFrameCount();
    if (!QX_ASSERT(index >= 0, "dont") || m_state != Playing || m_paused || frameCount == 0)
        return;
    if (index >= frameCount && m_looped)
    {
        // The time is wrapped along with the index and keeps its fraction: with 10 frames, a time
        // of 12.4 shows frame 2 and becomes 2.4.
        index %= frameCount;
        m_time = std::fmod(m_time, float(frameCount));
    }
    else if (index >= frameCount)
    {
        // The last frame is shown before the clip stops, even when a slow update jumps over it:
        // with 10 frames, a step from 7 to 12 shows 9, and the next call past the end stops.
        index = frameCount - 1;
        if (m_currentFrame == index)
        {
            m_state = Stopped;
            return;
        }
    }
    // Never cleared here, since a changed colour may have set it for the same frame.
    m_dirty = m_dirty || index != m_currentFrame;
    m_currentFrame = index;
}

Player::MarkerNode::MarkerNode(std::string markerName, int markerId, int frame)
    : node(engine::RefPtr<engine::Node>::adopt(new engine::Node())),
      name(std::move(markerName)),
      id(markerId),
      lastFrame(frame)
{
    node->setCascadeColor(true);
    node->setCascadeOpacity(true);
}

Player::MarkerNode::~MarkerNode()
{
    // A node without a parent had its onEnter called by hand, so its onExit must be called by hand
    // too.
    if (node->parent())
        node->removeFromParent();
    else
        node->onExit();
}

engine::Node* Player::AddMarker(const std::string& name, int id)
{
    // The list owns the node. It is stamped with the current frame, so RemoveUnusedMarkers keeps
    // it until another frame shows.
    return m_markers.emplace_back(std::make_unique<MarkerNode>(name, id, m_currentFrame))->node.get();
}

std::vector<engine::Node*> Player::GetMarkerNodes(const std::string& name) const
{
    std::vector<engine::Node*> nodes;
    for (const auto& marker : m_markers)
    {
        if (marker->name == name)
            nodes.push_back(marker->node.get());
    }
    return nodes;
}

void Player::RemoveUnusedMarkers()
{
    for (size_t i = 0; i < m_markers.size();)
    {
        if (m_markers[i]->lastFrame == m_currentFrame)
        {
            ++i;
            continue;
        }
        // The marker leaves the list before its signal fires, so a listener no longer finds it
        // with GetMarkerNodes, while gone keeps its node alive during the call. The index stays,
        // as the next marker has moved into this place.
        const std::unique_ptr<MarkerNode> gone = std::move(m_markers[i]);
        m_markers.erase(m_markers.begin() + long(i));
        m_markerSignal.Call(gone->name, nullptr);
    }
}

void Player::RemoveAllMarkers()
{
    m_drawList.clear();
    // The list is emptied before the first signal, so listeners may add markers without disturbing
    // the loop.
    const std::vector<std::unique_ptr<MarkerNode>> gone = std::move(m_markers);
    m_markers.clear();
    for (const auto& marker : gone)
        m_markerSignal.Call(marker->name, nullptr);
}

void Player::UpdateSpriteBlending(Sprite* sprite, const engine::BlendFunc& blend)
{
    const bool isPremultiplied = sprite->texture() && sprite->texture()->isPremultiplied();
    sprite->setBlendFunc(blend == engine::BlendFunc::Alpha && isPremultiplied ? engine::BlendFunc::PremultipliedAlpha
                                                                              : blend);
}

void Player::HideUnusedSprites()
{
    for (SpriteCache& cache : m_spriteCache)
        cache.HideUnusedSprites(m_keepsSprites);
}

void Player::HideAllSprites()
{
    if (m_keepsSprites)
        m_drawList.clear();
    else
        ClearSpriteCache();
}

void Player::ClearSpriteCache()
{
    m_drawList.clear();
    m_spriteCache.clear();
}

Sprite* Player::SpriteCache::GetSprite()
{
    return m_usedCount < m_sprites.size() ? m_sprites[m_usedCount++].get() : nullptr;
}

Sprite* Player::SpriteCache::AddSprite(const std::string& frameName)
{
    engine::SpriteFrame* frame = engine::SpriteFrameCache::instance().get(frameName);
    if (!QX_ASSERT(frame, "frame not found %s", frameName.c_str()))
        return nullptr;
    auto sprite = engine::RefPtr<Sprite>::adopt(new Sprite());
    sprite->initWithFrame(frame);
    m_sprites.push_back(sprite);
    // Right only after GetSprite has returned null: all older sprites are taken then, and the new
    // one is too.
    m_usedCount = m_sprites.size();
    return sprite.get();
}

void Player::SpriteCache::HideUnusedSprites(bool keep)
{
    // Taken sprites stand in front, so cutting the list at the count drops just the others: 2
    // taken of 5 leaves the first 2.
    if (!keep)
        m_sprites.resize(m_usedCount);
    m_usedCount = 0;
}

void Player::SpriteCache::ApplyShader(const std::shared_ptr<ShaderComponentBase>& component)
{
    if (!component)
        return;
    // Includes sprites that the current frame doesn't use, as a later frame may take them without
    // applying the component again.
    for (const auto& sprite : m_sprites)
        component->ApplyShader(sprite.get());
}
} // namespace RSX
