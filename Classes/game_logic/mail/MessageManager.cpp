/*
 * Keeps the player's notices in one list per kind and turns the player's actions on them into
 * server requests. Lists are filled by OnNotices, which rebuilds them from a whole answer, and by
 * PushNewMessage, which adds or replaces a single notice. Collecting takes a message out first and
 * then sends the request; for expiring rewards m_farming remembers the ids until
 * OnFarmExpiringReward gets the answers, so that a list arriving in between can't bring them back.
 * Most changes end in m_mailSignal, on which listeners read the lists again. Read marks live in a
 * file whose path is known only after InitReadData has run.
 */
#include "game_logic/mail/MessageManager.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "common/utils/files/FileHelper.h"
#include "common/utils/files/FileWrapper.h"
#include "engine/files/Files.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/leagues/CitadelTournamentManager.h"
#include "game_logic/mail/UpdateNewsManager.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "network/GameProtocol.h"
#include "schemas/rewards_generated.h"
#include "top_event/TopEventManager.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"
#include "utils/ResourceSprites.h"

#include <algorithm>

using namespace JsonHelper;
using namespace MessageTypes;

namespace
{
constexpr const char* c_getNotices = "getNotices";
constexpr const char* c_markAsRead = "markAsReadNotices";
constexpr const char* c_farmExpiring = "farmExpiringReward";
constexpr const char* c_farmNotice = "noticeFarmReward";
constexpr const char* c_expiryTimer = "low_update";

template <class Message>
using List = MessageManager::List<Message>;

/// Null when the kind's reader refuses the notice.
template <class Message, class... Extra>
std::shared_ptr<Message> Read(const JsonValue& notice, Extra... extra)
{
    auto message = std::make_shared<Message>();
    // Some kinds have a FromJson that returns nothing and can't refuse, others return whether the
    // notice is usable. The choice is made at compile time, so one Read serves both.
    if constexpr (std::is_void_v<decltype(message->FromJson(notice, extra...))>)
        message->FromJson(notice, extra...);
    else if (!message->FromJson(notice, extra...))
        return nullptr;
    return message;
}

bool IsAhead(int64_t time)
{
    // A whole unit must be left for a message to be let in, while EraseExpired drops only below
    // zero. With 1 left a notice is admitted, with 0 it isn't admitted but one already held stays,
    // and with -1 it is dropped.
    return gc()->GetTimeLeft(time) >= 1;
}

template <class Message, class... Extra>
void AddUnlessExpired(List<Message>& list, const JsonValue& notice, Extra... extra)
{
    // The null check has to come before the expiry check, as a refused notice has no expireTime to
    // look at.
    if (auto message = Read<Message>(notice, extra...); message && IsAhead(message->expireTime))
        list.push_back(std::move(message));
}

template <class Message>
size_t EraseExpired(List<Message>& list)
{
    return std::erase_if(list, [](const auto& message) { return gc()->GetTimeLeft(message->expireTime) < 0; });
}

/// Takes the messages with an id out of a list. The first of them, or null.
template <class Message>
std::shared_ptr<Message> Take(List<Message>& list, const std::string& id)
{
    const auto found = std::ranges::find(list, id, &Message::id);
    // The pointer is copied out before the erase, which keeps the message alive for the caller.
    // The erase then goes through the whole list, so duplicates of the id leave together with the
    // first one.
    auto message = found != list.end() ? *found : nullptr;
    std::erase_if(list, [&](const auto& other) { return other->id == id; });
    return message;
}

bool HasText(const std::string& key)
{
    const std::string& text = tr(key);
    // A text equal to its own key counts as missing, just like an empty one. The assert's result
    // is passed on, so the caller can leave the message out.
    return QX_ASSERT(!text.empty() && text != key, "Message with unknown locale '%s'", key.c_str());
}

void ReportOldGift()
{
    QX_ASSERT(false, "What this reward is for (MESSAGE_TYPE_TOPEVENT_OLD)?");
}

bool GoesIntoCart(const Gift& gift)
{
    return gift.type == Lib::RewardType::Resource && IsBasicResource(gift.id);
}
} // namespace

