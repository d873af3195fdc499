#pragma once

#include "game_logic/economy/Gift.h"
#include "game_logic/mail/MessageTypes.h"

#include <memory>

class GiftMessageData;
struct ClanQuestRewardMessageData;
struct CrusadeRewardMessageData;
struct FriendData;
struct FromSupportMessageData;
struct GlobalNewsMessageData;
struct IMessageData;
struct LeagueSeasonResultMessageData;
struct RewardMessageData;

/// Tells the kinds of messages apart. Kinds without a Visit of their own come as IMessageData.
struct IMessageDataVisitor
{
    virtual ~IMessageDataVisitor() = default;
    virtual void Visit(IMessageData&) {}
    virtual void Visit(GiftMessageData&) {}
    virtual void Visit(GlobalNewsMessageData&) {}
    virtual void Visit(ClanQuestRewardMessageData&) {}
    virtual void Visit(LeagueSeasonResultMessageData&) {}
    virtual void Visit(RewardMessageData&) {}
    virtual void Visit(CrusadeRewardMessageData&) {}
    virtual void Visit(FromSupportMessageData&) {}
};

/// A message of the mail that is no battle report. Each kind reads a whole notice; times are server times.
struct IMessageData
{
    virtual ~IMessageData() = default;
    virtual void AcceptVisitor(IMessageDataVisitor* visitor) = 0;
    /// Whether it still wants the player's attention.
    virtual bool IsImportant() const { return true; }

    std::string id;
    int64_t time = 0;
    int64_t expireTime = 0;

protected:
    /// Reads what all kinds of messages have, and gives the notice's body.
    const JsonValue& ReadEnvelope(const JsonValue& notice);
};

/// Points at an item of the news for a while.
struct GlobalNewsMessageData final : IMessageData
{
    void FromJson(const JsonValue& notice);
    void AcceptVisitor(IMessageDataVisitor* visitor) override { visitor->Visit(*this); }
    bool IsImportant() const override;

    std::string ident;
    std::string state;
    int64_t start = 0;
    int64_t end = 0;
};

/// A chest of the alliance's daily quest. Its id is that of the chest won.
struct ClanQuestRewardMessageData final : IMessageData
{
    void FromJson(const JsonValue& notice);
    void AcceptVisitor(IMessageDataVisitor* visitor) override { visitor->Visit(*this); }

    int32_t chestId = 0;
};

struct ManaCompensation final : IMessageData
{
    /// False without an id or an artefact.
    bool FromJson(const JsonValue& notice);
    void AcceptVisitor(IMessageDataVisitor* visitor) override { visitor->Visit(*this); }

    int32_t artefactId = 0;
    std::string titleIdent;
    std::string descriptionIdent;
    int64_t mana = 0;
};

/// A reward of which the player learns when it is collected.
struct RewardMessageData final : IMessageData
{
    enum class RewardType : int32_t
    {
        Promo,
        TopEvent,
        FairTournament
    };

    /// Reads a promotion's reward. False without an id, or when the design data has no picture for it.
    bool FromJson(const JsonValue& notice);
    /// Reads a tournament's reward. False without an id.
    bool FromJson(const JsonValue& notice, RewardType type);
    void AcceptVisitor(IMessageDataVisitor* visitor) override { visitor->Visit(*this); }
    bool IsImportant() const override;

    RewardType rewardType = RewardType::Promo;
    std::string rewardAsset;
    int64_t farmStart = 0; // from when on it can be collected
    int32_t promoId = 0;
};

struct LeagueSeasonResultMessageData final : IMessageData
{
    void FromJson(const JsonValue& notice);
    void AcceptVisitor(IMessageDataVisitor* visitor) override { visitor->Visit(*this); }

    int32_t leagueTypeId = 0;
    int32_t place = 0;
    CostPair reward;
    std::string season;
};

struct LeagueChangeMessageData final : IMessageData
{
    void FromJson(const JsonValue& notice);
    void AcceptVisitor(IMessageDataVisitor* visitor) override { visitor->Visit(*this); }

    int32_t fromTypeId = 0;
    int32_t currentTypeId = 0;
};

struct CrusadeRewardMessageData final : IMessageData
{
    void FromJson(const JsonValue& notice);
    void AcceptVisitor(IMessageDataVisitor* visitor) override { visitor->Visit(*this); }

    int32_t place = 0;
    int32_t rewardAmount = 0;
    int32_t rewardIcon = 0;
};

struct FromSupportMessageData final : IMessageData
{
    void FromJson(const JsonValue& notice);
    void AcceptVisitor(IMessageDataVisitor* visitor) override { visitor->Visit(*this); }
    bool IsImportant() const override;

    std::string locale; // the key of its text
    int32_t ticketId = 0;
    std::vector<Gift> rewards;
};

/// What was left in the bank of a battle pass. The mail's views don't show it.
struct BattlePassBankMessageData final : IMessageData
{
    void FromJson(const JsonValue& notice);
    void AcceptVisitor(IMessageDataVisitor*) override {}

    std::vector<Gift> rewards;
};

/// A gift of a top event, or of premium currency.
class GiftMessageData final : public IMessageData
{
public:
    /// Appends the notices of one type in an array of the root; whether there was one.
    static bool ReadGiftMessages(std::vector<std::shared_ptr<GiftMessageData>>& messages, std::string_view arrayName,
                                 std::string_view type, const JsonValue& root);

    void FromJson(const JsonValue& notice);
    void AcceptVisitor(IMessageDataVisitor* visitor) override { visitor->Visit(*this); }

    const std::string& GetMessageId() const { return id; }
    const std::string& GetSenderId() const;
    /// Null when the notice has none, like the reward.
    const FriendData* GetFriendData() const { return m_friendData.get(); }
    const std::vector<Gift>* GetReward() const { return m_reward.get(); }
    bool NeedFarm() const { return m_needFarm; }

private:
    std::string m_senderId;
    std::shared_ptr<FriendData> m_friendData;
    std::shared_ptr<std::vector<Gift>> m_reward;
    bool m_needFarm = true;
};

/// Takes a copy of a message when it is news.
struct GlobalNewsVisitor final : IMessageDataVisitor
{
    using IMessageDataVisitor::Visit;
    void Visit(GlobalNewsMessageData& visited) override { news = visited; }

    GlobalNewsMessageData news;
};

/// A message as the mail's views list it.
class IMessage
{
public:
    virtual ~IMessage() = default;
    virtual const std::string& GetId() const = 0;
    virtual const std::string& GetType() const = 0;
    virtual IMessageData* GetData() const = 0;
};

class MessageBase final : public IMessage
{
public:
    MessageBase(std::string id, std::string type, std::shared_ptr<IMessageData> data)
        : m_id(std::move(id)),
          m_type(std::move(type)),
          m_data(std::move(data))
    {
    }

    const std::string& GetId() const override { return m_id; }
    const std::string& GetType() const override { return m_type; }
    IMessageData* GetData() const override { return m_data.get(); }

private:
    std::string m_id;
    std::string m_type;
    std::shared_ptr<IMessageData> m_data;
};
