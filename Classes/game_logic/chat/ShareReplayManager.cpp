#include "game_logic/chat/ShareReplayManager.h"

#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

void ShareReplayManager::RpcSharePvpReplay(const std::string& comment, const std::string& battleId)
{
    Share("allianceSharePvpBattle", comment, battleId);
}

void ShareReplayManager::RpcShareBastionReplay(const std::string& comment, const std::string& battleId)
{
    Share("allianceShareBastionBattle", comment, battleId);
}

void ShareReplayManager::RpcShareCrusadeReplay(const std::string& comment, const std::string& battleId)
{
    Share("allianceShareCrusadeBattle", comment, battleId);
}

void ShareReplayManager::Share(const char* call, const std::string& comment, const std::string& battleId)
{
    gc()->AddNotification(tr("T_REPLAY_POSTED"));
    m_protocol->AddRequestToBatch(Args{{"battleId", battleId}, {"comment", comment}}, "allianceShareReplay", call,
                                  false);
}

GAME_MANAGER(ShareReplayManager);
