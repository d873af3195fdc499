#include "game_logic/loading/LoadingStateFactory.h"

#include "account/GdprLoadingState.h"
#include "game_logic/gamelib/GameLib.h"
#include "game_logic/loading/ComplexState.h"
#include "game_logic/loading/DataStates.h"
#include "game_logic/loading/IndexStates.h"
#include "game_logic/loading/ResourceLoadState.h"
#include "game_logic/loading/ServerStates.h"
#include "game_logic/loading/StartupStates.h"
#include "game_logic/loading/StoredIndex.h"
#include "utils/Localization.h"

namespace Loading::LoadingStateFactory
{
StatePtr CreateState(ILoadingListener* listener, GameProtocol* protocol, GlobalStep step)
{
    auto state = std::make_unique<ComplexState>(listener);
    const auto add = [&]<class State>(std::unique_ptr<State> part) { state->AddState(std::move(part)); };
    ILoadingListener* const self = state.get();

    // They start, and work in each frame, in this order.
    switch (step)
    {
    case GlobalStep::Index:
        add(std::make_unique<LoadLocalizationState>(self));
        add(std::make_unique<InitialState>());
        add(std::make_unique<MigrateOldSettingState>());
        add(std::make_unique<CheckIndexVersionState>(protocol, self));
        add(std::make_unique<ClearCacheState>());
        add(std::make_unique<GetTimeState>());
        break;
    case GlobalStep::Downloads:
        add(std::make_unique<CheckTempIndexState>(self));
        break;
    case GlobalStep::Data:
        add(std::make_unique<LoadTexturesState>(self));
        add(std::make_unique<SetPathsState>());
        add(std::make_unique<LoadLocalizationState>(self));
        add(std::make_unique<LoadLibState>(self));
        add(std::make_unique<FlatRSXLoadState>(self));
        add(std::make_unique<UnpackState>(self));
        break;
    case GlobalStep::Consent:
        add(GdprLoadingState::Create());
        break;
    case GlobalStep::Sync:
        add(std::make_unique<ServerSyncState>(protocol, self));
        break;
    case GlobalStep::Home:
        add(std::make_unique<TransitToHomeState>());
        break;
    }
    return state;
}

std::unique_ptr<AbstractResourceLoadState> CreateResourceLoadState(const std::string& key, const IndexEntry& entry,
                                                                   ILoadingListener* listener)
{
    if (key == GameLib::c_key)
        return std::make_unique<LibDownloadState>(key, entry, listener);
    if (Localization::IsLocalizationFile(key))
        return std::make_unique<LocaleDownloadState>(key, entry, listener);
    return std::make_unique<ResourceLoadState>(key, entry, listener);
}

void LoadInterfaceTextures(ILoadingListener* listener)
{
    LoadTexturesState(listener).LoadInterfaceTextures();
}
} // namespace Loading::LoadingStateFactory
