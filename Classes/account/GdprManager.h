#pragma once

#include "game_logic/gamelib/GameLibListener.h"

#include <cstdint>
#include <string>

class GameProtocol;

/// Whether the player agreed to the privacy policy, and where to read it.
class GdprManager final : public GameLibListener
{
public:
    explicit GdprManager(GameProtocol* protocol);

    /// Whether the player has agreed to the current policy. False again when the policy has changed since.
    bool GetConsent() const;
    /// A refusal lasts until the process ends; the next start asks again.
    void SetConsent(bool yes);
    /// The player's consent as the device has stored it: 2 when given, else 0.
    int GetConsentValue() const;
    /// Fired when the player has answered; GetConsent tells what.
    Connectable<>& GetUpdateSignal() { return m_updateSignal; }
    const std::string& GetPolicyUrl() const { return m_policyUrl; }

    // What the support page wants to know, ready to be appended to its address.

    void RequestSupportParams();
    bool HaveSupportParams() const { return !m_supportParams.empty(); }
    const std::string& GetSuportParams() const { return m_supportParams; }
    Connectable<>& GetSupportParamsSignal() { return m_supportParamsSignal; }
    void Reset() { m_supportParams.clear(); }

    void OnGotLibData(const JsonValue& root) override;

private:
    void OnGotSupportParams(const JsonValue& result);

    GameProtocol* m_protocol;
    int m_consent;
    int64_t m_acceptedPolicyTime;
    int64_t m_policyChangeTime = 0;
    std::string m_policyUrl;
    std::string m_supportParams;
    Signal<> m_updateSignal;
    Signal<> m_supportParamsSignal;
};