MessageManager::MessageManager(GameProtocol* protocol, network::IPushClient* pushClient)
    : m_protocol(protocol),
      m_gameReady(EventBus::Instance()->m_gameReady.Connect([this] { InitReadData(); })),
      m_answers(protocol),
      m_pushes(pushClient)
{
    // The notice itself isn't in the answer to a read mark, so listeners are merely told to look
    // again. The farm calls have two handlers: c_farmExpiring works through m_farming,
    // c_farmNotice only looks for a refusal.
    m_answers.Add(c_markAsRead, [this](const JsonValue&) { m_mailSignal.Call(); });
    m_answers.Add(c_farmExpiring, this, &MessageManager::OnFarmExpiringReward);
    m_answers.Add(c_farmNotice, [this](const JsonValue& answer) { CheckFarmed(answer); });
    m_answers.Add(c_getNotices, this, &MessageManager::OnNotices);
    m_pushes.Add("user.notice.new", this, &MessageManager::PushNewMessage);
}

MessageManager::~MessageManager()
{
    // The timer's callback holds a plain pointer to this object and must not outlive it.
    Unschedule(c_expiryTimer, this);
}

// Reading notices

void MessageManager::GetNotices()
{
    LoggerDoLog(ILogger::Info, "MessageManager", "MessageManager::GetNotices");
    m_protocol->AddRequestToBatch(c_getNotices, c_getNotices, false);
}

void MessageManager::OnNotices(const JsonValue& answer)
{
    BattleMessagesFromJson(answer);
    GiftsFromJson(answer);
    TopEvent().ReadTournamentRewards(answer);
    Sl::Get<CitadelTournamentManager>()->ReadTournamentRewards(answer);

    // Lists that SortNotice fills are emptied here, since it only appends. Battle reports and
    // gifts were cleared by their own readers above, and m_news is rebuilt by CalcNewsMessages. A
    // new kind in SortNotice needs its list here too, or each answer would double its messages.
    [](auto&... lists) { (lists.clear(), ...); }(m_activeNews, m_clanQuestRewards, m_manaCompensations, m_rewards,
                                                 m_crusadeRewards, m_promoRewards, m_support, m_battlePassBank);
    EnumerateArr(answer, "notices", [this](uint64_t, const JsonValue& notice) {
        // The list may be older than the call that collects one of them.
        if (std::string id; !ReadString(notice, "id", id) || std::ranges::count(m_farming, id) == 0)
            SortNotice(notice);
    });
    m_seasonResult = ReadNewest<LeagueSeasonResultMessageData>(answer, NOTICE_TYPE_LEAGUE_SEASON_RESULT);
    m_leagueChange = ReadNewest<LeagueChangeMessageData>(answer, NOTICE_TYPE_LEAGUE_CHANGE);
    // Has to follow the sorting, because m_news is a filtered copy of m_activeNews.
    CalcNewsMessages();

    // The timer ends itself once DropExpired returns true, so every new list has to start it again
    // if it holds something that can expire. Pushes needn't do so: they touch only gifts and
    // league messages, which the timer doesn't watch.
    if (HasExpiring())
        ScheduleUntil([this](float) { return DropExpired(); }, this, 1, 0, c_expiryTimer);
    m_mailSignal.Call();
}

void MessageManager::BattleMessagesFromJson(const JsonValue& answer)
{
    m_defences.clear();
    m_attacks.clear();
    EnumerateArr(answer, "notices", [this](uint64_t, const JsonValue& notice) {
        const bool isDefence = Is(notice, MESSAGE_TYPE_DEFENCE_LOG);
        std::string id;
        ReadString(notice, "battleId", id);
        // A report needs a battle id that reads as a positive number; others are skipped, whatever
        // their type.
        if ((isDefence || Is(notice, MESSAGE_TYPE_ATTACK_LOG)) && utils::string::toNumber<int64_t>(id) > 0)
            (isDefence ? m_defences : m_attacks).push_back(std::make_shared<BattleMessage>(id, notice));
    });
    for (List<BattleMessage>* reports : {&m_defences, &m_attacks})
        std::ranges::sort(*reports, std::greater(), &BattleMessage::GetTime);

    // Reports later than the stored time are unread. With 1000 stored and reports from 1200, 1000
    // and 900, only the first counts. Without a stored time the limit is 0.
    const int64_t seen = UserSettings().GetIntSetting(UserSettingKeys::DefenceMailRead, 0);
    m_unreadDefences =
        int(std::ranges::count_if(m_defences, [&](const auto& report) { return report->GetTime() > seen; }));
}

