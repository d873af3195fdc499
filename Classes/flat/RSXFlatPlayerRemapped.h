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

    /// The first replacement of a sub-clip stays. It shows where the sub-clip starts anew.
    void AddMappedSubclip(const std::string& subClipName, const std::string& replacement);
    /// On when new. Changes what is on show.
    void SetSubclipsMapEnabled(bool enabled);
    bool IsSubclipsMapEnabled() const { return m_mapEnabled; }

    std::string GetSubclipName(uint16_t subClipId) const override;

private:
    std::unordered_map<uint16_t, std::string> m_replacements; // by sub-clip
    bool m_mapEnabled = true;
};
} // namespace RSX
