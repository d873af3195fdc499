#pragma once

#include "common/RSX/RSXModel.h"

#include <flatbuffers/flatbuffer_builder.h>

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace RSX
{
/// Flattens the clips of one model, and numbers what they name along the way.
class FlatConvertor
{
public:
    using Numbers = std::map<std::string, uint16_t>; // from 0, in order of first use

    /// The model of the clips. Fill it before the first clip.
    Model& GetModel() { return m_model; }
    const Model& GetModel() const { return m_model; }

    /// Keeps every frame whose number `rate` divides; 0 and 1 keep all. False for a clip without frames.
    bool BuildFlatAnimation(flatbuffers::FlatBufferBuilder& builder, const Clip& clip, uint8_t rate);

    // The numbers that the clips built so far have given to markers and sub-clips.
    const Numbers& GetMarkersMap() const { return m_markers; }
    const Numbers& GetAnimationsMap() const { return m_animations; }
    /// The clips that play as children, by their numbers; they must be built, too.
    const std::vector<int32_t>& GetSubClipsVector() const { return m_subClips; }
    /// The pictures that each skinned clip can show.
    const std::vector<std::vector<uint16_t>>& GetSkinnedVector() const { return m_skins; }

private:
    struct AnimationData;

    void ProcessItem(const TimeLineItem& item, const Transform& parent, AnimationData& data);
    void ProcessNode(int32_t nodeId, int32_t frameOffset, const Transform& parent, AnimationData& data);
    void ProcessMarker(const Clip& clip, const Transform& placing, AnimationData& data);
    void ProcessSubClip(int32_t clipId, const Clip& clip, const Transform& placing, AnimationData& data);
    void ProcessSkinnedNode(const Clip& clip, const Transform& placing, AnimationData& data);
    void ProcessNested(const Clip& clip, int32_t frameOffset, const Transform& placing, AnimationData& data);
    std::vector<uint16_t> ReadSkin(const Clip& clip) const;
    const char* ModelName() const { return m_model.GetName().c_str(); }

    Model m_model;
    Numbers m_markers;
    Numbers m_animations;
    Numbers m_skinned;
    std::vector<int32_t> m_subClips;
    std::vector<std::vector<uint16_t>> m_skins;
};
} // namespace RSX
