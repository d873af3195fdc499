#pragma once

#include "flat/RSXFlatPlayer.h"

namespace RSX
{
/// A flat player that can show other clips in place of its model's sub-clips.
class FlatPlayerRemapped final : public FlatPlayer
{
public:
    /// Null when the model or the clip can't be read.
    static FlatPlayerRemapped* Create(const std::string& modelName, const std::string& clipName);

    /// Plays another clip in place of a sub-clip that doesn't play yet. A second replacement changes nothing.
    void AddMappedSubclip(const std::string& subClipName, const std::string& replacement);
    /// Switches the replacements on or off, also for what is on show. They are on in a new player.
    void SetSubclipsMapEnabled(bool enabled);
    bool IsSubclipsMapEnabled() const { return m_mapEnabled; }

    std::string GetSubclipName(uint16_t subClipId) const override;

private:
    std::unordered_map<uint16_t, std::string> m_replacements; // by sub-clip
    bool m_mapEnabled = true;
};
} // namespace RSX
