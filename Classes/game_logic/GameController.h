#pragma once

#include <cstdint>

class GameInfo;
class GameProtocol;
class LoadingManager;
class StatManager;

/// Owns the connection to the server, the player's records and the managers, and keeps the game going. Engine thread
/// only.
class GameController
{
public:
    /// Makes the one controller; a second call does nothing.
    static void init();
    /// Null before init.
    static GameController* sharedInstance();

    /// Once, after the splash scene is on its way: loading begins in the next frame.
    void Start();
    /// In the next frame; a full recovery loads everything anew. Nothing before the game has started.
    void Recover(bool full);

    bool IsConnected() const;
    /// The server's time, that many seconds from now.
    int GetTime(int seconds) const;
    /// Seconds until a moment of server time; negative once it has passed.
    int64_t GetTimeLeft(int64_t timestamp) const;

    const GameInfo& GetGameInfo() const;
    StatManager* GetStatManager() const;
    LoadingManager* GetLoadingManager() const;
};

inline GameController* gc()
{
    return GameController::sharedInstance();
}
