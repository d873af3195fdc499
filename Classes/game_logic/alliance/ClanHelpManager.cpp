#include "game_logic/alliance/ClanHelpManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "dialogs/vorlaith/chat/ChatMessageRequest.h"
#include "engine/base/Scheduler.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingInfo.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"
#include "utils/TextValues.h"

#include <algorithm>

using namespace JsonHelper;
using utils::string::toString;

namespace
{
constexpr const char* c_category = "ClanHelpManager";
constexpr const char* c_getRequests = "alliance_sharing_getRequests";
constexpr const char* c_addRequest = "alliance_sharing_addRequest";
constexpr const char* c_getCooldown = "alliance_sharing_requestCooldownEnd";
constexpr const char* c_skipCooldown = "alliance_sharing_requestCooldownSkip";
constexpr const char* c_getUnits = "alliance_sharing_getUnits";
constexpr const char* c_giveUnits = "alliance_sharing_giveUnits";

const std::string& PlayerId()
{
    return gc()->GetGameInfo().GetId();
}

uint64_t SlotsOf(uint64_t unitType)
{
    return uint64_t(Units().GetSlots(int(unitType)));
}
} // namespace

ClanHelpManager::ClanHelpManager(GameProtocol* protocol, network::IPushClient* pushClient)
    : m_protocol(protocol),
      m_unread([this] { return UnreadCounter::EntriesOf(m_requests, &ClanHelpRequest::createTimestamp); }),
      m_answers(protocol),
      m_pushes(pushClient)
{
    m_answers.Add(c_getRequests, this, &ClanHelpManager::OnGotRequests);
    m_answers.Add(c_getUnits, this, &ClanHelpManager::OnGotUnits);
    m_answers.Add(c_giveUnits, this, &ClanHelpManager::OnGotGiveUnitsResponse);
    m_answers.Add(c_addRequest, [this](const JsonValue& answer) {
        if (ReadBool(answer))
            return;
        gc()->AddNotification(tr("T_HELP_REQUEST_REFUSED"));
        RpcGetRequestCooldown();
    });
    m_answers.Add(c_getCooldown, [this](const JsonValue& end) {
        if (!m_orders.AreKnown())
            return RpcGetRequestCooldown();
        m_cooldownEnd = ReadInt<int64_t>(end);
    });

    m_pushes.Add("alliance.share.request.add", [this](const JsonValue& body) {
        StoreRequestMessage(body);
        ArrangeRequests();
    });
    m_pushes.Add("alliance.share.request.changed", this, &ClanHelpManager::ChangeRequestMessage);
    m_pushes.Add("alliance.share.request.remove", this, &ClanHelpManager::RemoveRequestMessage);

    const auto expire = [this](float) {
        if (!m_requests.empty() && IsExpired(*m_requests.front()))
            UpdateRequestLiveTimeout();
        return false;
    };
    ScheduleUntil(expire, this, 1, 0, "updateDeadRequest");
}

ClanHelpManager::~ClanHelpManager()
{
    engine::Scheduler::instance().unscheduleAll(this);
    ReleaseCards();
}

void ClanHelpManager::OnGotLibData(const JsonValue& root)
{
    const JsonValue& rules = GetValue(GetValue(root, "rule"), "armyShare");
    ReadInt(rules, "cooldown", m_cooldown);
    ReadInt(rules, "expireTime", m_expireTime);
    ReadInt(rules, "messageInterval", m_notificationDelay);
    EnumerateArr(rules, "slotsByClanHall", [this](uint64_t index, const JsonValue& level) {
        m_capacities[index + 1] = ReadInt<uint64_t>(GetValue(level, "requestLimit"));
    });
}

// Requests

void ClanHelpManager::RpcGetHelpRequests()
{
    m_protocol->AddRequestToBatch(c_getRequests, c_getRequests, false);
}

ClanHelpManager::Request ClanHelpManager::FindRequest(const std::string& userId) const
{
    const auto found = std::ranges::find(m_requests, userId, &ClanHelpRequest::userId);
    return found != m_requests.end() ? *found : nullptr;
}

