/*
 * Keeps the player's consent together with the change time of the policy it was given for, and
 * stores both on the device. The game library brings the current policy's time and address,
 * against which GetConsent measures the stored answer. Apart from that, the class fetches the
 * support page's parameters and announces their arrival by a signal.
 */
#include "account/GdprManager.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/StringUtils.h"
#include "engine/files/Store.h"
#include "game_logic/controller/Wiring.h"
#include "network/GameProtocol.h"

#include <rapidjson/document.h>

namespace store = engine::store;

namespace
{
constexpr int c_consentNo = 1; // never stored
constexpr int c_consentYes = 2;

constexpr const char* c_consentKey = "gdpr_consent_tag";
constexpr const char* c_policyTimeKey = "policy_change_time";
constexpr const char* c_supportCall = "supportFormAccessToken";
} // namespace

GdprManager::GdprManager(GameProtocol* protocol)
    : m_protocol(protocol),
      m_consent(GetConsentValue()),
      m_acceptedPolicyTime(utils::string::toNumber<int64_t>(store::get(c_policyTimeKey, "0")))
{
    protocol->SubscribeToIdent(c_supportCall,
                               [this](const std::string&, const JsonValue& result) { OnGotSupportParams(result); });
}

bool GdprManager::GetConsent() const
{
    // A consent given for the policy of time 100 fails once the library reports 200. Until the
    // library has arrived m_policyChangeTime is 0, and a stored consent counts.
    return m_consent == c_consentYes && m_acceptedPolicyTime >= m_policyChangeTime;
}

int GdprManager::GetConsentValue() const
{
    return store::get(c_consentKey, 0);
}

void GdprManager::SetConsent(bool yes)
{
    m_consent = yes ? c_consentYes : c_consentNo;
    m_acceptedPolicyTime = yes ? m_policyChangeTime : 0;
    store::set(c_consentKey, yes ? c_consentYes : 0);
    if (yes)
        store::set(c_policyTimeKey, utils::string::toString(m_acceptedPolicyTime));
    // Fired last, since listeners ask GetConsent at once.
    m_updateSignal.Call();
}

void GdprManager::RequestSupportParams()
{
    if (!m_protocol->HaveIdentInBatch(c_supportCall)) // the settings may open twice on a slow line
        m_protocol->AddRequestToBatch(c_supportCall, c_supportCall, true);
}

void GdprManager::OnGotSupportParams(const JsonValue& result)
{
    // An answer of {"id": 5, "lang": "en"} becomes "&id=5&lang=en&". The leading "&" makes
    // HaveSupportParams true even when the answer holds nothing usable.
    m_supportParams = "&";
    JsonHelper::EnumerateObj(result, [this](const char* name, const JsonValue& value) {
        if (value.IsString() || JsonHelper::IsNumeric(value))
            m_supportParams += std::string(name) + "=" + JsonHelper::ValueAsString(value) + "&";
    });
    m_supportParamsSignal.Call();
}

void GdprManager::OnGotLibData(const JsonValue& root)
{
    const JsonValue& policy = JsonHelper::GetObject(JsonHelper::GetObject(root, "rule"), "gdpr");
    JsonHelper::ReadInt(policy, "lastPolicyChangeTime", m_policyChangeTime);
    JsonHelper::ReadString(policy, "privacyPolicyUrl", m_policyUrl);
}

GAME_MANAGER(GdprManager);
