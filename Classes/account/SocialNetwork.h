#pragma once

#include "common/utils/Signals.h"

#include <memory>
#include <string>

/// The player's social network. The platform installs the real one; in this class nobody is ever logged in.
/// Engine thread only.
class SocialNetwork
{
public:
    SocialNetwork();
    virtual ~SocialNetwork() = default;
    static SocialNetwork* Instance();
    /// Replaces the instance. Call it at library load, before anybody listens to its signals.
    static void Install(std::unique_ptr<SocialNetwork> network);

    // The session signal tells later what has come of these calls.

    virtual void Login() {}
    virtual void Logout() {}
    /// Takes up the session of an earlier start. Without one the session signal isn't fired.
    virtual void RestoreSession() {}
    virtual bool IsLoggedIn() const { return false; }
    virtual bool IsFacebook() const { return false; }

    const std::string& GetSelfId() const { return m_selfId; }
    const std::string& GetToken() const { return m_token; }

    /// Fired after a login, failed or not, and after a logout, with whether the player is logged in now.
    Connectable<bool>& GetSessionSignal() { return m_sessionSignal; }
    /// Fired when the player's id has arrived, with the id. It is empty after a logout.
    Connectable<const std::string&>& GetIdSignal() { return m_idSignal; }
    /// Fired when an invitation has opened the app, with its reference id.
    Connectable<const std::string&>& GetGotRefIdSignal() { return m_refIdSignal; }

    /// Starts the network's app events once the player agrees.
    void CheckConsent();

    // What the platform reports.

    void SetToken(const std::string& id, const std::string& token);
    void SetSelfInfo(const std::string& id) { m_selfId = id; }
    void NotifySessionChangedState();
    void OnGotId(const std::string& id);
    void OnGotRefId(const std::string& refId) { m_refIdSignal.Call(refId); }

protected:
    /// Asks the network for the player's id. The platform passes the answer to OnGotId.
    virtual void RequestId() {}

private:
    static void OnGotConsent();

    std::string m_selfId;
    std::string m_token;
    Signal<bool> m_sessionSignal;
    Signal<const std::string&> m_idSignal;
    Signal<const std::string&> m_refIdSignal;
    ScopedConnection m_registered;
    ScopedConnection m_consent;
};
