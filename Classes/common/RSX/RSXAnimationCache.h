#pragma once

#include "common/RSX/RSXModel.h"

namespace RSX
{
/// One picture or marker of a flattened frame, placed in the clip's space.
struct Particle
{
    std::string name;     // the picture's file, or the marker's clip
    uint64_t frameId = 0; // the picture's number in its model
    Transform transform;
    int32_t index = 0;     // in its frame
    int32_t markerId = -1; // the instance that placed the marker; below 0 for pictures

    Particle(std::string pictureName, uint64_t pictureId, int32_t indexInFrame, const Frame& frame,
             const Transform& placing);
    Particle(std::string markerName, int32_t indexInFrame, int32_t marker, const Transform& placing);

    /// Marker 0 doesn't count here, though it is drawn as one.
    bool IsMarker() const { return markerId > 0; }
    std::string GetSpriteFrameName() const { return name + std::to_string(int32_t(frameId)); }
};

/// A clip without its tree: what each frame shows, in drawing order.
struct CachedAnimation
{
    explicit CachedAnimation(const Clip* source) : clip(source) {}

    const Clip* clip; // lives as long as the model
    std::vector<std::vector<Particle>> frames;
    engine::Vec2 aimOffset;
    engine::Vec2 fireOffset;
    engine::Rect hpBarRect;
};

/// A model with its clips flattened for playing, each at its first use. On the engine thread, once the model is ready.
class AnimationCache final : public Model
{
public:
    /// Empty for a clip that is missing or shows nothing.
    std::shared_ptr<CachedAnimation> GetAnimation(const std::string& clipName);
    void InitWithModelData(const Model& model) { CopyDataFromModel(model); }

    /// Numbers the pictures of the model from 0, in order of asking.
    uint64_t GetSpriteFrameId(const std::string& pictureName);
    uint64_t GetSpritesCount() const { return m_frameNames.size(); }
    const std::map<std::string, uint64_t>& GetFrameNamesMap() const { return m_frameNames; }
    const std::map<std::string, uint64_t>& GetMarkerNamesMap() const { return m_markerNames; }

private:
    class Flattener;

    std::map<std::string, std::shared_ptr<CachedAnimation>> m_animations;
    std::map<std::string, uint64_t> m_frameNames;
    std::map<std::string, uint64_t> m_markerNames;
};
} // namespace RSX
