#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/gamelib/ClanQuestLib.h"
#include "network/PushSubscriptions.h"
#include "network/Subscriptions.h"

#include <map>
#include <optional>
#include <string>

struct ClanInfo;

/// The alliance's daily quest: the stars that its members earn together open chests.
class ClanQuestManager
{
public:
    ClanQuestManager(GameProtocol* protocol, network::IPushClient* pushClient);

    void RequestQuestStatus();
    /// Forgets the status and asks for it again.
    void Reset();

    bool IsLoaded() const { return m_status.start > 0; }
    int GetSelfStars() const { return m_status.selfStars; }
    int GetClanStars() const { return m_status.clanStars; }
    const std::map<std::string, int>& GetMemberStars() const { return m_status.memberStars; }
    int64_t GetTimestampEnd() const { return m_status.end; }
    /// Seconds; negative after the end.
    int64_t GetTimeLeft() const;
    bool IsStarsRush() const { return m_status.starsRush; }
    /// Whether the quest has an additional chest.
    bool IsEpicRush() const { return m_status.additionalChest.has_value(); }
    /// The chests in the order of their opening, each with the stars it needs beyond the one before.
    const std::vector<Lib::ClanChestStars>& GetChestStars();
    /// A copy of the own alliance's record with the stars of its members, ordered by them. Null without one.
    std::shared_ptr<ClanInfo> SortClanInfoByQuestStars() const;

    Connectable<>& GetStatusSignal() { return m_statusSignal; }
    /// Another quest has begun.
    Connectable<>& GetNewStatusSignal() { return m_newStatusSignal; }

private:
    struct Status
    {
        int selfStars = 0;
        int clanStars = 0;
        std::map<std::string, int> memberStars;
        int64_t start = 0; // server time
        int64_t end = 0;
        bool starsRush = false;
        std::optional<Lib::ClanChestStars> additionalChest;
        std::vector<Lib::ClanChestStars> chests; // made when asked for
    };

    void FromJson(const JsonValue& value);
    int CountWonChests();
    void OnNewQuest();

    GameProtocol* m_protocol;
    Status m_status;
    int64_t m_scheduledEnd = 0;
    ScheduleContainer m_resetSchedule;
    Signal<> m_statusSignal;
    Signal<> m_newStatusSignal;
    Subscriptions m_answers;
    PushSubscriptions m_pushes;
};

inline ClanQuestManager& ClanQuest()
{
    return *Sl::Get<ClanQuestManager>();
}
