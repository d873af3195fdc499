#pragma once

#include "common/utils/Signals.h"
#include "game_logic/gamelib/GameLibListener.h"

#include <string>

class GameProtocol;

/// Offers support before the next start when the game keeps dying on the way up. The static part works before anything
/// else of the game exists, from the stored values and the built-in texts alone.
class LoginErrorManager final : public GameLibListener
{
public:
    /// Starts of the program since the game last came up.
    static unsigned long GetCrashCount();
    static void SetCrashCount(unsigned long count);
    static unsigned long GetCrashCountLimit();
    static bool GetEnabled();
    /// Seconds the game must stay up, after its data was loaded, to count as up.
    static int GetResetTimeout();

    /// Stores the player's answer to the support dialog, for the next login to report.
    static void RememberAnswer(bool wantsSupport);

    // The support dialog's texts, valid until the same text is replaced.
    static const char* GetHeaderText();
    static const char* GetMsgText();
    static const char* GetTryButtonText();
    static const char* GetSupportButtonText();
    /// The language chosen in the game, else the device's.
    static std::string GetLang();

    explicit LoginErrorManager(GameProtocol* protocol);
    ~LoginErrorManager() override;

    void OnGotLibData(const JsonValue& root) override;

private:
    ScopedConnection m_statusConnection;
};
