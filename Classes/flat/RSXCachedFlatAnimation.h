#pragma once

#include "engine/base/Geometry.h"
#include "engine/files/Data.h"

#include <cstdint>
#include <string>

namespace RSX
{
namespace Flat
{
struct Animation;
struct Names;
} // namespace Flat

/// A clip of a flat model. Copies share the files' bytes, which are read in place. What isn't there gives "", 0, a
/// point at (0, 0) or `NoId`.
class CachedFlatAnimation
{
public:
    static constexpr uint16_t NoId = 0xffff;

    /// Forgets the clip, unless the model stays the same. False when it can't be read.
    bool ChangeModel(const std::string& modelName);
    bool ChangeClip(const std::string& clipName);
    const std::string& GetModelName() const { return m_modelName; }
    const std::string& GetClipName() const { return m_clipName; }

    /// Null without a clip.
    const Flat::Animation* GetFlatAnimation() const;
    /// The clip's length in seconds at this frame rate.
    float GetAnimationDuration(float frameRate) const;

    /// How many pictures the model numbers.
    uint32_t GetFramesSize() const;
    std::string GetFrameName(uint16_t frameId) const;
    /// The picture that a skinned clip shows for a choice; the first one for a choice that it lacks.
    uint16_t GetSkinnedFrameId(uint16_t skinId, uint8_t skinIndex) const;
    std::string GetMarkerName(uint8_t markerId) const;
    bool HasMarker(const std::string& name) const;
    std::string GetSubClipName(uint16_t subClipId) const;
    uint16_t GetSubclipId(const std::string& name) const;

    engine::Vec2 GetAimOffset() const;
    engine::Vec2 GetFireOffset() const;
    engine::Vec2 GetHpBarPos() const;

private:
    const Flat::Names* GetNames() const;

    std::string m_modelName;
    std::string m_clipName;
    engine::Data m_clip;
    engine::Data m_names;
};
} // namespace RSX
