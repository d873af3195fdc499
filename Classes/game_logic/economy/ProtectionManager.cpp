/*
 * Keeps the cooldown of each kind of shield and counts down the shield that runs. The server's
 * answers fill the cooldowns, while SetTimeLeft starts a countdown that ticks each second until
 * nothing is left. The two are independent: buying a shield here doesn't start the countdown,
 * which waits for the next SetTimeLeft.
 */
#include "game_logic/economy/ProtectionManager.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Schedule.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

namespace
{
constexpr const char* c_countdown = "UP";
}

ProtectionManager::ProtectionManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add("getProtections", this, &ProtectionManager::OnGetProtections);
    m_subscriptions.Add("buyProtection", [this](const JsonValue& result) {
        // The answer to a purchase carries cooldowns as well; they are stored first, so listeners
        // of the bought signal already see the new ones.
        OnGetProtections(result);
        m_protectionBought.Call();
    });
}

ProtectionManager::~ProtectionManager()
{
    // The scheduled callback holds this object's address and must not outlive it.
    Unschedule(c_countdown, this);
}

void ProtectionManager::GetProtections()
{
    m_protocol->AddRequestToBatch("getProtections", "getProtections", false);
}

void ProtectionManager::BuyProtection(int protectionId)
{
    m_protocol->AddRequestToBatch(Args{{"protectionId", protectionId}}, "buyProtection", "buyProtection", false);
    m_protocol->AddStateRequest();
}

void ProtectionManager::OnGetProtections(const JsonValue& result)
{
    std::map<int, int64_t> told;
    JsonHelper::EnumerateArr(result, "protections", [&](uint64_t, const JsonValue& value) {
        const int id = JsonHelper::ReadInt<int>(JsonHelper::GetValue(value, "protectionId"));
        JsonHelper::ReadInt(value, "availableTimestamp", told[id]);
    });
    // Kinds that the answer doesn't name keep their earlier cooldown.
    for (const auto& [id, available] : told)
        m_cooldowns[id] = available;
    m_protectionsGot.Call();
}

int64_t ProtectionManager::CheckCooldown(int protectionId) const
{
    const int64_t* available = utils::Find(m_cooldowns, protectionId);
    return available ? gc()->GetTimeLeft(*available) : 0;
}

void ProtectionManager::SetTimeLeft(int64_t endTime)
{
    const auto timeLeft = double(gc()->GetTimeLeft(endTime));
    // Handing in an unchanged time stays silent and leaves a running countdown alone.
    if (std::exchange(m_timeLeft, timeLeft) == timeLeft)
        return;
    m_notification.Call();
    m_update.Call();
    if (m_timeLeft > 0)
        ScheduleUntil([this](float elapsed) { return CountDown(elapsed); }, this, 1, 0, c_countdown);
}

bool ProtectionManager::CountDown(float elapsed)
{
    // SetTimeLeft doesn't stop the schedule when it sets 0 or less; the next tick ends it here,
    // without signalling a second time.
    if (m_timeLeft <= 0)
        return true;
    m_timeLeft -= double(elapsed);
    m_update.Call();
    // With 0.4 seconds left and a tick of 1.0 the value drops to -0.6, is raised to 0, and the end
    // is notified once.
    if (m_timeLeft <= 0)
    {
        m_timeLeft = 0;
        m_notification.Call();
    }
    return m_timeLeft <= 0; // a listener may have set the next shield
}

GAME_MANAGER(ProtectionManager);
GAME_SYNC(Protections, [] { Sl::Get<ProtectionManager>()->GetProtections(); });