void ClanHelpManager::OnGotRequests(const JsonValue& answer)
{
    m_requests.clear();
    EnumerateArr(answer, [this](uint64_t, const JsonValue& request) { StoreRequestMessage(request); });
    ArrangeRequests();
}

void ClanHelpManager::StoreRequestMessage(const JsonValue& value)
{
    const auto request = std::make_shared<ClanHelpRequest>();
    request->FromJson(value);
    if (request->userId.empty())
        return LoggerDoLog(ILogger::Warning, c_category, "request of nobody, dropped");
    // The list may have overtaken the push.
    if (const Request held = FindRequest(request->userId); held && held->createTimestamp == request->createTimestamp)
        return;
    request->SetToggled(request->userId == m_toggledUser);
    m_requests.push_back(request);
}

void ClanHelpManager::ArrangeRequests()
{
    std::ranges::sort(m_requests, {}, &ClanHelpRequest::createTimestamp);
    UpdateRequestLiveTimeout();
}

bool ClanHelpManager::IsExpired(const ClanHelpRequest& request) const
{
    return request.createTimestamp <= gc()->GetTime(0) - m_expireTime;
}

void ClanHelpManager::UpdateRequestLiveTimeout()
{
    std::erase_if(m_requests, [this](const Request& request) { return IsExpired(*request); });
    m_unread.Recount();
    m_requestsUpdated.Call();
}

void ClanHelpManager::ChangeRequestMessage(const JsonValue& body)
{
    std::string author, giver;
    ReadString(body, "userId", author);
    ReadString(body, "donateUserId", giver);
    const auto slots = ReadInt<uint64_t>(GetValue(body, "givenSlots"));
    if (author == PlayerId())
        Perks().OnClanHelp(true, int(slots));

    const Request request = FindRequest(author);
    if (!request)
        return;
    const uint64_t heldGifts = request->gifts;
    const bool isListed = ReadInt(body, "gifts", request->gifts) && request->gifts <= heldGifts;
    request->gifts = std::max(request->gifts, heldGifts);
    if (giver != PlayerId()) // the player's own give was booked as it was made
    {
        EnumerateArr(body, "givenUnits", [&](uint64_t, const JsonValue& value) {
            ClanHelpUnit given;
            given.FromJson(value);
            if (given.typeId == 0)
                return;
            if (!isListed)
                request->AddUnits(given);
            if (author == PlayerId())
                AddClanUnits(given.typeId, given.level, given.amount);
        });
        request->receivedSlots += isListed ? 0 : slots;
    }
    if (author == PlayerId())
        RpcGetClanUnits(); // that list may have held them before the push came
    m_requestChanged.Call(request);
}

void ClanHelpManager::RemoveRequestMessage(const JsonValue& body)
{
    std::string userId;
    ReadString(body, "userId", userId);
    if (const Request request = FindRequest(userId))
    {
        std::erase(m_requests, request);
        m_unread.Recount();
    }
    if (userId == PlayerId())
        RpcGetClanUnits();
    m_requestsUpdated.Call();
}

void ClanHelpManager::Clear()
{
    m_requests.clear();
    m_unread.Set(0);
    ReleaseCards();
}

void ClanHelpManager::UpdateRequests()
{
    ScheduleOnceUnlessWaiting([this] { m_requestsUpdated.Call(); }, this, 0.1f, "ClanHelpManager::UpdateRequests()");
}

void ClanHelpManager::ToggleRequest(const std::string& userId, bool expanded)
{
    if (expanded)
        m_toggledUser = userId;
    else if (m_toggledUser == userId)
        m_toggledUser.clear();
    for (const Request& request : m_requests)
        request->SetToggled(request->userId == m_toggledUser);
}

void ClanHelpManager::MarkAllAsRead()
{
    m_unread.Set(0);
    if (!m_requests.empty() && UnreadCounter::GetMark() < m_requests.back()->createTimestamp)
        UnreadCounter::SetMark(m_requests.back()->createTimestamp);
}

// Cards

