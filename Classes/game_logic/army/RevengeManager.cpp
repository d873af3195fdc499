#include "game_logic/army/RevengeManager.h"

#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/mail/MessageManager.h"
#include "utils/EventBus.h"
#include "utils/StatManager.h"

RevengeManager::RevengeManager() : m_homeConnection(EventBus::Instance()->m_homeSceneReady.Connect([this] { Reset(); }))
{
}

bool RevengeManager::StartRevenge(const std::string& messageId)
{
    const BattleMessage* report = Sl::Get<MessageManager>()->GetDefenceMessage(messageId);
    if (!report)
        return false;
    m_toggled = true;
    m_messageId = messageId;

    bool started = false;
    if (gc()->CanStartBattle())
        started = Sl::Get<ChangeSceneManager>()->StartRevenge(report->GetBattleId());
    else
        gc()->AddNotification(tr("T_NO_UNITS_TO_BATTLE"));
    gc()->GetStatManager()->Event("revenge", {{"attackerId", report->GetEnemyId()},
                                              {"battleId", report->GetBattleId()},
                                              {"result", started ? "success" : "failed"}});
    return started;
}

void RevengeManager::OnRevengeError(const std::string& errorCode)
{
    using State = BattleMessage::RevengeState;
    if (errorCode == "BATTLE_USER_PROTECTED")
        Sl::Get<MessageManager>()->SetRevengeMassageState(m_messageId, State::EnemyUnderProtection);
    else if (errorCode == "BATTLE_USER_ONLINE")
        Sl::Get<MessageManager>()->SetRevengeMassageState(m_messageId, State::EnemyOnline);
}

void RevengeManager::Reset()
{
    m_toggled = false;
    m_messageId.clear();
}

GAME_MANAGER(RevengeManager);
