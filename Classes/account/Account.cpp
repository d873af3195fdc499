/*
 * Reads a village from the server's answer, deriving its state from the id, and names account
 * types for the log.
 */
#include "account/Account.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"

void VillageSyncData::Read(const JsonValue& answer)
{
    JsonHelper::ReadString(answer, "id", villageId);
    // Depends on the id held after the read. Unbound is not set here, so whoever learns of that
    // has to set it.
    state = villageId.empty() ? Unknown : Found;
    JsonHelper::ReadString(answer, "villageCaption", caption);
    JsonHelper::ReadInt(answer, "level", level);
    JsonHelper::ReadInt(answer, "townHallLevel", townHallLevel);
    JsonHelper::ReadInt(answer, "starmoney", starmoney);
    JsonHelper::ReadBool(answer, "is_payer", isPayer);
    if (state == Found)
        LoggerDoLog(ILogger::Info, "SyncServiceManager", "village credentials found: \"%s\" level %d", caption.c_str(),
                    level);
}

const char* Account::GetTypeTag(Type type)
{
    switch (type)
    {
    case Local:
        return "Local";
    case Keychain:
        return "Keychain";
    case Facebook:
        return "Facebook";
    case GameCenter:
        return "GameCenter";
    case GoogleSignIn:
        return "GoogleSignIn";
    case No:
        return "No";
    }
    // Reached by numbers outside the enum, such as 5, which it skips.
    return "";
}