ChatMessageRequest* ClanHelpManager::GetRequestCCB()
{
    if (m_cards.empty())
    {
        ChatMessageRequest* card = ChatMessageRequest::Create();
        if (card)
            card->retain();
        return card;
    }
    ChatMessageRequest* card = m_cards.back();
    m_cards.pop_back();
    return card;
}

void ClanHelpManager::StoreRequestCCB(ChatMessageRequest* card)
{
    if (!card)
        return;
    card->removeFromParent();
    m_cards.push_back(card);
}

float ClanHelpManager::GetRequestItemSize(ClanHelpRequest::RequestState state)
{
    const auto known = m_cardHeights.find(state);
    if (known != m_cardHeights.end())
        return known->second;
    ChatMessageRequest* card = GetRequestCCB();
    if (!card)
        return 0;
    card->UpdateState(state);
    const float height = m_cardHeights[state] = card->GetHeight();
    StoreRequestCCB(card);
    return height;
}

void ClanHelpManager::ReleaseCards()
{
    for (ChatMessageRequest* card : std::exchange(m_cards, {}))
        card->release();
}

// Asking

void ClanHelpManager::RpcSendRequest(const std::string& message, bool skipCooldown)
{
    if (!gc()->GetGameInfo().IsInClan() || (!skipCooldown && IsRequestCdActive()))
        return;
    Args args{{"message", message}};
    if (skipCooldown)
        JsonHelperWrite::AddBool(args, "skipCooldown", true);
    m_cooldownEnd = skipCooldown ? 0 : gc()->GetTime(0) + m_cooldown;
    m_orders.Send(c_addRequest, args);
    m_requestsUpdated.Call();
}

void ClanHelpManager::RpcGetRequestCooldown()
{
    m_protocol->AddRequestToBatch(c_getCooldown, c_getCooldown, false);
}

void ClanHelpManager::SkipRequestCooldown()
{
    m_orders.Send(c_skipCooldown);
    m_protocol->AddStateRequest();
    m_cooldownEnd = 0;
}

bool ClanHelpManager::IsRequestCdActive() const
{
    return gc()->GetTime(0) < m_cooldownEnd;
}

int64_t ClanHelpManager::GetRequestCost() const
{
    return IsRequestCdActive() ? ShopController::TimeToStarmoney(gc()->GetTimeLeft(m_cooldownEnd)) : 0;
}

// Giving

bool ClanHelpManager::GiveUnit(const std::string& userId, int unitType, int amount, int armyId)
{
    if (Armies().Donate(armyId, unitType, amount) != ArmyManager::Status::Ok)
        return false;
    const UnitManager* units = Sl::Get<UnitManager>();
    Perks().OnClanHelp(false, amount * units->GetSlots(unitType));

    JVal given;
    JsonHelperWrite::PushBack(
        given, Args{{"id", unitType}, {"amount", amount}, {"armyId", armyId}, {"level", units->GetLevel(unitType)}});
    LoggerDoLog(ILogger::Debug, c_category, "SendCachedClanHelp units:");
    m_protocol->AddRequestToBatch(Args{{"userId", userId}, {"units", std::move(given)}}, c_giveUnits, c_giveUnits,
                                  false);
    return true;
}

void ClanHelpManager::OnGotGiveUnitsResponse(const JsonValue& answer)
{
    UnitAmounts amounts;
    EnumerateArr(answer, "units", [&](uint64_t, const JsonValue& unit) {
        amounts[ReadInt<int>(GetValue(unit, "id"))] = ReadInt<int>(GetValue(unit, "amount"));
    });
    if (ReadBool(GetValue(answer, "result")))
        m_unitsDonated.Call(amounts);
    else
        RevertGive(answer, amounts);
    m_giveAnswered.Call();
}

