#pragma once

#include "engine/files/Data.h"
#include "game_logic/gamelib/GameLibRecords.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

/// The design data: general settings of its own, and the tables in Lib::Loc, which it makes.
class GameLib
{
public:
    /// Registers 32 new, empty tables.
    GameLib();
    GameLib(GameLib&&) = default;
    GameLib& operator=(GameLib&&) = default;

    /// The file's key in the resource index.
    static constexpr const char* c_key = "assets/flat/lib.json.gz";

    /// Replaces all tables, reads the file into them and tells the listeners. The file must have the digest that the
    /// resource index names. After a failure everything is empty, and no listener hears of it.
    bool Load(const std::string& path, const std::string& fileMd5);

    /// The keyed digest of the document; empty without one. Worked out at each call: it would add a third to loading.
    std::string GetMD5() const;
    const std::string& GetVersion() const { return m_version; }

    /// The experience at which a player of this level reaches the next one.
    int64_t GetLevelExperience(int64_t id) const;
    /// The level that so much experience reaches.
    int64_t GetLevelOfExperience(int64_t experience) const;

    const std::vector<Protection>& GetProtectionTypes() const { return m_protection; }
    const Protection& GetProtection(int32_t id) const;

    /// Without the hidden ones.
    const std::map<std::string, Mission>& GetMissions() const { return m_missions; }
    /// The mission with this id, even a hidden one; null when there is none.
    const Mission* GetMission(const std::string& id) const;
    bool IsHiddenMission(const std::string& id) const { return m_hiddenMissions.contains(id); }

    const std::map<int32_t, ChestInfo>& GetChestInfo() const { return m_chests; }
    const ChestInfo* GetChestInfo(int32_t id) const;

    /// Cells that stay free along each edge of the home map.
    int32_t GetMapBorderSize() const { return m_mapBorderSize; }
    float GetTimeCostBaseFactor() const { return m_timeCostBaseFactor; }
    float GetTimeCostPowFactor() const { return m_timeCostPowFactor; }
    int32_t GetNameLimit() const { return m_nameLimit; }
    int32_t GetEventSendChest() const { return m_eventSendChest; }
    const std::vector<int32_t>& GetAllianceTopWeeklyRewards() const { return m_allianceTopWeeklyRewards; }
    const std::vector<RateByUpgrade>& GetRateTriggersByUpgrade() const { return m_rateTriggersByUpgrade; }
    float GetRuinesRecoveryFactor() const { return m_ruinesRecoveryFactor; }
    int32_t GetBarracksBoostAvailableLevel() const { return m_barracksBoostAvailableLevel; }
    int32_t GetFacebookPromoArrowShowCount() const { return m_facebookPromoArrowShowCount; }
    uint64_t GetTimeForFreeGiftCollection() const { return m_timeForFreeGiftCollection; }
    /// Null for unknown names.
    const std::string* GetGoogleId(const std::string& name) const;
    const std::string& GetSendGiftId() const { return m_sendGiftId; }
    const FreeGemsButtonInfo& GetFreeGemsButtonInfo() const { return m_freeGemsButtonInfo; }
    const TournamentOptions& GetTournamentOptions() const { return m_tournamentOptions; }
    int32_t GetMaxBuildersAmount() const { return m_maxBuildersAmount; }
    /// Seconds, like the next.
    int32_t GetOnlineAssaultMinTime() const { return m_onlineAssaultMinTime; }
    int32_t GetOnlineAssaultMaxTime() const { return m_onlineAssaultMaxTime; }
    const StaffSettings& GetStaffSettings() const { return m_staffSettings; }

private:
    engine::Data GetText() const;
    void ReadTables(const JsonValue& root);
    void ReadLevels(const JsonValue& root);
    void ReadProtection(const JsonValue& root);
    void ReadMissions(const JsonValue& root);
    void ReadChests(const JsonValue& root);
    void ReadRule(const JsonValue& rule);
    void ReadOptions(const JsonValue& rule);

    std::vector<int64_t> m_levels;
    std::vector<Protection> m_protection;
    std::string m_version;
    int32_t m_mapBorderSize = 0;
    float m_timeCostBaseFactor = 0;
    float m_timeCostPowFactor = 0;
    std::map<std::string, Mission> m_missions;
    std::map<std::string, Mission> m_hiddenMissions;
    int32_t m_nameLimit = 0;
    int32_t m_eventSendChest = -1;
    std::vector<int32_t> m_allianceTopWeeklyRewards;
    std::vector<RateByUpgrade> m_rateTriggersByUpgrade;
    float m_ruinesRecoveryFactor = 0.1f;
    int32_t m_barracksBoostAvailableLevel = 0;
    int32_t m_facebookPromoArrowShowCount = 0;
    uint64_t m_timeForFreeGiftCollection = 0;
    std::string m_path;
    engine::Data m_file; // as it was loaded, still packed
    std::map<std::string, std::string> m_googleIds;
    std::string m_sendGiftId;
    FreeGemsButtonInfo m_freeGemsButtonInfo;
    std::map<int32_t, ChestInfo> m_chests;
    TournamentOptions m_tournamentOptions;
    int32_t m_maxBuildersAmount = 2;
    int32_t m_onlineAssaultMinTime = 20;
    int32_t m_onlineAssaultMaxTime = 180;
    StaffSettings m_staffSettings;
};
