#include "game_logic/chat/UnreadCounter.h"

#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"

int64_t UnreadCounter::GetMark()
{
    return UserSettings().GetIntSetting(UserSettingKeys::UnreadAllianceChat, c_noMark);
}

void UnreadCounter::SetMark(int64_t time)
{
    UserSettings().SetSetting(UserSettingKeys::UnreadAllianceChat, long(time));
}

void UnreadCounter::Recount()
{
    const auto count = [this] {
        m_count = Count();
        m_settingsSynced.Disconnect();
    };
    UserSettingsManager* settings = Sl::Get<UserSettingsManager>();
    if (settings->IsUserSettingsReady())
        count();
    else
        m_settingsSynced = settings->GetSyncSignal().Connect(count);
}

int UnreadCounter::Count() const
{
    const std::vector<Entry> entries = m_source();
    if (entries.empty())
        return 0;
    const int64_t mark = GetMark();
    if (mark == c_noMark)
    {
        SetMark(entries.back().time);
        return 0;
    }

    // Halving by hand: the player's own entries count as seen wherever they stand, which std::upper_bound forbids.
    size_t first = 0;
    for (size_t end = entries.size(); first < end;)
    {
        const size_t middle = first + (end - first) / 2;
        if (entries[middle].time <= mark || entries[middle].userId == gc()->GetGameInfo().GetId())
            first = middle + 1;
        else
            end = middle;
    }
    return int(entries.size() - first);
}
