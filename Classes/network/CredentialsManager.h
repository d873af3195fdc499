#pragma once

#include <string>

/// The account with which the client logs in. Kept on the device; token and password are secrets.
class CredentialsManager
{
public:
    /// Loads the stored account at the first call.
    static CredentialsManager* Instance();

    bool HaveCredentials() const { return !m_userId.empty(); }
    /// Whether there is a stored account that the device can't open at this moment. Until it can, no other is stored.
    bool IsLocked();
    const std::string& GetUserId() const { return m_userId; }
    const std::string& GetToken() const { return m_token; }
    const std::string& GetPassword() const { return m_password; }

    void SetCredentials(const std::string& userId, const std::string& token, const std::string& password);
    void DropCredentials();

    /// Reads the stored account anew.
    void LoadCredentials();

private:
    void Store() const;

    bool m_isLocked = false;
    std::string m_userId;
    std::string m_token;
    std::string m_password;
};
