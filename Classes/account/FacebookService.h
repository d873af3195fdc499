#pragma once

#include "account/SyncService.h"
#include "common/utils/Signals.h"

#include <optional>

/// The player's Facebook account. Used only with the player's consent.
class FacebookService final : public SyncService
{
public:
    FacebookService();

    bool IsActive() const override;
    bool RetrieveAccount(AccountCallback callback) override;
    const char* GetTag() const override { return "Facebook"; }
    void FillAuthenticationInfo(JVal& value) const override;
    void ManualSignIn() override;

    bool IsLoggedIn() const;
    void Logout();

private:
    void OnStatusChanged();

    AccountCallback m_callback;
    std::optional<std::string> m_reportedId; // the user id that the callback was last called with
    ScopedConnection m_idConnection;
};