void MessageManager::GiftsFromJson(const JsonValue& answer)
{
    m_topEventGifts.clear();
    if (GiftMessageData::ReadGiftMessages(m_topEventGifts, "notices", MESSAGE_TYPE_TOPEVENT_OLD, answer))
        ReportOldGift();
    m_gemRewards.clear();
    GiftMessageData::ReadGiftMessages(m_gemRewards, "notices", MESSAGE_TYPE_GEM_REWARD, answer);
    // Gifts that need no collecting are dropped here, and PushNewMessage applies the same test to
    // a pushed one.
    std::erase_if(m_gemRewards, [](const auto& gift) { return !gift->NeedFarm(); });
}

void MessageManager::SortNotice(const JsonValue& notice)
{
    using RewardType = RewardMessageData::RewardType;
    std::string type = MessageTypes::Of(notice);
    // The old type is reported by the assert and then handled as the current one, so its reward
    // still reaches m_rewards.
    if (!QX_ASSERT(type != MESSAGE_TYPE_TOPEVENT_RESULT_OLD,
                   "What this reward is for (MESSAGE_TYPE_TOPEVENT_RESULT_OLD)?"))
        type = MESSAGE_TYPE_TOPEVENT_RESULT;

    if (type == NOTICE_TYPE_GLOBAL_NEWS)
    {
        // News must have started and not yet ended. This is checked only on arrival: the timer
        // leaves m_activeNews alone, so news that ends later stays until the next list.
        if (auto news = Read<GlobalNewsMessageData>(notice); gc()->GetTimeLeft(news->start) < 0 && IsAhead(news->end))
            m_activeNews.push_back(std::move(news));
    }
    else if (type == MESSAGE_TYPE_FROM_SUPPORT)
    {
        // Expiry is tested first, so a missing text is reported only for a letter that would
        // otherwise be shown.
        if (auto letter = Read<FromSupportMessageData>(notice); IsAhead(letter->expireTime) && HasText(letter->locale))
            m_support.push_back(std::move(letter));
    }
    else if (type == MESSAGE_TYPE_CLAN_QUEST_REWARD)
        AddUnlessExpired(m_clanQuestRewards, notice);
    else if (type == MESSAGE_TYPE_MANA_COMPENSATION)
        AddUnlessExpired(m_manaCompensations, notice);
    else if (type == MESSAGE_TYPE_TOPEVENT_RESULT)
        AddUnlessExpired(m_rewards, notice, RewardType::TopEvent);
    else if (type == MESSAGE_TYPE_FAIR_TOURNAMENT_RESULT)
        AddUnlessExpired(m_rewards, notice, RewardType::FairTournament);
    else if (type == MESSAGE_TYPE_PROMO_REWARD)
        AddUnlessExpired(m_promoRewards, notice);
    else if (type == MESSAGE_TYPE_BATTLEPASS_BANK)
        AddUnlessExpired(m_battlePassBank, notice);
    else if (type == MESSAGE_TYPE_CRUSADE_RESULT)
        m_crusadeRewards.push_back(Read<CrusadeRewardMessageData>(notice));
}

/// Null when it has expired. All others of the type are removed on the server.
template <class Message>
std::shared_ptr<Message> MessageManager::ReadNewest(const JsonValue& answer, const char* type)
{
    List<Message> messages;
    EnumerateArr(answer, "notices", [&](uint64_t, const JsonValue& notice) {
        if (Is(notice, type))
            messages.push_back(Read<Message>(notice));
    });
    std::ranges::sort(messages, std::greater(), &Message::time);
    // Only the very newest is considered. With times 30, 20 and 10, a valid 30 is returned and the
    // other two are removed. If 30 has expired the result is null and all three are removed, even
    // if 20 were still valid.
    auto newest = !messages.empty() && IsAhead(messages.front()->expireTime) ? messages.front() : nullptr;

    std::vector<std::string> outdated;
    for (const auto& message : messages)
    {
        if (message != newest)
            outdated.push_back(message->id);
    }
    if (!outdated.empty())
        RemoveNotices(outdated);
    return newest;
}

