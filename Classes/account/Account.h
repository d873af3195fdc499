#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <string>

/// What the server knows of the village behind an account.
struct VillageSyncData
{
    enum State : int32_t
    {
        Unknown,
        Unbound, // the server knows no village for this external account
        Found
    };

    std::string villageId; // the game user id of its owner
    std::string caption;
    std::string source; // the tag of the service that found it
    int32_t level = 0;
    int32_t townHallLevel = 0;
    int32_t starmoney = 0;
    bool isPayer = false;
    State state = Unknown;

    /// Members that are missing leave their fields alone. An answer without an id knows no village.
    void Read(const JsonValue& answer);
};

/// An account of one of the sign-in services, with its village.
struct Account
{
    enum Type : int32_t
    {
        Local,
        Keychain,
        Facebook,
        GameCenter,
        GoogleSignIn,
        No = 6
    };

    /// The type's name for the log; empty for unknown values.
    static const char* GetTypeTag(Type type);

    /// Whether the account is with an outside service such as Google, and not one that this device has stored.
    bool IsExternal() const { return type > Keychain; }

    // The game's user id for a local account, else the service's.
    std::string userId;
    std::string token;
    std::string password; // local accounts only
    Type type = No;
    VillageSyncData village;
};
