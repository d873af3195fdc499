/*
 * Copies small settings from the "rule" object of the design data into members, which the getters
 * then hand out. Loading reads the single values first and leaves the lists to a helper. The two
 * citizen rules keep only a condition's id, so their answers are worked out at each question and
 * can change without a reload.
 */
#include "game_logic/gamelib/RulesLib.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"

using JsonHelper::EnumerateArr;
using JsonHelper::GetValue;
using JsonHelper::ReadInt;
using JsonHelper::ReadString;

namespace Lib
{
void RulesLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& rule = GetValue(root, "rule");
    ReadInt(rule, "no_chinese_alert", m_noChineseAlertEnd);

    const JsonValue& lock = GetValue(rule, "presentationUILock");
    ReadInt(lock, "buidingId", m_presentationLockBuildingId); // spelled so in the data
    ReadInt(lock, "buildingLevel", m_presentationLockBuildingLevel);

    const JsonValue& offers = GetValue(rule, "special_offer");
    JsonHelper::ReadNumbers(offers, "types", m_specialOfferTypes);
    ReadInt(offers, "max_pages", m_maxSpecialOffersPages);

    m_citizenLock.FromJson(rule, "citizenLock");
    m_offerCitizen.FromJson(rule, "offerCitizen");
    // Any number but 0 turns it on.
    m_logPush = ReadInt<int>(GetValue(rule, "logPush")) != 0;

    const JsonValue& rename = GetValue(rule, "playerRename");
    ReadInt(rename, "starmoneyCost", m_renameCost);
    ReadInt(rename, "resourceId", m_renameResource);
    ReadString(rule, "lootboxUrl", m_lootboxUrl);
    ReadLists(rule);
}

void RulesLib::ReadLists(const JsonValue& rule)
{
    // Emptied first because emplace keeps an entry that is there: old names would otherwise
    // survive a reload with their old ids.
    m_copyVillages.clear();
    EnumerateArr(rule, "devUserAlias", [this](uint64_t, const JsonValue& alias) {
        std::string name;
        std::string id;
        // An alias needs both; of two with one name the first stays.
        if (ReadString(alias, "name", name) && ReadString(alias, "id", id))
            m_copyVillages.emplace(name, id);
    });

    m_rewardAssetByPromoId.clear();
    EnumerateArr(rule, "rewardAssetByPromoId", [this](uint64_t, const JsonValue& reward) {
        int32_t promoId = 0;
        std::string asset;
        // Here too both members are needed, and the first of a repeated id wins.
        if (ReadInt(reward, "promoId", promoId) && ReadString(reward, "asset", asset))
            m_rewardAssetByPromoId.emplace(promoId, asset);
    });

    EnumerateArr(rule, "giftEventContent", [this](uint64_t, const JsonValue& event) {
        GiftEventContent& content = m_giftEventContents[ReadInt<int32_t>(GetValue(event, "id"))];
        EnumerateArr(event, "text", [&](uint64_t, const JsonValue& text) { content.push_back(ReadString(text)); });
    });
}

const std::string& RulesLib::RewardAssetByPromoId(int32_t promoId) const
{
    // A found asset is a reference into the map, so a reload ends its life.
    return utils::FindOrDefault(m_rewardAssetByPromoId, promoId);
}

const RulesLib::GiftEventContent& RulesLib::GetGiftEventContent(int32_t eventId) const
{
    return utils::FindOrDefault(m_giftEventContents, eventId);
}
} // namespace Lib
