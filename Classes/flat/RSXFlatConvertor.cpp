#include "flat/RSXFlatConvertor.h"

#include "common/RSX/RSXClipPath.h"
#include "common/utils/Assert.h"

#include <schemas/rsx_flat_generated.h>

#include <algorithm>

using flatbuffers::Offset;

namespace
{
constexpr uint16_t c_noFrame = 0xffff;
constexpr std::string_view c_subClipPrefix = "subclip_";
constexpr std::string_view c_skinnedPrefix = "skinned_";

/// A share of 1, rounded and cut to what a byte holds.
template <class T>
uint8_t ToByte(T share)
{
    const T scaled = share * T(255) + T(0.5);
    if (!(scaled > 0)) // also what is no number
        return 0;
    return scaled < 255 ? uint8_t(scaled) : 255;
}

struct Colors
{
    RSX::Flat::Color4B color;
    RSX::Flat::Color4B added;
};

Colors ConvertColors(const RSX::ColorTransform& transform)
{
    if (transform.type == RSX::ColorTransform::Alpha)
        return {{255, 255, 255, ToByte(transform.alpha)}, {0, 0, 0, 0}};
    const std::array<float, 16>& m = transform.colorMatrix;
    const std::array<float, 4>& offset = transform.offset;
    return {{ToByte(m[0]), ToByte(m[5]), ToByte(m[10]), ToByte(m[15])},
            {ToByte(offset[0]), ToByte(offset[1]), ToByte(offset[2]), ToByte(offset[3])}};
}

Offset<RSX::Flat::Particle> CreateParticleFromTransform(flatbuffers::FlatBufferBuilder& builder,
                                                        const RSX::Transform& transform, uint16_t id,
                                                        RSX::Flat::ParticleType type)
{
    const RSX::Flat::BlendFunc blend(transform.blendFunc.src, transform.blendFunc.dst);
    const engine::AffineTransform& m = transform.matrix;
    const RSX::Flat::AffineTransform matrix(m.a, m.b, m.c, m.d, m.tx, m.ty);
    const bool isIdentity = m == engine::AffineTransform::Identity;
    const bool hasColors = transform.colorTransform != nullptr;
    const Colors colors = hasColors ? ConvertColors(*transform.colorTransform) : Colors();
    return RSX::Flat::CreateParticle(builder, type, id, &blend, hasColors ? &colors.color : nullptr,
                                     hasColors ? &colors.added : nullptr, isIdentity ? nullptr : &matrix);
}

/// A point as the file takes it: (0, 0) is left out.
class Point
{
public:
    explicit Point(const engine::Vec2& point) : m_point(point.x, point.y) {}
    const RSX::Flat::Vec2* Get() const { return m_point.x() != 0 || m_point.y() != 0 ? &m_point : nullptr; }

private:
    RSX::Flat::Vec2 m_point;
};

/// The number of a name; a new name gets the next one.
uint16_t NumberOf(RSX::FlatConvertor::Numbers& numbers, const std::string& name)
{
    return numbers.emplace(name, uint16_t(numbers.size())).first->second;
}

/// The placing of a clip's contents when the lower left corner of its area is their origin.
RSX::Transform FromCorner(const RSX::Clip& clip, const RSX::Transform& placing)
{
    RSX::Transform transform;
    transform.matrix = engine::AffineTransform::translation(clip.area.x, clip.area.y);
    transform.ApplyTransform(placing);
    return transform;
}
} // namespace

namespace RSX
{
/// One clip while it is built.
struct FlatConvertor::AnimationData
{
    flatbuffers::FlatBufferBuilder& builder;
    ClipPath path;
    // The first place of its marker that isn't (0, 0).
    engine::Vec2 aimOffset;
    engine::Vec2 fireOffset;
    engine::Vec2 hpBarPos;
    uint16_t quadCount = 0; // of the current frame
    uint16_t maxQuads = 0;
    std::vector<Offset<Flat::Particle>> particles; // of the current frame

