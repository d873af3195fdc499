#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"

#include <string>

class GameBuilding;

/// What happened, for whoever cares. Pointers and texts are valid during the call only. Engine thread.
class EventBus
{
public:
    /// The one bus; made by the first call, never destroyed.
    static EventBus* Instance();

    /// The tutorial has ended.
    Signal<> m_tutorialFinished;
    /// Product id, cost, tag (server date and user id) and the premium currency that a store purchase brought.
    Signal<char const*, float, char const*, long> m_purchaseCompleted;
    /// Key and new value of an item that the device reported late.
    Signal<std::string const&, std::string const&> m_deviceInfoChanged;
    /// A new account was registered.
    Signal<> m_registered;
    Signal<> m_credentialsChanged;
    /// An id to be recorded on the server.
    Signal<char const*> m_facebookIdReceived;
    /// "Home", "Visit", "Battle", "Replay", "Crusade", "CrusadeVisit", "Splash", "Edit" or "Mission<defender id>".
    Signal<char const*> m_screenChanged;
    /// Text and rating.
    Signal<char const*, int> m_userFeedback;
    Signal<> m_protocolConnected;
    /// A light recovery has begun: the app came back and checks its link with the server.
    Signal<> m_recovered;
    /// Loading failed in a way that only a restart of the app mends.
    Signal<> m_restartRequired;
    /// The login sync is done.
    Signal<> m_gameReady;
    /// The score, with every arrival of the player's game info.
    Signal<long> m_pvpScoreUpdated;
    /// Asks the map layer now shown to select a building; null clears the selection.
    Signal<GameBuilding*> m_selectBuilding;
    /// A construction or upgrade is complete.
    Signal<GameBuilding const*> m_buildingCompleted;
    /// A construction or upgrade began.
    Signal<GameBuilding*> m_buildingStarted;
    /// The server sent a building's record again.
    Signal<GameBuilding*> m_buildingUpdated;
    /// Buildings were moved or swapped on the home map.
    Signal<> m_buildingsMoved;
    Signal<> m_facebookConnectCanceled;
    Signal<> m_facebookConnected;
    /// The home scene has finished its entering transition.
    Signal<> m_homeSceneReady;
    /// What can be accelerated, or how long it still takes, has changed.
    SafeSignal<> m_accelerationChanged;
    /// The root of the game lib's document, after all tables were loaded.
    Signal<JsonValue const&> m_libLoaded;
};
