#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/mail/BattleMessage.h"
#include "game_logic/mail/MessageData.h"
#include "network/PushSubscriptions.h"
#include "network/Subscriptions.h"

#include <deque>
#include <set>

/// The player's mail box: the server's notices sorted by kind, what of them is unread, and collecting their rewards.
/// A collected message leaves its list at once. Ids are taken by value, as they may be a message's own.
class MessageManager
{
public:
    template <class Message>
    using List = std::vector<std::shared_ptr<Message>>;

    MessageManager(GameProtocol* protocol, network::IPushClient* pushClient);
    ~MessageManager();

    void GetNotices();
    /// Replaces all lists by the "notices" of an answer.
    void OnNotices(const JsonValue& answer);
    /// Something in the mail box has changed.
    Connectable<>& GetMailSignal() { return m_mailSignal; }

    // Counts

    /// What the home screen shows.
    int GetTotalUnreadCount();
    int GetUnreadDefenceMessagesCount() const { return m_unreadDefences; }
    /// How many gifts, rewards and news want the player's attention.
    int GetGiftMessagesCount() const;
    /// How many gifts, rewards and news there are.
    int GetGiftMessagesCountFull() const;

    // Battle reports, the newest first

    const List<BattleMessage>& GetDefenceMessages() const { return m_defences; }
    const List<BattleMessage>& GetAttackMessages() const { return m_attacks; }
    /// Null when there is none.
    BattleMessage* GetDefenceMessage(const std::string& id) const;
    void SetRevengeMassageState(const std::string& id, BattleMessage::RevengeState state);
    void MarkDefenceLogRead();
    void RemoveMessage(std::string id);
    /// Whether the player has shown a battle to his alliance since the start.
    bool IsReplayShared(const std::string& battleId) const { return m_sharedReplays.contains(battleId); }
    void SetReplayShared(const std::string& battleId);

    // News and messages of the support. What was read is remembered on the device.

    const List<GlobalNewsMessageData>& GetNewsMessages() const { return m_news; }
    /// Finds out anew which news the player may see.
    void CalcNewsMessages();
    void RemoveNewsMessageByIdent(std::string ident);
    bool IsReadNews(const std::string& ident) const { return m_readNews.contains(ident); }
    void SetReadNews(const std::string& ident);
    const List<FromSupportMessageData>& GetFromSupportMessages() const { return m_support; }
    bool IsReadSupport(const std::string& id) const { return m_readSupport.contains(id); }
    void SetReadSupport(const std::string& id);
    void MarkAsReadNotices(const std::vector<std::string>& ids);

    // Rewards that the server's answer brings; the support's gifts are among them

    const List<RewardMessageData>& GetRewardMessages() const { return m_rewards; }
    const List<RewardMessageData>& GetPromoRewardMessages() const { return m_promoRewards; }
    const List<BattlePassBankMessageData>& GetBattlePassBankMessages() const { return m_battlePassBank; }
    void FarmExpiringReward(std::string id);
    /// Reports all rewards that are being collected as refused. After a new login their answers won't come.
    void ForgetFarmed();
    /// The id of a collected message, and what it brought; nothing when the server has refused.
    Connectable<const std::string&, const std::vector<Gift>&>& GetExpiringRewardSignal() { return m_expiringReward; }

    // Rewards that the caller gives to the player

    const List<CrusadeRewardMessageData>& GetCrusadeRewardMessages() const { return m_crusadeRewards; }
    void FarmCrusadeReward(std::string id);
    const List<GiftMessageData>& GetGemRewardMessages() const { return m_gemRewards; }
    void RemoveGemRewardMessageById(std::string id);
    const List<GiftMessageData>& GetTopEventGiftMessages() const { return m_topEventGifts; }
    /// The server isn't told: the caller has marked it as read.
    void RemoveTopEventMessageById(std::string id);
    void RemoveLastEventMessage();

    // Rewards that come as artefacts

    const List<ClanQuestRewardMessageData>& GetClanQuestRewardMessages() const { return m_clanQuestRewards; }
    void FarmClanQuestReward(std::string id);
    void RemoveExpiredClanQuestRewardMessages();
    /// The first, or null.
    std::shared_ptr<ManaCompensation> GetManaCompensationMessage() const;
    void FarmManaCompensation(std::string id);

    // Leagues: the newest of each kind, or null

    const std::shared_ptr<LeagueSeasonResultMessageData>& GetSeasonResultMessage() const { return m_seasonResult; }
    const std::shared_ptr<LeagueChangeMessageData>& GetLeagueChangeMessage() const { return m_leagueChange; }
    void RemoveSeasonResultMessage() { Discard(m_seasonResult); }
    void RemoveLeagueChangeMessage() { Discard(m_leagueChange); }

private:
    void BattleMessagesFromJson(const JsonValue& answer);
    void GiftsFromJson(const JsonValue& answer);
    void SortNotice(const JsonValue& notice);
    void PushNewMessage(const JsonValue& notice);
    bool CheckFarmed(const JsonValue& answer);
    void OnFarmExpiringReward(const JsonValue& answer);
    void Farm(const std::string& id, const char* call, const char* ident);
    void RemoveNotices(const std::vector<std::string>& ids);

    template <class Message>
    std::shared_ptr<Message> ReadNewest(const JsonValue& answer, const char* type);
    template <class Message>
    void Replace(std::shared_ptr<Message>& held, const JsonValue& notice);
    template <class Message>
    void Discard(std::shared_ptr<Message>& held)
    {
        if (held)
            RemoveNotices({held->id});
        held = nullptr;
    }

    template <class Counts>
    int CountGifts(Counts counts) const;
    bool HasExpiring() const;
    /// Drops expired messages, once a second. True when nothing is left that can expire.
    bool DropExpired();

    void InitReadData();
    void FlushReadData();

    GameProtocol* m_protocol;

    List<BattleMessage> m_defences;
    List<BattleMessage> m_attacks;
    int m_unreadDefences = 0;
    std::set<std::string> m_sharedReplays;
    List<GiftMessageData> m_topEventGifts;
    List<GiftMessageData> m_gemRewards;
    List<GlobalNewsMessageData> m_activeNews;
    List<GlobalNewsMessageData> m_news; // the active news that this player may see
    List<ClanQuestRewardMessageData> m_clanQuestRewards;
    List<ManaCompensation> m_manaCompensations;
    List<RewardMessageData> m_rewards;
    List<CrusadeRewardMessageData> m_crusadeRewards;
    List<RewardMessageData> m_promoRewards;
    List<FromSupportMessageData> m_support;
    List<BattlePassBankMessageData> m_battlePassBank;
    std::shared_ptr<LeagueSeasonResultMessageData> m_seasonResult;
    std::shared_ptr<LeagueChangeMessageData> m_leagueChange;

    std::deque<std::string> m_farming; // expiring rewards in the order of the calls under way

    std::string m_readMarksPath; // empty until the game is ready
    std::set<std::string> m_readNews;
    std::set<std::string> m_readSupport;

    SafeSignal<> m_mailSignal; // windows open on it
    Signal<const std::string&, const std::vector<Gift>&> m_expiringReward;
    ScopedConnection m_gameReady;
    Subscriptions m_answers;
    PushSubscriptions m_pushes;
};

inline MessageManager& Mail()
{
    return *Sl::Get<MessageManager>();
}
