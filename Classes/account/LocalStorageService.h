#pragma once

#include "account/SyncService.h"

/// The game's own account, as stored on the device.
class LocalStorageService final : public SyncService
{
public:
    bool IsActive() const override { return true; }
    bool RetrieveAccount(AccountCallback callback) override;
    const char* GetTag() const override { return "Local"; }
    void FillAuthenticationInfo(JVal& value) const override;
};