// A push may come after the list that already holds its notice. Kinds that aren't named here wait for the next list.
void MessageManager::PushNewMessage(const JsonValue& notice)
{
    const std::string type = MessageTypes::Of(notice);
    if (type == NOTICE_TYPE_LEAGUE_SEASON_RESULT)
        return Replace(m_seasonResult, notice);
    if (type == NOTICE_TYPE_LEAGUE_CHANGE)
        return Replace(m_leagueChange, notice);
    if (type != MESSAGE_TYPE_TOPEVENT_OLD && type != MESSAGE_TYPE_GEM_REWARD)
        return;

    const auto gift = Read<GiftMessageData>(notice);
    if (gift->id.empty())
        return LoggerDoLog(ILogger::Warning, "MessageManager", "gift without an id, dropped");
    if (!gift->NeedFarm())
        return;
    if (type == MESSAGE_TYPE_TOPEVENT_OLD)
        ReportOldGift();
    List<GiftMessageData>& gifts = type == MESSAGE_TYPE_GEM_REWARD ? m_gemRewards : m_topEventGifts;
    // Taking out a held gift with the same id first keeps the list free of duplicates. The new one
    // goes to the end, where RemoveLastEventMessage looks.
    Take(gifts, gift->id);
    gifts.push_back(gift);
    m_mailSignal.Call();
}

template <class Message>
void MessageManager::Replace(std::shared_ptr<Message>& held, const JsonValue& notice)
{
    auto message = Read<Message>(notice);
    // The same notice again changes nothing. Without this check Discard would remove from the
    // server the very notice that is about to be held.
    if (held && held->id == message->id)
        return;
    Discard(held);
    held = std::move(message);
    m_mailSignal.Call();
}

bool MessageManager::HasExpiring() const
{
    // These must be the same lists that DropExpired goes through. One missing here could end the
    // timer while its messages still wait to expire; one missing there could keep it running for
    // nothing.
    return !m_clanQuestRewards.empty() || !m_promoRewards.empty() || !m_rewards.empty() || !m_support.empty() ||
           !m_battlePassBank.empty();
}

bool MessageManager::DropExpired()
{
    // The sum makes sure that every list is cleaned. Joined by a logical or, the first list that
    // drops something would keep the rest from being looked at.
    const size_t dropped = EraseExpired(m_clanQuestRewards) + EraseExpired(m_promoRewards) + EraseExpired(m_rewards) +
                           EraseExpired(m_support) + EraseExpired(m_battlePassBank);
    if (dropped > 0)
        m_mailSignal.Call();
    return !HasExpiring();
}

// Counts

template <class Counts>
int MessageManager::CountGifts(Counts counts) const
{
    // The lists are passed as a pack because their message types differ, and the fold adds up one
    // count per list. Two matching gem rewards and one matching letter give 3. News is counted
    // from m_news, so what the player may not see doesn't count.
    return [&](const auto&... lists) {
        return int((std::ranges::count_if(lists, counts) + ...));
    }(m_crusadeRewards, m_clanQuestRewards, m_news, m_gemRewards, m_topEventGifts, m_promoRewards, m_rewards,
           m_support);
}

int MessageManager::GetGiftMessagesCount() const
{
    return CountGifts([](const auto& message) { return message->IsImportant(); });
}

int MessageManager::GetGiftMessagesCountFull() const
{
    return CountGifts([](const auto&) { return true; });
}

int MessageManager::GetTotalUnreadCount()
{
    // Whether news meets its requirements can change between two lists, so the filter runs again
    // before counting.
    CalcNewsMessages();
    return m_unreadDefences + GetGiftMessagesCount();
}

// Battle reports

BattleMessage* MessageManager::GetDefenceMessage(const std::string& id) const
{
    const auto found = std::ranges::find(m_defences, id, &BattleMessage::GetId);
    // The list keeps ownership. The pointer is good only until the report is removed or the next
    // answer rebuilds the list.
    return found != m_defences.end() ? found->get() : nullptr;
}

void MessageManager::SetRevengeMassageState(const std::string& id, BattleMessage::RevengeState state)
{
    BattleMessage* report = GetDefenceMessage(id);
    if (!report)
        return;
    report->SetRevengeState(state);
    m_mailSignal.Call();
}

void MessageManager::MarkDefenceLogRead()
{
    // Resets the counter and tests its former value in one step, so opening the log again neither
    // writes the setting nor signals.
    if (std::exchange(m_unreadDefences, 0) == 0)
        return;
    UserSettings().SetSetting(UserSettingKeys::DefenceMailRead, gc()->GetTime(0));
    m_mailSignal.Call();
}

void MessageManager::RemoveMessage(std::string id)
{
    const auto isMeant = [&](const auto& report) { return report->GetId() == id; };
    // The attacks are searched only when no defence had the id, and the server is asked only if a
    // report was really removed.
    if (std::erase_if(m_defences, isMeant) > 0 || std::erase_if(m_attacks, isMeant) > 0)
        m_protocol->AddRequestToBatch(Args{{"battleId", id}}, "removeBattleLog", "removeBattleLog", false);
}

