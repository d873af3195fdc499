/*
 * Offers the credentials stored on the device as an account like those of the other services.
 * RetrieveAccount calls back before it returns, with type No when nothing is stored, and the proof
 * is read from the same store anew on each call.
 */
#include "account/LocalStorageService.h"

#include "network/CredentialsManager.h"
#include "utils/JsonArgs.h"

bool LocalStorageService::RetrieveAccount(AccountCallback callback)
{
    const CredentialsManager& stored = *CredentialsManager::Instance();
    Account account{stored.GetUserId(),
                    stored.GetToken(),
                    stored.GetPassword(),
                    stored.HaveCredentials() ? Account::Local : Account::No,
                    {}};
    callback(account);
    return true;
}

void LocalStorageService::FillAuthenticationInfo(JVal& value) const
{
    // The server reads the user id inside "password" and the password as the external id.
    const CredentialsManager& stored = *CredentialsManager::Instance();
    value = JVal(Args{{"password", Args{{"userId", stored.GetUserId()}}}, {"externalUserId", stored.GetPassword()}});
}
