#pragma once

#include "common/utils/Signals.h"

#include <string>

class GameProtocol;

/// The results of battles that the server may not have heard. The device keeps them for each player, whatever becomes
/// of the line, the game or the battle's manager, and each sync tells them again.
namespace UntoldResults
{
/// Keeps the battle's log, and sends it under that ident.
void Tell(GameProtocol& protocol, const std::string& ident, const std::string& battleId, const std::string& log);
/// Gives up waiting for the answer about a battle. The next sync tells the result again.
void StopWaiting(const std::string& battleId);
/// Fired with a battle's id when the server has answered about it, whatever it said.
Connectable<const std::string&>& GetHeardSignal();
} // namespace UntoldResults
