#include "network/CredentialsManager.h"

#include "common/utils/Logger.h"
#include "engine/files/Store.h"
#include "utils/EventBus.h"

namespace store = engine::store;

namespace
{
constexpr const char* c_category = "CredentialsManager";
}

CredentialsManager* CredentialsManager::Instance()
{
    static CredentialsManager* instance = nullptr;
    if (!instance)
    {
        instance = new CredentialsManager;
        instance->LoadCredentials(); // who hears of it asks for the instance
    }
    return instance;
}

void CredentialsManager::LoadCredentials()
{
    LoggerDoLog(ILogger::Info, c_category, "load credentials");
    m_isLocked = !store::isReadable() || (!store::get("user", "").empty() && !store::canUnprotect());
    m_userId = m_isLocked ? "" : store::get("user", "");
    if (m_isLocked)
        return LoggerDoLog(ILogger::Error, c_category, "the stored credentials can't be opened now");
    m_token = store::unprotect(store::get("key", ""));
    m_password = store::unprotect(store::get("password", ""));
    if (m_token.empty() && m_password.empty())
        m_userId.clear(); // the device has lost its key, so this account is out of reach for good
    if (!HaveCredentials())
    {
        LoggerDoLog(ILogger::Info, c_category, "no credentials found");
        return;
    }
    if (m_password.empty())
    {
        m_password = m_token;
        Store();
    }
    LoggerDoLog(ILogger::Info, c_category, "credentials set, user id %s", m_userId.c_str());
    EventBus::Instance()->m_credentialsChanged.Call();
}

bool CredentialsManager::IsLocked()
{
    if (m_isLocked)
        LoadCredentials();
    return m_isLocked;
}

void CredentialsManager::SetCredentials(const std::string& userId, const std::string& token,
                                        const std::string& password)
{
    LoggerDoLog(ILogger::Info, c_category, "set credentials, user id %s", userId.c_str());
    m_userId = userId;
    m_token = token;
    m_password = password;
    Store();
    EventBus::Instance()->m_credentialsChanged.Call();
}

void CredentialsManager::DropCredentials()
{
    LoggerDoLog(ILogger::Info, c_category, "drop credentials");
    m_userId.clear();
    m_token.clear();
    m_password.clear();
    Store();
    EventBus::Instance()->m_credentialsChanged.Call();
}

void CredentialsManager::Store() const
{
    if (m_isLocked)
        return; // the stored ones may be somebody's only way to his village
    const auto sealed = [](const std::string& secret) { return secret.empty() ? secret : store::protect(secret); };
    const std::string token = sealed(m_token);
    const std::string password = sealed(m_password);
    if (token.empty() != m_token.empty() || password.empty() != m_password.empty())
        return; // the device can't keep them now, and what it has may still lead to a village
    store::set("user", m_userId);
    store::set("key", token);
    store::set("password", password);
    store::flush();
}