    void Add(const Transform& transform, uint16_t id, Flat::ParticleType type)
    {
        particles.push_back(CreateParticleFromTransform(builder, transform, id, type));
    }
};

bool FlatConvertor::BuildFlatAnimation(flatbuffers::FlatBufferBuilder& builder, const Clip& clip, uint8_t rate)
{
    if (!QX_ASSERT(!clip.timeline.empty(), "Clip is empty. Model %s, clip %s", ModelName(), clip.name.c_str()))
        return false;

    AnimationData data{builder, ClipPath(), {}, {}, {}, 0, 0, {}};
    data.path.Enter(clip, ModelName());
    std::vector<Offset<Flat::Frame>> frames;
    for (size_t i = 0; i < clip.timeline.size(); i += std::max<size_t>(rate, 1))
    {
        data.quadCount = 0;
        data.particles.clear();
        data.path.BeginFrame();
        ProcessItem(clip.timeline[i], Transform(), data);
        frames.push_back(Flat::CreateFrame(builder, builder.CreateVector(data.particles)));
        data.maxQuads = std::max(data.maxQuads, data.quadCount);
    }

    const Point origin(clip.area.origin());
    const Point size(engine::Vec2(clip.area.size()));
    const Point aim(data.aimOffset);
    const Point fire(data.fireOffset);
    const Point hpBar(data.hpBarPos);
    builder.Finish(Flat::CreateAnimation(builder, builder.CreateVector(frames), origin.Get(), size.Get(), aim.Get(),
                                         fire.Get(), hpBar.Get(), rate, data.maxQuads));
    return true;
}

void FlatConvertor::ProcessItem(const TimeLineItem& item, const Transform& parent, AnimationData& data)
{
    if (item.id == -1)
    {
        for (const auto& [nodeId, frameOffset] : item.nodes)
            ProcessNode(nodeId, frameOffset, parent, data);
        return;
    }

    const Frame* frame = m_model.GetFrame(item.id);
    QX_ASSERT(frame, "Cant find rsx frame. Model %s, rsxFrame %d", ModelName(), item.id);
    data.Add(frame ? Transform::OfPicture(*frame, parent) : parent, uint16_t(item.id), Flat::ParticleType::Sprite);
    ++data.quadCount;
}

void FlatConvertor::ProcessNode(int32_t nodeId, int32_t frameOffset, const Transform& parent, AnimationData& data)
{
    const Node* node = m_model.GetNode(nodeId);
    if (!QX_ASSERT(node, "Cant find rsx node. Model %s, node %d", ModelName(), nodeId))
        return;
    const Clip* clip = m_model.GetClip(node->clip);
    if (!QX_ASSERT(clip, "Cant find rsx clip. Model %s, clip %d", ModelName(), node->clip))
        return;

    if (clip->timeline.empty() &&
        !QX_ASSERT(clip->marker, "Links are unsupported. Model(%s) clipId(%d)", ModelName(), node->clip))
        return;

    const Transform placing = Transform::OfClip(*clip, *node, parent);
    if (clip->timeline.empty())
        ProcessMarker(*clip, placing, data);
    else if (clip->name.starts_with(c_subClipPrefix))
        ProcessSubClip(node->clip, *clip, placing, data);
    else if (clip->name.starts_with(c_skinnedPrefix))
        ProcessSkinnedNode(*clip, FromCorner(*clip, placing), data);
    else
        ProcessNested(*clip, frameOffset, placing, data);
}

void FlatConvertor::ProcessMarker(const Clip& clip, const Transform& placing, AnimationData& data)
{
    const engine::Vec2 position(placing.matrix.tx, placing.matrix.ty);
    const auto keepFirst = [&](engine::Vec2& point) {
        if (point == engine::Vec2::Zero)
            point = position;
    };
    if (clip.name == "marker_blood")
        keepFirst(data.aimOffset);
    else if (clip.name == "marker_firePoint")
        keepFirst(data.fireOffset);
    else if (clip.name == "marker_hpBar")
        keepFirst(data.hpBarPos);
    else if (clip.name != "marker_crystal")
        data.Add(placing, NumberOf(m_markers, clip.name), Flat::ParticleType::Marker);
}

void FlatConvertor::ProcessSubClip(int32_t clipId, const Clip& clip, const Transform& placing, AnimationData& data)
{
    if (!QX_ASSERT(clip.name != data.path.Outermost().name, "Recursion clipSubClipClip == animation->clip == %s",
                   clip.name.c_str()))
        return;
    const uint16_t number = NumberOf(m_animations, clip.name);
    if (number == m_subClips.size())
        m_subClips.push_back(clipId);
    data.Add(FromCorner(clip, placing), number, Flat::ParticleType::SubClip);
}

void FlatConvertor::ProcessSkinnedNode(const Clip& clip, const Transform& placing, AnimationData& data)
{
    const uint16_t number = NumberOf(m_skinned, clip.name);
    if (number == m_skins.size())
        m_skins.push_back(ReadSkin(clip));
    data.Add(placing, number, Flat::ParticleType::Skinned);
    ++data.quadCount;
}

std::vector<uint16_t> FlatConvertor::ReadSkin(const Clip& clip) const
{
    std::vector<uint16_t> frames;
    for (const TimeLineItem& item : clip.timeline)
    {
        frames.push_back(item.id == -1 ? c_noFrame : uint16_t(item.id));
        if (item.id == -1)
            continue;
        const Frame* rsxFrame = m_model.GetFrame(item.id);
        if (QX_ASSERT(rsxFrame, "Cant find rsx skinned frame. Model %s, rsxFrame %d", ModelName(), item.id))
            QX_ASSERT(rsxFrame->offsetX == 0.f && rsxFrame->offsetY == 0.f, "Offsets for skinned frame %s %s",
                      ModelName(), rsxFrame->name.c_str());
    }
    return frames;
}

void FlatConvertor::ProcessNested(const Clip& clip, int32_t frameOffset, const Transform& placing, AnimationData& data)
{
    if (!data.path.Enter(clip, ModelName()))
        return;
    ProcessItem(clip.timeline[size_t(frameOffset) % clip.timeline.size()], placing, data);
    data.path.Leave();
}
} // namespace RSX
