#include "flat/RSXCachedFlatAnimation.h"

#include "flat/RSXFlatDataCache.h"

#include <schemas/rsx_flat_generated.h>

namespace
{
using Texts = flatbuffers::Vector<flatbuffers::Offset<flatbuffers::String>>;

std::string TextAt(const Texts* texts, uint32_t index)
{
    return texts && index < texts->size() ? texts->Get(index)->str() : std::string();
}

uint16_t IndexOf(const Texts* texts, const std::string& text)
{
    for (uint32_t i = 0; texts && i < texts->size(); ++i)
    {
        if (texts->Get(i)->string_view() == text)
            return uint16_t(i);
    }
    return RSX::CachedFlatAnimation::NoId;
}

engine::Vec2 ToPoint(const RSX::Flat::Vec2* point)
{
    return point ? engine::Vec2(point->x(), point->y()) : engine::Vec2();
}
} // namespace

namespace RSX
{
bool CachedFlatAnimation::ChangeModel(const std::string& modelName)
{
    if (!m_names.empty() && m_modelName == modelName)
        return true;
    m_modelName = modelName;
    m_names = FlatDataCache::Instance().GetFlatModelData(modelName);
    m_clip = {};
    return !m_names.empty();
}

bool CachedFlatAnimation::ChangeClip(const std::string& clipName)
{
    if (m_names.empty())
        return false;
    if (!m_clip.empty() && m_clipName == clipName)
        return true;
    m_clipName = clipName;
    m_clip = FlatDataCache::Instance().GetFlatAnimationData(m_modelName, clipName);
    return !m_clip.empty();
}

const Flat::Animation* CachedFlatAnimation::GetFlatAnimation() const
{
    return m_clip.empty() ? nullptr : flatbuffers::GetRoot<Flat::Animation>(m_clip.bytes());
}

const Flat::Names* CachedFlatAnimation::GetNames() const
{
    return m_names.empty() ? nullptr : flatbuffers::GetRoot<Flat::Names>(m_names.bytes());
}

float CachedFlatAnimation::GetAnimationDuration(float frameRate) const
{
    const Flat::Animation* animation = GetFlatAnimation();
    if (!animation || !animation->timeline())
        return 0;
    return float(animation->timeline()->size() * animation->rate()) / frameRate;
}

uint32_t CachedFlatAnimation::GetFramesSize() const
{
    const Flat::Names* names = GetNames();
    return names && names->frames() ? names->frames()->size() : 0;
}

std::string CachedFlatAnimation::GetFrameName(uint16_t frameId) const
{
    const Flat::Names* names = GetNames();
    return names ? TextAt(names->frames(), frameId) : std::string();
}

uint16_t CachedFlatAnimation::GetSkinnedFrameId(uint16_t skinId, uint8_t skinIndex) const
{
    const Flat::Names* names = GetNames();
    if (!names || !names->skins() || skinId >= names->skins()->size())
        return NoId;
    const flatbuffers::Vector<uint16_t>* frames = names->skins()->Get(skinId)->frames();
    if (!frames || frames->size() == 0)
        return NoId;
    return frames->Get(skinIndex < frames->size() ? skinIndex : 0);
}

std::string CachedFlatAnimation::GetMarkerName(uint8_t markerId) const
{
    const Flat::Names* names = GetNames();
    return names ? TextAt(names->markers(), markerId) : std::string();
}

bool CachedFlatAnimation::HasMarker(const std::string& name) const
{
    const Flat::Names* names = GetNames();
    return names && IndexOf(names->markers(), name) != NoId;
}

std::string CachedFlatAnimation::GetSubClipName(uint16_t subClipId) const
{
    const Flat::Names* names = GetNames();
    return names ? TextAt(names->animations(), subClipId) : std::string();
}

uint16_t CachedFlatAnimation::GetSubclipId(const std::string& name) const
{
    const Flat::Names* names = GetNames();
    return names ? IndexOf(names->animations(), name) : NoId;
}

engine::Vec2 CachedFlatAnimation::GetAimOffset() const
{
    const Flat::Animation* animation = GetFlatAnimation();
    return animation ? ToPoint(animation->aimOffset()) : engine::Vec2();
}

engine::Vec2 CachedFlatAnimation::GetFireOffset() const
{
    const Flat::Animation* animation = GetFlatAnimation();
    return animation ? ToPoint(animation->fireOffset()) : engine::Vec2();
}

engine::Vec2 CachedFlatAnimation::GetHpBarPos() const
{
    const Flat::Animation* animation = GetFlatAnimation();
    return animation ? ToPoint(animation->hpBarPos()) : engine::Vec2();
}
} // namespace RSX
