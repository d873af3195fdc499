#pragma once

#include "game_logic/economy/Gift.h"

#include <memory>
#include <set>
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

/// Hands the levels of units and spells in an array to their managers.
void ReadResearchMap(const JsonValue& value, std::string_view name);
/// Replaces the set by the numbers of an array.
void ReadBoostResearchSet(std::set<int32_t>& ids, const JsonValue& value, std::string_view name);
void LogResourceMap(const ResourceMap& resources);

/// The player's own state as the server reports it. It signals nothing: whoever changes it announces the change.
/// Copies share the alliance's record. Moments are in server time.
class GameInfo
{
public:
    /// Reads the "user" of the player's self info.
    void FromJson(const JsonValue& answer);

    const std::string& GetId() const { return m_id; }
    int64_t GetExperience() const { return m_experience; }
    /// The level follows.
    void SetExperience(int64_t experience);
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
    /// 0 when unknown.
    int64_t GetLastPaymentTime() const { return m_lastPaymentTime; }

    // Resources

    /// Reads "resource", "starmoney" and "battlePassResource"; whether one of the first two was there.
    bool ReadResourceMap(const JsonValue& value);
    const ResourceMap& GetResources() const { return m_resources; }
    int64_t GetResource(int id) const;
    int64_t GetStarMoney() const { return GetResource(c_resourceStarMoney); }
    void SetResource(int id, int64_t amount) { m_resources[id] = amount; }
    void SetStarMoney(int64_t amount) { SetResource(c_resourceStarMoney, amount); }
    /// A negative amount counts as spent for the perk tasks. What is held may fall below 0.
    void AddResource(int id, int64_t amount);
    void AddResources(const ResourceMap& resources);
    void RemoveResources(const ResourceMap& resources);
    /// Whether all of it is held.
    bool CheckResources(const ResourceMap& cost) const;

    // Units

    /// How many of each unit type the player has.
    const std::map<int32_t, int32_t>& GetUnits() const { return m_units; }
    void SetUnits(const std::map<int32_t, int32_t>& units);
    /// A negative count takes units away.
    void AddUnits(int unitId, int count);
    /// The housing that the units fill.
    int GetUnitSlots() const { return m_unitSlots; }
    void SetUnitSlots(int slots) { m_unitSlots = slots; }
    void UpdateUnitSlots();

    // Alliance

    int64_t GetAllianceId() const { return m_allianceId; }
    void SetAllianceId(int64_t id) { m_allianceId = id; }
    bool IsInClan() const { return m_allianceId != 0 && m_clanInfo; }
    std::shared_ptr<ClanInfo> GetClanInfo() const { return m_clanInfo; }
    std::shared_ptr<ClanInfo>& GetClanInfoForEdit() { return m_clanInfo; }
    /// Sets the alliance's id too.
    void SetClanInfo(std::shared_ptr<ClanInfo> clan);
    /// Puts the best members first and returns the record.
    std::shared_ptr<ClanInfo> SortClanInfoByPvpScore();

    // Boosts

    const std::vector<BoostInfo>& GetBoostInfos() const { return m_boostInfos; }
    /// Takes the list and hands the old one back in its place.
    void SetBoostInfos(std::vector<BoostInfo>& boosts) { m_boostInfos.swap(boosts); }
    const std::set<int32_t>& GetBoostResearchSet() const { return m_boostResearchSet; }

private:
    void ReadUnits(const JsonValue& user);

    std::string m_id;
    int64_t m_experience = 0;
    int64_t m_level = 0;
    ResourceMap m_resources;
    std::set<int32_t> m_boostResearchSet;
    std::string m_villageCaption;
    int64_t m_pvpScore = 0;
    int64_t m_protectionExpireTime = 0;
    int m_attacksInRow = 0;
    int64_t m_tutorProgress = 0;
    std::map<int32_t, int32_t> m_units; // only positive counts
    int m_unitSlots = 0;
    int64_t m_allianceId = 0; // 0: none
    std::shared_ptr<ClanInfo> m_clanInfo;
    std::vector<BoostInfo> m_boostInfos;
    int64_t m_registrationTime = 0;
    int64_t m_lastPaymentTime = 0;
};
