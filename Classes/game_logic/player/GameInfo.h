#pragma once

#include "game_logic/economy/Gift.h"

#include <memory>
#include <string>
#include <vector>

struct ClanInfo;

/// A boost that runs for the player.
struct BoostInfo
{
    int32_t id = 0;
    int32_t buildingId = 0;
    int64_t endTime = 0; // server time
    int32_t typeId = 0;
    int32_t availableAmount = 0;
};

/// Members that are missing or null leave their fields alone.
void ReadJsonProperty(BoostInfo& boost, const JsonValue& value);

/// The player's own state as the server reports it. Copies share the alliance's record.
class GameInfo
{
public:
    /// Reads the "user" of the player's self info.
    void FromJson(const JsonValue& answer);

    const std::string& GetId() const { return m_id; }
    int64_t GetExperience() const { return m_experience; }
    void SetExperience(int experience) { m_experience = experience; }
    int64_t GetLevel() const { return m_level; }
    const std::string& GetVillageCaption() const { return m_villageCaption; }
    void SetVillageCaption(const std::string& caption) { m_villageCaption = caption; }
    int64_t GetPvpScore() const { return m_pvpScore; }
    int64_t GetProtectionExpireTime() const { return m_protectionExpireTime; }
    void SetProtectionExpireTime(int64_t time) { m_protectionExpireTime = time; }
    int GetAttacksInRow() const { return m_attacksInRow; }
    void SetAttacksInRow(int attacks) { m_attacksInRow = attacks; }
    int64_t GetTutorProgress() const { return m_tutorProgress; }
    int64_t GetRegistrationTime() const { return m_registrationTime; }

    /// Reads "resource" and "starmoney"; whether one of them was there.
    bool ReadResourceMap(const JsonValue& value);
    const ResourceMap& GetResources() const { return m_resources; }
    int64_t GetResource(int id) const;
    /// How many of each unit type the player has.
    const std::map<int32_t, int32_t>& GetUnits() const { return m_units; }

    int64_t GetAllianceId() const { return m_allianceId; }
    void SetAllianceId(int64_t id) { m_allianceId = id; }
    std::shared_ptr<ClanInfo> GetClanInfo() const { return m_clanInfo; }
    /// Sets the alliance's id too.
    void SetClanInfo(std::shared_ptr<ClanInfo> clan);

    const std::vector<BoostInfo>& GetBoostInfos() const { return m_boostInfos; }
    /// Takes the list and hands the old one back in its place.
    void SetBoostInfos(std::vector<BoostInfo>& boosts) { m_boostInfos.swap(boosts); }

private:
    std::string m_id;
    int64_t m_experience = 0;
    int64_t m_level = 0;
    ResourceMap m_resources;
    std::map<int32_t, int32_t> m_units; // only positive counts
    std::string m_villageCaption;
    int64_t m_pvpScore = 0;
    int64_t m_protectionExpireTime = 0; // server time
    int m_attacksInRow = 0;
    int64_t m_tutorProgress = 0;
    int64_t m_allianceId = 0; // 0: none
    std::shared_ptr<ClanInfo> m_clanInfo;
    std::vector<BoostInfo> m_boostInfos;
    int64_t m_registrationTime = 0; // server time
};
