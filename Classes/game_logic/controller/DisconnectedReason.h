#pragma once

namespace GameControllerType
{
/// Why the game lost its server.
enum class DisconnectedReason : int
{
    ServerMaintenance,
    ConnectionFailed,
    WrongSession // another device plays the account
};
} // namespace GameControllerType
