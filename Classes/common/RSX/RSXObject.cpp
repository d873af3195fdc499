/*
 * Plays the clips of a model by turning their cached frames into a list of nodes to draw: sprites
 * for pictures, separate nodes for markers. PlayAnimation chooses the clip, visit rebuilds the
 * list when it is out of date, and draw visits its nodes in order. If the model isn't ready yet,
 * the object goes into the Waiting state, and ShowFrameAtIndex starts the requested clip once the
 * model has come. Listeners are called in the middle of this and may play or stop clips, so
 * several methods hold references to what they still need.
 */
#include "common/RSX/RSXObject.h"

#include "common/RSX/RSXAnimationCache.h"
#include "common/RSX/RSXModelCache.h"
#include "common/RSX/RSXShaderComponent.h"
#include "common/RSX/TintHelper.h"
#include "common/utils/Assert.h"
#include "engine/render/Sprite.h"

#include <algorithm>

using engine::RefPtr;

namespace
{
// The caller doesn't own the result and has to retain it or give it to a parent to keep it. The
// model may be null.
RSX::Object* MakeObject(std::shared_ptr<RSX::AnimationCache> model)
{
    auto* object = new RSX::Object(std::move(model));
    object->autorelease();
    return object;
}
} // namespace

namespace RSX
{
Object* Object::create()
{
    return MakeObject(nullptr);
}

Object* Object::create(const std::string& modelName)
{
    // The second flag allows reading in the background, as LoadAsync does; the third shares the
    // model, which createNonCached declines.
    return MakeObject(ModelCache::Instance().GetModel(modelName, false, true));
}

Object* Object::createNonCached(const std::string& modelName)
{
    return MakeObject(ModelCache::Instance().GetModel(modelName, false, false));
}

Object::Object() = default;

Object::Object(std::shared_ptr<AnimationCache> model) : m_model(std::move(model)) {}

Object::~Object()
{
    RemoveAllMarkers();
}

// Model

bool Object::ChangeModel(const std::string& modelName)
{
    ChangeModel(ModelCache::Instance().GetModel(modelName, false, true));
    // The old model is gone even if the new one couldn't be had.
    return m_model != nullptr;
}

void Object::ChangeModel(std::shared_ptr<AnimationCache> model)
{
    // Sprites are kept by the frame ids of the old model, so clip and cache have to go before the
    // new model comes in.
    StopAnimation();
    ClearSpriteCache();
    m_model = std::move(model);
}

std::string Object::GetModelName() const
{
    return IsReady() ? m_model->GetName() : std::string();
}

// A model still being read exists but can't be used, so the pointer alone is not enough; the
// lookups here ask this first.
bool Object::IsReady() const
{
    return m_model && m_model->IsReady();
}

bool Object::HasAnimation(const std::string& clipName) const
{
    return IsReady() && m_model->HasClip(clipName);
}

SignalConnection Object::LoadAsync(const std::string& modelName, const std::function<void(Object*)>& callback)
{
    m_model = ModelCache::Instance().GetModel(modelName, true, true);
    m_animation.reset(); // it goes with its model; what it drew last stays
    // Without a current frame visit doesn't rebuild the draw list, so the last picture remains.
    m_currentFrame = -1;
    return SubscribeObjectReady(callback);
}

SignalConnection Object::SubscribeObjectReady(const std::function<void(Object*)>& callback)
{
    // The callback runs inside this call, and the connection is empty because there is nothing
    // left to wait for.
    if (IsReady())
    {
        if (callback)
            callback(this);
        return {};
    }
    if (m_model)
    {
        // Waiting makes ShowFrameAtIndex check whether the model has come. Without a model the
        // state stays as it is.
        m_state = Waiting;
        ScheduleUpdate();
    }
    return callback ? m_readySignal.Connect(callback) : SignalConnection();
}

// Playing

void Object::PlayAnimation(const std::string& clipName, PlayMode mode)
{
    // Listeners reached through update may let go of this object; the reference keeps it alive to
    // the end of the method.
    const RefPtr<Object> kept(this);
    Rewind(mode, 0);
    m_state = Stopped;
    // Remembered even if the model isn't ready, because StartRequested needs it when the wait
    // ends.
    m_requestedClip = clipName;
    HideAllSprites();
    RemoveAllMarkers();

    if (IsReady())
        StartRequested();
    else if (m_model)
        m_state = Waiting;

    ScheduleUpdate();
    update(0);
}

// Needs a ready model, which both callers check. A clip that isn't there leaves the animation null
// and the state Stopped.
void Object::StartRequested()
{
    m_animation = m_model->GetAnimation(m_requestedClip);
    m_state = m_animation ? Playing : Stopped;
    UpdateContentSize();
    // GetSprite uses frame ids as indexes into this cache, so there must be a slot for each sprite
    // of the model.
    m_spriteCache.resize(m_model->GetSpritesCount());
}

void Object::StopAnimation()
{
    Halt();
    m_looped = true;
    // Has to precede UpdateContentSize, which takes the area from the animation and sets an empty
    // one without it.
    m_animation.reset();
    UpdateContentSize();
    HideAllSprites();
    RemoveAllMarkers();
}

void Object::ShowFrameAtIndex(int index)
{
    if (m_state == Waiting && IsReady())
    {
        // Waiting is left before the listeners are called, so one that plays a clip doesn't enter
        // this branch again.
        m_state = Stopped;
        m_time = 0; // it has run on meanwhile
        // The index passed in counts the time spent waiting; the clip starts with its first frame
        // instead.
        index = 0;
        if (!m_requestedClip.empty())
            StartRequested();
        // Comes after the start, so listeners find the requested clip in place.
        m_readySignal.Call(this);
    }
    Player::ShowFrameAtIndex(index);
}

int Object::GetFrameCount() const
{
    return m_animation ? int(m_animation->frames.size()) : 0;
}

std::string Object::GetAnimationName() const
{
    return m_animation ? m_animation->clip->name : std::string();
}

float Object::GetClipLength(const std::string& clipName) const
{
    const Clip* clip = IsReady() ? m_model->GetClip(clipName) : nullptr;
    if (!clip)
        return 0;
    const float frames = float(clip->timeline.size());
    // With a frame delay of 0.05, 60 frames last 3 seconds. If playing doesn't depend on time,
    // this is reported and 30 frames per second are assumed, which gives 2.
    if (!QX_ASSERT(m_dtDependent, "RSX::Object::GetCurrentClipLength(): Clip length depends on FPS"))
        return frames / 30.0f;
    return frames * m_frameDelay;
}

engine::Vec2 Object::GetAimOffset() const
{
    return m_animation ? m_animation->aimOffset : engine::Vec2();
}

engine::Vec2 Object::GetFireOffset() const
{
    return m_animation ? m_animation->fireOffset : engine::Vec2();
}

engine::Rect Object::GetHpBarRect() const
{
    // An origin of exactly zero counts as no bar, even if the rectangle has a size.
    if (!m_animation || m_animation->hpBarRect.origin() == engine::Vec2::Zero)
        return {};
    return m_animation->hpBarRect;
}

void Object::UpdateContentSize()
{
    SetArea(m_animation ? m_animation->clip->area : engine::Rect());
}

// Markers

RefPtr<engine::Node> Object::GetMarker(const std::string& name, int markerId)
{
    for (const auto& marker : m_markers)
    {
        if (marker->id != markerId || marker->name != name)
            continue;
        // The stamp tells the markers used in this frame from those left over from others.
        marker->lastFrame = m_currentFrame;
        return marker->node;
    }

    // A listener of the signal below may stop the clip and so remove the markers; the reference
    // keeps the node valid until it is returned.
    const RefPtr<engine::Node> node = AddMarker(name, markerId);
    node->onEnter();
    m_markerSignal.Call(name, node.get());
    // Applied after the signal, so that what the listeners hang on the marker gets the shader too.
    ShaderComponentBase::ApplyShaderRecursive(node.get(), m_shaderComponent);
    return node;
}

void Object::SetShaderComponent(const std::shared_ptr<ShaderComponentBase>& component)
{
    m_shaderComponent = component;
    if (!component)
        return;
    // Reaches the sprites that exist already; GetSprite gives the component to new ones.
    for (SpriteCache& cache : m_spriteCache)
        cache.ApplyShader(component);
    for (const auto& marker : m_markers)
        ShaderComponentBase::ApplyShaderRecursive(marker->node.get(), component);
}

// Drawing

void Object::visit(engine::Renderer& renderer, const engine::Mat4& parentTransform, uint32_t parentFlags)
{
    if (!isVisible())
        return;
    // A hidden object stays dirty and is built when it is next shown. If no frame is due, the
    // previous list is drawn again.
    if (m_dirty && m_currentFrame >= 0 && m_animation)
        BuildFrame();
    Player::visit(renderer, parentTransform, parentFlags);
}

void Object::BuildFrame()
{
    // Cleared first, so that a change made by a listener during the build isn't lost.
    m_dirty = false;
    m_drawList.clear();
    const engine::Vec2 origin = anchorInPoints();
    const std::shared_ptr<CachedAnimation> animation = m_animation; // a marker's listener may play another one
    for (const Particle& particle : animation->frames[size_t(m_currentFrame)])
    {
        const bool isMarker = particle.markerId >= 0;
        if (isMarker && m_markersOff)
            continue;
        engine::Sprite* sprite = isMarker ? nullptr : GetSprite(particle);
        const RefPtr<engine::Node> node =
            isMarker ? GetMarker(particle.name, particle.markerId) : RefPtr<engine::Node>(sprite);
        // A listener has changed the clip, so the list so far belongs to the old one. It is
        // dropped rather than drawn in part.
        if (m_animation != animation)
        {
            m_drawList.clear();
            break;
        }
        // A picture without a sprite is left out; the rest of the frame still shows.
        if (!node)
            continue;

        if (sprite)
            UpdateSpriteBlending(sprite, particle.transform.blendFunc);
        TintHelper::ApplyTint(particle.transform.colorTransform.get(), node.get(), this);
        engine::AffineTransform matrix = particle.transform.matrix;
        // Moves the clip's origin to the anchor point: with an anchor at (50, 20) a tx of 10
        // becomes 60.
        matrix.tx += origin.x;
        matrix.ty += origin.y;
        node->setNodeToParent(matrix);
        // The order of the particles is the order of drawing, so later ones cover earlier ones.
        m_drawList.push_back(node);
    }
    // Only after the loop is it known which sprites and markers this frame uses.
    HideUnusedSprites();
    RemoveUnusedMarkers();
}

engine::Sprite* Object::GetSprite(const Particle& particle)
{
    if (!QX_ASSERT(particle.frameId < m_spriteCache.size(), "Cache broken."))
        return nullptr;
    SpriteCache& cache = m_spriteCache[particle.frameId];
    // A picture may occur several times in a frame, so a slot can hold several sprites; a new one
    // is made only when the slot has none to give.
    if (engine::Sprite* sprite = cache.GetSprite())
        return sprite;
    engine::Sprite* sprite = cache.AddSprite(particle.name);
    if (sprite && m_shaderComponent)
        m_shaderComponent->ApplyShader(sprite);
    return sprite;
}

void Object::draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags)
{
    for (size_t i = 0; i < m_drawList.size(); ++i) // what hangs on a marker may stop the clip
    {
        // The list may be emptied during the visit. The reference keeps the node alive, and the
        // index is compared with the current size each time, where an iterator would become
        // invalid.
        const RefPtr<engine::Node> node = m_drawList[i];
        node->visit(renderer, transform, flags);
    }
}
} // namespace RSX
