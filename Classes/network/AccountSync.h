#pragma once

#include <string>

/// Decides with which account the player enters, and keeps the accounts. The game protocol finds it in the service
/// registry.
class IAccountSync
{
public:
    virtual ~IAccountSync() = default;

    /// Finds the player's account and logs in, or registers a new player.
    virtual void InitUser() = 0;
    virtual void OnLoggedIn() = 0;
    /// Stores the new player's credentials and sets them on the protocol.
    virtual void OnRegisteredNew(const std::string& userId, const std::string& authKey,
                                 const std::string& password) = 0;
};