void MessageManager::SetReplayShared(const std::string& battleId)
{
    if (m_sharedReplays.insert(battleId).second)
        m_mailSignal.Call();
}

// News, and what was read

void MessageManager::CalcNewsMessages()
{
    // m_activeNews stays whole, so that news hidden now can appear on a later call when its
    // requirements are met. News without content is hidden as well.
    m_news = m_activeNews;
    std::erase_if(m_news, [](const auto& news) {
        const auto content = Sl::Get<UpdateNewsManager>()->GetNewsInfoByIdent(news->ident);
        return !content || !content->requirements.MeetsRequirements();
    });
}

void MessageManager::RemoveNewsMessageByIdent(std::string ident)
{
    const auto isMeant = [&](const auto& news) { return news->ident == ident; };
    const auto first = std::ranges::find_if(m_activeNews, isMeant);
    if (first == m_activeNews.end())
        return;
    // The id has to be read before the erase, which invalidates the iterator.
    RemoveNotices({(*first)->id});
    std::erase_if(m_activeNews, isMeant);
    CalcNewsMessages();
    m_mailSignal.Call();
}

void MessageManager::RemoveNotices(const std::vector<std::string>& ids)
{
    m_protocol->AddRequestToBatch(Args{{"ids", ids}}, "removeNotices", "removeNotices", false);
}

void MessageManager::MarkAsReadNotices(const std::vector<std::string>& ids)
{
    if (!ids.empty())
        m_protocol->AddRequestToBatch(Args{{"ids", ids}}, c_markAsRead, c_markAsRead, false);
}

void MessageManager::SetReadNews(const std::string& ident)
{
    // Only a first reading changes the set, so repeated calls don't write the file again.
    if (m_readNews.insert(ident).second)
        FlushReadData();
}

void MessageManager::SetReadSupport(const std::string& id)
{
    if (m_readSupport.insert(id).second)
        FlushReadData();
}

void MessageManager::InitReadData()
{
    // The file name contains the game's id, which is why this waits for the game to be ready. The
    // path is set before the file is looked for, so that a first mark can create it.
    m_readMarksPath =
        engine::files::writablePath() + "/QXMarkers/Mail" + FileHelper::EscapeFileName(gc()->GetGameInfo().GetId());
    if (!engine::files::exists(m_readMarksPath))
        return;
    const JsonDocument marks = FromString(engine::files::readText(m_readMarksPath));
    EnumerateArr(marks, "News", [this](uint64_t, const JsonValue& ident) { m_readNews.insert(ReadString(ident)); });
    EnumerateArr(marks, "Support", [this](uint64_t, const JsonValue& id) { m_readSupport.insert(ReadString(id)); });
}

/// Marks of messages that are gone drop out of the file.
void MessageManager::FlushReadData()
{
    JVal news, support;
    // Goes through m_activeNews and not m_news, or marks of news that is hidden at the moment
    // would be lost from the file.
    for (const auto& message : m_activeNews)
    {
        if (IsReadNews(message->ident))
            JsonHelperWrite::PushBackString(news, message->ident);
    }
    for (const auto& message : m_support)
    {
        if (IsReadSupport(message->id))
            JsonHelperWrite::PushBackString(support, message->id);
    }
    if (FileWrapper file(m_readMarksPath); file.Open("w"))
        file.WriteString(
            JsonHelperWrite::AsString(Args{{"News", std::move(news)}, {"Support", std::move(support)}}, true));
    m_mailSignal.Call();
}

// Collecting rewards

/// Resources come with the state.
void MessageManager::Farm(const std::string& id, const char* call, const char* ident)
{
    // The ident chooses which handler gets the answer, and the call is what the server is asked to
    // do. They differ for crusade rewards.
    m_protocol->AddRequestToBatch(Args{{"id", id}}, ident, call, false);
    m_protocol->AddStateRequest();
}

void MessageManager::FarmExpiringReward(std::string id)
{
    std::shared_ptr<FromSupportMessageData> letter;
    // The search stops at the first list that holds the id, and letter is set only if that is
    // m_support.
    const bool held =
        Take(m_promoRewards, id) || Take(m_rewards, id) || (letter = Take(m_support, id)) || Take(m_battlePassBank, id);
    if (!QX_ASSERT(held, "Farming not existing expiring reward message."))
        return;
    // Ids join the queue in the order of their requests, which is what lets OnFarmExpiringReward
    // match an answer by taking the front.
    m_farming.push_back(id);
    Farm(id, c_farmExpiring, c_farmExpiring);
    m_mailSignal.Call();
    if (letter && std::ranges::any_of(letter->rewards, GoesIntoCart))
        SaleBundles().RequestRewardCartResources();
}

