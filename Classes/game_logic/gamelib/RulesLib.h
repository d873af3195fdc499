#pragma once

#include "game_logic/gamelib/Requirements.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Lib
{
/// Small rules that belong to no other table.
class RulesLib
{
public:
    using GiftEventContent = std::vector<std::string>; // its texts

    void LoadFromJson(const JsonValue& root);

    int64_t GetNoChineseAlertEnd() const { return m_noChineseAlertEnd; }
    /// The building, and its level, that unlocks the presentations.
    int32_t GetPresentationUILockBuildingId() const { return m_presentationLockBuildingId; }
    int32_t GetPesentationUILockBuildingLevel() const { return m_presentationLockBuildingLevel; }
    const std::vector<int32_t>& GetSpecialOfferTypes() const { return m_specialOfferTypes; }
    int32_t GetMaxSpecialOffersPages() const { return m_maxSpecialOffersPages; }
    bool AreCitizensUnlocked() const { return m_citizenLock.MeetsRequirements(); }
    bool IsOfferCitizenEnabled() const { return m_offerCitizen.MeetsRequirements(); }
    /// Whether the server is told of received pushes.
    bool IsLogPush() const { return m_logPush; }
    /// User ids by the names that developers give them.
    const std::map<std::string, std::string>& GetCopyVillages() const { return m_copyVillages; }
    /// Empty for unknown ids.
    const std::string& RewardAssetByPromoId(int32_t promoId) const;
    int32_t GetRenameCost() const { return m_renameCost; }
    int32_t GetRenameResource() const { return m_renameResource; }
    /// Empty for unknown ids.
    const GiftEventContent& GetGiftEventContent(int32_t eventId) const;
    const std::string& GetLootboxUrl() const { return m_lootboxUrl; }

private:
    void ReadLists(const JsonValue& rule);

    int64_t m_noChineseAlertEnd = 0;
    int32_t m_renameCost = 0;
    int32_t m_renameResource = -1;
    int32_t m_presentationLockBuildingId = 0;
    int32_t m_presentationLockBuildingLevel = 0;
    std::vector<int32_t> m_specialOfferTypes;
    int32_t m_maxSpecialOffersPages = 10;
    JsonRequirements m_citizenLock;
    JsonRequirements m_offerCitizen;
    std::map<int32_t, std::string> m_rewardAssetByPromoId;
    std::map<int32_t, GiftEventContent> m_giftEventContents;
    std::string m_lootboxUrl;
    bool m_logPush = false;
    std::map<std::string, std::string> m_copyVillages;
};
} // namespace Lib
