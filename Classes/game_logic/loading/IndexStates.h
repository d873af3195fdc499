#pragma once

#include "game_logic/loading/LoadingState.h"
#include "game_logic/loading/ResourceIndex.h"
#include "game_logic/loading/ResourceLoadState.h"

#include <memory>
#include <string>
#include <vector>

namespace Loading
{
using SharedIndex = std::shared_ptr<ResourceIndex>;

/// Reads the index and makes sure that its list of event files is on the device, then has the index processed.
class CheckTempIndexState final : public AbstractLoadingState
{
public:
    explicit CheckTempIndexState(ILoadingListener* listener) : m_listener(listener) {}
    bool IsFinished() const override { return true; }

private:
    void UpdateImpl(float) override;

    ILoadingListener* m_listener;
};

/// Fetches the list of event files, then has the index processed.
class DownloadTempIndexState final : public ResourceLoadState
{
public:
    DownloadTempIndexState(const std::string& key, const IndexEntry& entry, ILoadingListener* listener,
                           SharedIndex index);

private:
    void OnLoadingDoneImpl(bool success) override;

    SharedIndex m_index;
};

/// Brings the download folder in line with the index: has missing files fetched and others deleted. Waits for the
/// server's time, by which event files come and go.
class ProcessIndexState final : public AbstractLoadingState
{
public:
    /// The state also takes the event files that aren't needed now out of this index.
    ProcessIndexState(ILoadingListener* listener, SharedIndex index) : m_listener(listener), m_index(std::move(index))
    {
    }
    bool IsFinished() const override { return m_isFinished; }

private:
    void UpdateImpl(float) override;
    void Download(const ResourceIndex::Entries& missing);
    void DeleteOdd(const std::vector<std::string>& files, const ResourceIndex::Entries& missing);
    void ScheduleNextUpdate(int64_t nextDue, int64_t nextLapse);

    ILoadingListener* m_listener;
    SharedIndex m_index;
    bool m_isFinished = false;
};

/// Checks after a pause that the event files on the device are still the ones that are needed.
class SimpleProcessIndexState final : public AbstractLoadingState
{
public:
    explicit SimpleProcessIndexState(ILoadingListener* listener) : m_listener(listener) {}
    void Start() override;
    bool IsFinished() const override { return m_isFinished; }

private:
    void UpdateImpl(float) override;

    ILoadingListener* m_listener;
    bool m_isFinished = false;
};

/// Deletes files from the download folder, and folders that become empty.
class DeleteResourceState final : public ILoadingState
{
public:
    DeleteResourceState(std::vector<std::string> keys, ILoadingListener* listener)
        : m_keys(std::move(keys)),
          m_listener(listener)
    {
    }
    void Update(float) override;
    bool IsFinished() const override { return true; }

private:
    std::vector<std::string> m_keys;
    ILoadingListener* m_listener;
};

/// The key of the list of event files. Every 365 days there is a new one.
std::string TempIndexKey();
} // namespace Loading
