#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"

#include <string>

class GameBuilding;

/// The process-wide signals, by which parts of the game hear of one another without knowing each other. Texts and
/// pointers are valid only during the call. Engine thread only.
class EventBus
{
public:
    static EventBus* Instance();

    Signal<> m_tutorialFinished;
    /// Product id, cost, a tag that names the purchase, and the premium currency it brought.
    Signal<const char*, float, const char*, long> m_purchaseCompleted;
    /// The key and value of a device datum that arrived later than the others.
    Signal<const std::string&, const std::string&> m_deviceInfoChanged;
    Signal<> m_registered;
    Signal<> m_credentialsChanged;
    Signal<const char*> m_facebookIdReceived;
    /// The name of the screen now shown; a mission is "Mission" followed by its defender's id.
    Signal<const char*> m_screenChanged;
    /// What the player wrote and the number of stars.
    Signal<const char*, int> m_userFeedback;
    Signal<> m_protocolConnected;
    /// The app came back and its link to the server is being verified.
    Signal<> m_recovered;
    /// Loading failed in a way that only a restart of the app mends.
    Signal<> m_restartRequired;
    /// The login sync has finished.
    Signal<> m_gameReady;
    Signal<long> m_pvpScoreUpdated;
    /// Asks the map on show to select a building; null clears the selection.
    Signal<GameBuilding*> m_selectBuilding;
    /// Built or upgraded to the end.
    Signal<const GameBuilding*> m_buildingCompleted;
    Signal<GameBuilding*> m_buildingStarted;
    /// The server sent the building anew.
    Signal<GameBuilding*> m_buildingUpdated;
    Signal<> m_buildingsMoved;
    Signal<> m_facebookConnectCanceled;
    Signal<> m_facebookConnected;
    /// The home scene's entering transition has ended.
    Signal<> m_homeSceneReady;
    /// What can be accelerated, or for how long, has changed.
    SafeSignal<> m_accelerationChanged;
    /// The whole document of the game data, after all tables were loaded from it.
    Signal<const JsonValue&> m_libLoaded;

private:
    EventBus() = default;
    ~EventBus() = default;
};
