#pragma once

#include "game_logic/loading/LoadingState.h"

namespace Loading
{
/// Reads the downloaded design data.
class LoadLibState final : public ILoadingState
{
public:
    explicit LoadLibState(ILoadingListener* listener) : m_listener(listener) {}

    /// Damaged data are deleted, so that the next loading fetches them again.
    void Update(float) override;
    bool IsFinished() const override { return true; }

private:
    ILoadingListener* m_listener;
};

/// Converts the models that have changed.
class FlatRSXLoadState final : public ILoadingState
{
public:
    explicit FlatRSXLoadState(ILoadingListener* listener) : m_listener(listener) {}

    void Start() override;
    bool IsFinished() const override { return true; }

private:
    ILoadingListener* m_listener;
};

/// Unpacks the resource packs that have changed.
class UnpackState final : public ILoadingState
{
public:
    explicit UnpackState(ILoadingListener* listener) : m_listener(listener) {}

    void Start() override;
    bool IsFinished() const override { return true; }

private:
    ILoadingListener* m_listener;
};
} // namespace Loading
