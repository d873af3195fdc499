#pragma once

#include "game_logic/loading/LoadingState.h"

#include <string>

class GameProtocol;

namespace Loading
{
class AbstractResourceLoadState;
struct IndexEntry;
} // namespace Loading

/// Makes the loading's states.
namespace Loading::LoadingStateFactory
{
/// The steps of a full loading.
enum class GlobalStep : uint8_t
{
    Index,     // texts, the version of the resource index, the server's time
    Downloads, // the files that the index names
    Data,      // textures, texts, design data, models and packs
    Consent,
    Sync, // log in and get the player's data
    Home
};

/// Makes a step with all its states. They report to the step, and the step to the listener.
StatePtr CreateState(ILoadingListener* listener, GameProtocol* protocol, GlobalStep step);

/// The state that fetches a file of the index, by the kind of the file.
std::unique_ptr<AbstractResourceLoadState> CreateResourceLoadState(const std::string& key, const IndexEntry& entry,
                                                                   ILoadingListener* listener);

/// Loads the interface's textures before it returns.
void LoadInterfaceTextures(ILoadingListener* listener);
} // namespace Loading::LoadingStateFactory
