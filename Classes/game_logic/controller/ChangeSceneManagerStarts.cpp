#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/NetworkGame.h"

bool ChangeSceneManager::StartBastion(int fairId, bool forPremium)
{
    m_returnCallback = nullptr;
    // TODO(BattleScene): the answer (OnStartMission) ends the wait and opens the battle.
    return RunActionIfNotWaitingForData([&] {
        WaitDialog(true);
        gc()->GetNetworkGame()->RpcStartBastion(fairId, forPremium);
    });
}
