#pragma once

#include "engine/render/Texture.h"
#include "game_logic/loading/LoadingState.h"

#include <map>
#include <string>

namespace Loading
{
/// Work that is done in one frame, without a word to the listener.
class SingleFrameState : public ILoadingState
{
public:
    bool IsFinished() const final { return true; }
};

/// Begins to measure the time.
class InitialState final : public SingleFrameState
{
    void Update(float) override;
};

/// Deletes what older versions of the app kept.
class MigrateOldSettingState final : public SingleFrameState
{
    void Update(float) override;
};

/// Forgets pictures and models, for their files may be other ones soon.
class ClearCacheState final : public SingleFrameState
{
    void Update(float) override;
};

/// Has files looked up among the downloads, too: first in the folders that hold a file named "searchpath".
class SetPathsState final : public SingleFrameState
{
    void Update(float) override;
};

/// Loads the sheets of pictures that are needed everywhere, as many in a frame as its time allows.
class LoadTexturesState final : public ILoadingState
{
public:
    explicit LoadTexturesState(ILoadingListener* listener) : m_listener(listener) {}

    void Start() override;
    void Update(float seconds) override;
    bool IsFinished() const override { return m_queue.empty(); }

    /// Loads all sheets of the interface at once.
    void LoadInterfaceTextures();

private:
    void AddInterfaceTextures();
    void LoadNext();

    ILoadingListener* m_listener;
    std::map<std::string, engine::PixelFormat> m_queue;
};

/// Reads the texts of the player's language, downloaded ones before those of the app.
class LoadLocalizationState final : public ILoadingState
{
public:
    explicit LoadLocalizationState(ILoadingListener* listener) : m_listener(listener) {}

    void Update(float) override;
    bool IsFinished() const override { return true; }

private:
    ILoadingListener* m_listener;
};
} // namespace Loading
