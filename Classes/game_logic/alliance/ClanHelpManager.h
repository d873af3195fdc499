#pragma once

/// Help between the members of an alliance. So far only what the home scene needs of it.
class ClanHelpManager
{
public:
    virtual ~ClanHelpManager() = default;

    /// Whether calls for help are shown; switched on, it shows the waiting one at once.
    virtual void EnableNotifications(bool enabled) = 0;
};
