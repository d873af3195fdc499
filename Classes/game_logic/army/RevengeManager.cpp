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
    const BattleMessage* report = Mail().GetDefenceMessage(messageId);
    if (!report || !Scenes().CheckNotWaitingForData()) // another one may be on its way
        return false;
    m_toggled = true;
    m_messageId = messageId;

    bool started = false;
    if (gc()->CanStartBattle())
        started = Scenes().StartRevenge(report->GetBattleId());
    else
        gc()->AddNotification(tr("T_NO_UNITS_TO_BATTLE"));
    if (!started)
        Reset();
    gc()->GetStatManager()->Event("revenge", {{"attackerId", report->GetEnemyId()},
                                              {"battleId", report->GetBattleId()},
                                              {"result", started ? "success" : "failed"}});
    return started;
}

void RevengeManager::OnRevengeError(const std::string& errorCode)
{
    using State = BattleMessage::RevengeState;
    MessageManager& mail = Mail();
    const std::string messageId = m_messageId;
    Reset();
    if (const BattleMessage* report = mail.GetDefenceMessage(messageId))
        mail.SetRevengeMassageState(messageId, errorCode == "BATTLE_USER_PROTECTED" ? State::EnemyUnderProtection
                                               : errorCode == "BATTLE_USER_ONLINE"  ? State::EnemyOnline
                                                                                    : report->GetRevengeState());
}

void RevengeManager::Reset()
{
    m_toggled = false;
    m_messageId.clear();
}

GAME_MANAGER(RevengeManager);
