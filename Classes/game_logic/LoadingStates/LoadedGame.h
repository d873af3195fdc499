#pragma once

class GameLib;
class LoadingManager;
class Localization;
class StatManager;

namespace Loading
{
/// What the loading asks of the game that it loads. The game controller is it, and registers itself as such.
class ILoadedGame
{
public:
    virtual GameLib* GetGameLib() = 0;
    virtual StatManager* GetStatManager() = 0;
    virtual Localization* GetLocalization() = 0;
    virtual LoadingManager* GetLoadingManager() const = 0;

    /// Asks for everything about the player; the event bus tells when the game is ready.
    virtual void ServerSync() = 0;
    /// Asks again for what may have changed. True when a full reload begins instead.
    virtual bool RequestServerDataSync(bool withBuildings, bool checkTempUpdate) = 0;
    /// Ends the session with the dialog for errors without a text of their own.
    virtual void CustomError() = 0;

protected:
    ~ILoadedGame() = default;
};
} // namespace Loading
