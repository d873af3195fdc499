#pragma once

#include "common/utils/Json.h"

#include <cstdint>

namespace Lib
{
/// How replays begin, and how long shared ones can be watched.
class ReplaySettingsLib
{
public:
    void LoadFromJson(const JsonValue& root);

    /// Seconds, like the expiry.
    float GetDelayBeforeReplay() const { return m_delaySec; }
    bool DoScrollToInitialDeployedUnits() const { return m_scrollToInitialAttacker; }
    int64_t GetReplayExpireTime() const { return m_replayExpireTime; }

private:
    float m_delaySec = 0;
    bool m_scrollToInitialAttacker = false;
    int64_t m_replayExpireTime = 29 * 24 * 60 * 60;
};
} // namespace Lib
