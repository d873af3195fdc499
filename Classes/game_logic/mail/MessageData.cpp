/*
 * Fills each kind of mail message from its JSON notice and tells which ones still want attention.
 * Each FromJson goes through ReadEnvelope, which reads the common fields and hands back the body
 * for the fields of that kind. Where a FromJson gives a bool, false means that the message lacks
 * something it can't do without or is of the wrong type. Whether news or support messages were
 * read is asked of Mail(), not kept in the message.
 */
#include "game_logic/mail/MessageData.h"

#include "Crusade/CrusadeLib.h"
#include "account/FriendData.h"
#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "game_logic/mail/MessageManager.h"

using namespace JsonHelper;

// The result belongs to the notice, so it must not be used after the notice is gone.
const JsonValue& IMessageData::ReadEnvelope(const JsonValue& notice)
{
    ReadString(notice, "id", id);
    ReadInt(notice, "ts", time);
    ReadInt(notice, "expireTimestamp", expireTime);
    return GetValue(notice, "body");
}

void GlobalNewsMessageData::FromJson(const JsonValue& notice)
{
    const JsonValue& body = ReadEnvelope(notice);
    ReadString(body, "ident", ident);
    ReadString(body, "state", state);
    ReadInt(body, "timestampStart", start);
    ReadInt(body, "timestampEnd", end);
}

bool GlobalNewsMessageData::IsImportant() const
{
    // News are known by their ident, so a second notice with the same ident counts as read too.
    // The time from start to end plays no part here.
    return !Mail().IsReadNews(ident);
}

void ClanQuestRewardMessageData::FromJson(const JsonValue& notice)
{
    // The body is treated as a notice of its own: id, ts and expireTimestamp come from it, and
    // chestId lies beside them. What ReadEnvelope gives back isn't needed.
    const JsonValue& body = GetValue(notice, "body");
    ReadEnvelope(body); // this kind has its own in there
    ReadInt(body, "chestId", chestId);
}

bool ManaCompensation::FromJson(const JsonValue& notice)
{
    const JsonValue& body = ReadEnvelope(notice);
    const JsonValue& reason = GetValue(body, "reason");
    ReadString(GetValue(reason, "title"), "ident", titleIdent);
    ReadString(GetValue(reason, "description"), "ident", descriptionIdent);
    ReadInt(GetValue(reason, "additional"), "mana", mana);
    EnumerateArr(GetValue(body, "reward"), "artefact",
                 [this](uint64_t, const JsonValue& artefact) { return ReadInt(artefact, "id", artefactId); });
    // An artefactId that is still 0 means that the reward named no artefact.
    return artefactId >= 1 && !id.empty();
}

bool RewardMessageData::FromJson(const JsonValue& notice)
{
    const JsonValue& body = ReadEnvelope(notice);
    ReadInt(body, "farmStart", farmStart);
    const std::string type = MessageTypes::Of(notice);
    if (!QX_ASSERT(type == MessageTypes::MESSAGE_TYPE_PROMO_REWARD, "bad reward message type: %s.", type.c_str()))
        return false;
    rewardType = RewardType::Promo;
    ReadInt(body, "promoId", promoId);
    rewardAsset = Lib::Loc::Get<Lib::RulesLib>()->RewardAssetByPromoId(promoId);
    return !id.empty() && !rewardAsset.empty();
}

bool RewardMessageData::FromJson(const JsonValue& notice, RewardType type)
{
    // Takes nothing from the body, so farmStart keeps its 0 and rewardAsset stays empty.
    ReadEnvelope(notice);
    rewardType = type;
    return !id.empty();
}

bool RewardMessageData::IsImportant() const
{
    // Quiet until the reward can be collected: with 1 or more left to farmStart it isn't important
    // yet.
    return gc()->GetTimeLeft(farmStart) < 1;
}

void LeagueSeasonResultMessageData::FromJson(const JsonValue& notice)
{
    const JsonValue& body = ReadEnvelope(notice);
    ReadInt(body, "leagueTypeId", leagueTypeId);
    ReadInt(body, "place", place);
    ReadString(body, "season", season);
    reward.FromJson(body, "reward");
}

void LeagueChangeMessageData::FromJson(const JsonValue& notice)
{
    const JsonValue& body = ReadEnvelope(notice);
    ReadInt(body, "fromTypeId", fromTypeId);
    ReadInt(body, "currentTypeId", currentTypeId);
}

void CrusadeRewardMessageData::FromJson(const JsonValue& notice)
{
    const JsonValue& body = ReadEnvelope(notice);
    // The place and the icon lie in "data", the reward beside it in the body.
    ReadInt(GetValue(body, "data"), "place", place);
    ReadInt(GetValue(body, "data"), "rewardIcon", rewardIcon);
    rewardAmount = Lib::CrusadeLib::ReadRewardAmount(body, "reward");
}

void FromSupportMessageData::FromJson(const JsonValue& notice)
{
    const JsonValue& body = ReadEnvelope(notice);
    ReadString(body, "locale", locale);
    ReadInt(body, "ticketId", ticketId);
    ReadRewardData(body, "reward", rewards, false);
}

bool FromSupportMessageData::IsImportant() const
{
    // Unlike news, these are told apart by the id of the message.
    return !Mail().IsReadSupport(id);
}

void BattlePassBankMessageData::FromJson(const JsonValue& notice)
{
    ReadRewardData(ReadEnvelope(notice), "reward", rewards, false);
}

bool GiftMessageData::ReadGiftMessages(std::vector<std::shared_ptr<GiftMessageData>>& messages,
                                       std::string_view arrayName, std::string_view type, const JsonValue& root)
{
    // The list may hold messages already, so its growth is what counts: 3 before and 2 matches
    // give 5 > 3, hence true.
    const size_t before = messages.size();
    EnumerateArr(root, arrayName, [&](uint64_t, const JsonValue& notice) {
        if (MessageTypes::Is(notice, type))
            messages.emplace_back(std::make_shared<GiftMessageData>())->FromJson(notice);
    });
    return messages.size() > before;
}

void GiftMessageData::FromJson(const JsonValue& notice)
{
    const JsonValue& body = ReadEnvelope(notice);
    ReadString(notice, "fromUserId", m_senderId);
    // Without a body m_needFarm keeps its default, true.
    if (HasValue(notice, "body"))
        ReadBool(body, "needFarm", m_needFarm);
    DoForVal(body, "userInfo", [this](const JsonValue& user) {
        m_friendData = std::make_shared<FriendData>();
        m_friendData->FromJson(user);
    });
    DoForVal(body, "reward", [this](const JsonValue& reward) {
        m_reward = std::make_shared<std::vector<Gift>>();
        ReadRewardData(reward, *m_reward, false);
    });
}

const std::string& GiftMessageData::GetSenderId() const
{
    // Falls back on the id from "userInfo" when the notice has no "fromUserId"; with neither it is
    // empty.
    return m_senderId.empty() && m_friendData ? m_friendData->id : m_senderId;
}
