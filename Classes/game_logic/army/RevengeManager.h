#pragma once

#include "common/utils/Signals.h"

#include <string>

/// Starts the battle against a player who attacked the village, and knows of it until the player is home again.
class RevengeManager
{
public:
    RevengeManager();

    /// Attacks the enemy of the defence report with this id. False when the mail lacks it or the battle can't start.
    bool StartRevenge(const std::string& messageId);
    bool IsRevengeToggled() const { return m_toggled; }
    /// The server refused the battle: marks the report when the enemy is protected or online.
    void OnRevengeError(const std::string& errorCode);
    void Reset();

private:
    bool m_toggled = false;
    std::string m_messageId;
    ScopedConnection m_homeConnection;
};