/// After a refusal the letter comes back, and what was given in advance goes.
bool MessageManager::CheckFarmed(const JsonValue& answer)
{
    // Anything but an object is a refusal. The sync is asked for because the message has already
    // left its list.
    if (answer.IsObject())
        return true;
    gc()->AddNotification(tr("T_LETTER_NOT_COLLECTED"));
    gc()->RequestServerDataSync(true, false);
    return false;
}

void MessageManager::OnFarmExpiringReward(const JsonValue& answer)
{
    std::string id;
    if (!m_farming.empty())
    {
        // A refusal carries no object to read an id from, so the front of the queue tells which
        // message it concerns. With 7 and 9 waiting, a refusal reports 7 with no gifts and leaves
        // 9 for the next answer. The id is removed before the sync is requested, as OnNotices
        // would otherwise skip the returning letter.
        id = m_farming.front();
        m_farming.pop_front();
    }
    std::vector<Gift> gifts;
    if (CheckFarmed(answer))
    {
        ReadString(answer, "id", id);
        ReadRewardData(answer, "reward", gifts, true);
        CollectGifts(gifts, {});
    }
    m_expiringReward.Call(id, gifts);
}

void MessageManager::ForgetFarmed()
{
    // The queue is emptied before the first listener is called, so one that starts collecting
    // again adds to a fresh queue and doesn't disturb this loop.
    for (const std::string& id : std::exchange(m_farming, {}))
        m_expiringReward.Call(id, {});
}

void MessageManager::FarmCrusadeReward(std::string id)
{
    if (!Take(m_crusadeRewards, id))
        return;
    // Makes the same call as FarmExpiringReward but under the ident of a plain notice. This reward
    // never joins m_farming, and OnFarmExpiringReward would take another message's id for its
    // answer.
    Farm(id, c_farmExpiring, c_farmNotice);
    m_mailSignal.Call();
}

void MessageManager::RemoveGemRewardMessageById(std::string id)
{
    Farm(id, c_farmNotice, c_farmNotice);
    Take(m_gemRewards, id);
    m_mailSignal.Call();
}

void MessageManager::RemoveTopEventMessageById(std::string id)
{
    Take(m_topEventGifts, id);
    m_mailSignal.Call();
}

void MessageManager::RemoveLastEventMessage()
{
    if (m_topEventGifts.empty())
        return;
    // Marking comes first because after the removal the last element would be another gift, or
    // none at all.
    MarkAsReadNotices({m_topEventGifts.back()->id});
    RemoveTopEventMessageById(m_topEventGifts.back()->id);
}

void MessageManager::FarmClanQuestReward(std::string id)
{
    if (!QX_ASSERT(Take(m_clanQuestRewards, id), "Farming not existing clan quest reward message."))
        return;
    // The request is left to the artefacts manager, so neither Farm nor m_farming is involved.
    Artefacts().FarmClanQuestReward(id);
    m_mailSignal.Call();
}

void MessageManager::RemoveExpiredClanQuestRewardMessages()
{
    // Doesn't signal, unlike the timer, so a caller has to refresh its own view.
    EraseExpired(m_clanQuestRewards);
}

std::shared_ptr<ManaCompensation> MessageManager::GetManaCompensationMessage() const
{
    return m_manaCompensations.empty() ? nullptr : m_manaCompensations.front();
}

void MessageManager::FarmManaCompensation(std::string id)
{
    if (!QX_ASSERT(Take(m_manaCompensations, id), "Farming not existing mana compensation message."))
        return;
    Farm(id, c_farmNotice, c_farmNotice);
    // The reward comes as artefacts, which are asked for after the request that grants them.
    Artefacts().RequestArtefacts();
}

GAME_MANAGER(MessageManager);
GAME_SYNC(Mail, [](wiring::Sync sync) {
    // Ids still in m_farming would make OnNotices skip their notices. After a whole sync their
    // answers won't come, so they are given up before the new list is requested.
    if (sync == wiring::Sync::Whole)
        Mail().ForgetFarmed();
    Mail().GetNotices();
});
// Notices that come with the game state take the same path as the answer to getNotices and replace
// the lists in the same way.
GAME_STATE_PART("notices", [](const JsonValue& answer) { Mail().OnNotices(answer); });
