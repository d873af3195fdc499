#pragma once

#include "common/utils/Signals.h"

#include <memory>
#include <string>

/// The network of the player's friends. Only the platform knows who is logged in there; as it stands here nobody ever
/// is. Engine thread only.
class SocialNetwork
{
public:
    SocialNetwork();
    virtual ~SocialNetwork() = default;
    static SocialNetwork* Instance();
    /// At library load, before anybody listens.
    static void Install(std::unique_ptr<SocialNetwork> network);

    // The session signal answers these later, whatever comes of them.

    virtual void Login() {}
    virtual void Logout() {}
    /// Takes up the session of an earlier start; without one there is no answer.
    virtual void RestoreSession() {}
    virtual bool IsLoggedIn() const { return false; }
    virtual bool IsFacebook() const { return false; }

    const std::string& GetSelfId() const { return m_selfId; }
    const std::string& GetToken() const { return m_token; }

    /// With whether the player is logged in now.
    Connectable<bool>& GetSessionSignal() { return m_sessionSignal; }
    /// With the player's id, empty after a logout.
    Connectable<const std::string&>& GetIdSignal() { return m_idSignal; }
    /// An invitation has opened the app; with its reference id.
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
    /// OnGotId hears the answer.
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
