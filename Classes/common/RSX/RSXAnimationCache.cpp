/*
 * Flattens a clip's tree into a list of pictures and markers for each frame, and keeps the result
 * by the clip's name. The walk goes from a timeline item to its placed nodes, to their nested
 * clips and back to an item, and the placing handed down combines those of the parents. Pictures
 * end as particles, while some markers set offsets on the whole animation instead. The numbers of
 * pictures and markers belong to the model and are shared by its clips.
 */
#include "common/RSX/RSXAnimationCache.h"

#include "common/RSX/RSXClipPath.h"
#include "common/utils/Assert.h"

#include <algorithm>

namespace RSX
{
Particle::Particle(std::string pictureName, uint64_t pictureId, int32_t indexInFrame, const Frame& frame,
                   const Transform& placing)
    : name(std::move(pictureName)),
      frameId(pictureId),
      transform(Transform::OfPicture(frame, placing)),
      index(indexInFrame)
{
}

// A marker keeps the placing as it is, while a picture's also depends on its frame.
Particle::Particle(std::string markerName, int32_t indexInFrame, int32_t marker, const Transform& placing)
    : name(std::move(markerName)),
      transform(placing),
      index(indexInFrame),
      markerId(marker)
{
}

/// Walks the tree of placed clips for each frame of one clip.
class AnimationCache::Flattener
{
public:
    Flattener(AnimationCache& cache, CachedAnimation& animation) : m_cache(cache), m_animation(animation) {}

    void Run()
    {
        m_path.Enter(*m_animation.clip, ModelName());
        // One frame for each item, even when it ends up empty, so frame numbers match the
        // timeline. It is added first because Particles() means the last one.
        for (const TimeLineItem& item : m_animation.clip->timeline)
        {
            m_animation.frames.emplace_back();
            m_path.BeginFrame();
            CacheItem(item, Transform());
        }
    }

private:
    void CacheItem(const TimeLineItem& item, const Transform& placing)
    {
        // An id of -1 marks an item made of placed nodes; other ids lead to a single picture.
        if (item.id == -1)
        {
            for (const auto& [nodeId, localFrame] : item.nodes)
                CacheNode(nodeId, localFrame, placing);
            return;
        }
        const Frame* rsxFrame = m_cache.GetFrame(item.id);
        if (!QX_ASSERT(rsxFrame, "Cant find rsx frame. Model %s, rsxFrame %d", ModelName(), item.id))
            return;
        Particles().emplace_back(item.frameName, m_cache.GetSpriteFrameId(item.frameName), NextIndex(), *rsxFrame,
                                 placing);
    }

    void CacheNode(int32_t nodeId, int32_t localFrame, const Transform& parent)
    {
        const Node* node = m_cache.GetNode(nodeId);
        if (!QX_ASSERT(node, "Cant find rsx node. Model %s, node %d", ModelName(), nodeId))
            return;
        const Clip* clip = m_cache.GetClip(node->clip);
        if (!QX_ASSERT(clip, "Cant find rsx clip. Model %s, clip %d", ModelName(), node->clip))
            return;

        const Transform placing = Transform::OfClip(*clip, *node, parent);
        // The timeline is asked first: a clip that has one is walked, even if it is a marker too.
        if (!clip->timeline.empty())
            CacheNested(*clip, localFrame, placing);
        else if (clip->marker)
            CacheMarker(*clip, node->instanceId, placing);
        else
            QX_ASSERT(clip->link.IsEmpty(), "Link are not supported for rsx anim. Model(%s), clip(%s), link(%s)",
                      ModelName(), clip->name.c_str(), clip->link.ToString().c_str());
    }

    void CacheNested(const Clip& clip, int32_t localFrame, const Transform& placing)
    {
        if (!m_path.Enter(clip, ModelName()))
            return;
        // Nested clips loop by themselves: local frame 23 of a clip of 10 shows frame 3. The
        // caller has checked that the timeline isn't empty, or this would divide by zero.
        CacheItem(clip.timeline[size_t(localFrame) % clip.timeline.size()], placing);
        m_path.Leave();
    }

    // Three names set offsets and marker_crystal is dropped; others become particles, with the
    // placing node's instance as their marker id.
    void CacheMarker(const Clip& clip, int32_t instanceId, const Transform& placing)
    {
        const engine::AffineTransform& m = placing.matrix;
        const engine::Vec2 position(m.tx, m.ty);
        // Of each of these three markers the first one that isn't at (0, 0) counts.
        if (clip.name == "marker_blood")
        {
            if (m_animation.aimOffset == engine::Vec2::Zero)
                m_animation.aimOffset = position;
        }
        else if (clip.name == "marker_firePoint")
        {
            if (m_animation.fireOffset == engine::Vec2::Zero)
                m_animation.fireOffset = position;
        }
        else if (clip.name == "marker_hpBar")
        {
            // The size comes from the matrix's a and d alone; b and c don't count.
            if (m_animation.hpBarRect.origin() == engine::Vec2::Zero)
                m_animation.hpBarRect = {m.tx, m.ty, m.a, m.d};
        }
        else if (clip.name != "marker_crystal")
        {
            // The first name gets 0; a name seen before keeps its number, as emplace doesn't
            // replace.
            m_cache.m_markerNames.emplace(clip.name, m_cache.m_markerNames.size());
            Particles().emplace_back(clip.name, NextIndex(), instanceId, placing);
        }
    }

    std::vector<Particle>& Particles() { return m_animation.frames.back(); }
    int32_t NextIndex() { return int32_t(Particles().size()); }
    const char* ModelName() const { return m_cache.GetName().c_str(); }

    AnimationCache& m_cache;
    CachedAnimation& m_animation;
    ClipPath m_path;
};

std::shared_ptr<CachedAnimation> AnimationCache::GetAnimation(const std::string& clipName)
{
    const auto it = m_animations.find(clipName);
    if (it != m_animations.end())
        return it->second;

    const Clip* clip = GetClip(clipName);
    if (!QX_ASSERT(clip, "Cant find rsx clip. Model %s, clip %s", GetName().c_str(), clipName.c_str()))
        return nullptr;
    if (clip->timeline.empty())
        return nullptr;

    auto animation = std::make_shared<CachedAnimation>(clip);
    // Stored before it is filled; the map and the caller share the same object.
    m_animations.emplace(clipName, animation);
    Flattener(*this, *animation).Run();
    return animation;
}

uint64_t AnimationCache::GetSpriteFrameId(const std::string& pictureName)
{
    // A known picture gives its old number, a new one the count so far: the third new picture gets
    // 2.
    return m_frameNames.emplace(pictureName, m_frameNames.size()).first->second;
}
} // namespace RSX
