#pragma once

#include "engine/files/Files.h"
#include "game_logic/loading/LoadingManager.h"
#include "network/GameProtocol.h"
#include "tests/support/driver/Driver.h"

#include <functional>
#include <string>

/// A device and the files that the server has for it. Both outlive the game and the server.
struct Device
{
    Device()
    {
        namespace fs = std::filesystem;
        fs::copy(engine::files::packagePath() + "downloads", host.path() + "downloads", fs::copy_options::recursive);
    }

    bool Has(const std::string& file) const { return std::filesystem::exists(folder.path() + file); }
    std::string Read(const std::string& file) const { return engine::files::readText(folder.path() + file); }

    TemporaryFolder folder;
    TemporaryFolder host;
};

/// The game started on a device, as far as the question for consent.
class Start
{
public:
    explicit Start(const Device& device)
        : game({.start = false, .device = device.folder.path(), .content = device.host.path()})
    {
        LoadingManager& loading = *gc()->GetLoadingManager();
        m_connections.AddConnection(
            loading.GetSignalDlInfo().Connect([this](const Loading::DownloadInfo& info) { progress = info; }));
        m_connections.AddConnection(loading.GetSignalLoadingStateChanged().Connect(
            [this](Loading::ILoadingState*, unsigned long left, unsigned long) { m_isLoaded = left <= 3; }));
    }

    /// "good", or what the game hears of the failure. Ends early when `isEnough` says so.
    std::string Load(const std::function<bool()>& isEnough = [] { return false; })
    {
        LoadingManager& loading = *gc()->GetLoadingManager();
        std::string told;
        m_isLoaded = false;
        loading.Reset();
        loading.DoLoading({.connectionFailed = [&] { told = "connection"; },
                           .done = {},
                           .failed = [&] { told = "failed"; },
                           .banned = {}});
        game.Until([&] {
            gc()->GetProtocol()->Process();
            return m_isLoaded || !told.empty() || isEnough();
        });
        loading.Reset();
        return told.empty() ? "good" : told;
    }

    Driver game;
    Loading::DownloadInfo progress; // as told last

private:
    bool m_isLoaded = false;
    ConnectionContainer m_connections;
};