void ClanHelpManager::RevertGive(const JsonValue& answer, const UnitAmounts& amounts)
{
    std::string userId;
    ReadString(answer, "userId", userId);
    const Request request = FindRequest(userId);
    EnumerateArr(answer, "units", [&](uint64_t, const JsonValue& value) {
        ClanHelpUnit unit;
        unit.FromJson(value);
        unit.typeId = unit.id; // as the call names it
        if (unit.typeId == 0)
            return;
        if (unit.level == 0)
            unit.level = uint64_t(Units().GetLevel(int(unit.typeId)));
        if (request)
            request->TakeBack(unit, SlotsOf(unit.typeId));
    });
    Armies().RequestCake();        // they are still in the army
    m_protocol->AddStateRequest(); // and nobody was trained in their place
    gc()->AddNotification(tr("T_HELP_GIFT_REFUSED"));
    if (!amounts.empty())
        m_revertToGive.Call(amounts);
    if (request)
        m_requestChanged.Call(request);
}

// Received units

void ClanHelpManager::RpcGetClanUnits()
{
    m_protocol->AddRequestToBatch(c_getUnits, c_getUnits, false);
}

void ClanHelpManager::OnGotUnits(const JsonValue& answer)
{
    m_units.clear();
    EnumerateArr(answer, [this](uint64_t, const JsonValue& unit) {
        m_units.emplace_back(std::make_shared<ClanHelpUnit>())->FromJson(unit);
    });
    m_unitsUpdated.Call();
}

void ClanHelpManager::AddClanUnits(uint64_t typeId, uint64_t level, uint64_t amount)
{
    const ClanHelpUnit added{typeId, level, amount};
    const auto held = std::ranges::find_if(m_units, [&](const auto& unit) { return unit->IsSameKind(added); });
    if (held != m_units.end())
        (*held)->amount += amount;
    else
        m_units.push_back(std::make_shared<ClanHelpUnit>(added));
    if (amount == 0)
        return;
    m_unitsUpdated.Call();
    m_unannounced[typeId] += amount;
    ScheduleNotifications();
}

uint64_t ClanHelpManager::GetClanArmySlots() const
{
    uint64_t slots = 0;
    for (const auto& unit : m_units)
        slots += unit->amount * SlotsOf(unit->typeId);
    return slots;
}

uint64_t ClanHelpManager::GetCapacity() const
{
    const auto& halls = Buildings().GetBuildingsOfType(BuildingTypes::c_clanHouse);
    const int level = halls.empty() ? 0 : halls.back().GetLevel();
    return level > 0 ? GetCapacityForLevel(uint64_t(level)) : 0;
}

uint64_t ClanHelpManager::GetCapacityForLevel(uint64_t level) const
{
    QX_ASSERT(m_capacities.contains(level), "ClanHall lvl %d capacity is not defined. Check armyShare rule.",
              int(level));
    return utils::FindOrDefault(m_capacities, level);
}

uint64_t ClanHelpManager::GetMaxCapacity() const
{
    uint64_t most = 0;
    for (const auto& [level, capacity] : m_capacities)
        most = std::max(most, capacity);
    return most;
}

void ClanHelpManager::EnableNotifications(bool enabled)
{
    m_notificationsEnabled = enabled;
    ScheduleNotifications();
}

/// Units of one type that arrive within the delay are announced together.
void ClanHelpManager::ScheduleNotifications()
{
    if (!m_notificationsEnabled)
        return;
    for (const auto& waiting : m_unannounced)
        ScheduleOnceUnlessWaiting([this, typeId = waiting.first] { ShowNotification(typeId); }, this,
                                  m_notificationDelay,
                                  "ClanHelpManager::AddClanUnits: type " + toString(waiting.first));
}

void ClanHelpManager::ShowNotification(uint64_t typeId)
{
    const auto total = long(m_unannounced[typeId]);
    m_unannounced.erase(typeId);
    std::string name = tr("T_UNITS_" + toString(typeId));
    for (auto markers = std::ranges::count(name, '$'); markers > 0; --markers)
        name = replace3End(name, total);
    gc()->AddNotification(tr("T_RECEIVED_FROM_BROTHERS", total, name));
}

GAME_MANAGER(ClanHelpManager);
GAME_SYNC(ClanHelp, [] {
    ClanHelpManager* help = Sl::Get<ClanHelpManager>();
    help->RpcGetHelpRequests();
    help->RpcGetRequestCooldown();
    help->RpcGetClanUnits();
});
