/*
 * Swaps sub-clips for other clips by overriding GetSubclipName(), which the base class asks when
 * it makes a sub-player.
 */
#include "flat/RSXFlatPlayerRemapped.h"

namespace RSX
{
FlatPlayerRemapped* FlatPlayerRemapped::Create(const std::string& modelName, const std::string& clipName)
{
    return engine::makeWith<FlatPlayerRemapped>(
        [&](FlatPlayer& player) { return player.InitWithAnimation(modelName, clipName); });
}

void FlatPlayerRemapped::AddMappedSubclip(const std::string& subClipName, const std::string& replacement)
{
    m_replacements.emplace(GetAnimation().GetSubclipId(subClipName), replacement);
}

void FlatPlayerRemapped::SetSubclipsMapEnabled(bool enabled)
{
    if (enabled == m_mapEnabled)
        return;
    // Set before the loop, because GetSubclipName() reads it to choose the clip. Sub-players
    // already made would keep their old clip, so those with a replacement start again from frame
    // 0; null ones are passed over.
    m_mapEnabled = enabled;
    for (const auto& [id, replacement] : m_replacements)
    {
        if (FlatPlayer* player = GetSubPlayer(id))
            player->PlayAnimation(GetSubclipName(id), Looped, 0);
    }
}

std::string FlatPlayerRemapped::GetSubclipName(uint16_t subClipId) const
{
    const auto replacement = m_replacements.find(subClipId);
    return m_mapEnabled && replacement != m_replacements.end() ? replacement->second
                                                               : FlatPlayer::GetSubclipName(subClipId);
}
} // namespace RSX
