/*
 * Runs the loading steps of the app against a test server without the rest of the game. Device
 * holds the app's folder and the server's files, so several starts can share one device. Start
 * plays the loaded game and listens to the loading states: Load creates the states for index,
 * downloads and data one after another, updates each while pumping the line until it finishes, and
 * returns the first error.
 */
#pragma once

#include "game_logic/LoadingManager.h"
#include "game_logic/LoadingStates/LoadedGame.h"
#include "game_logic/LoadingStates/LoadingStateFactory.h"
#include "game_logic/TimeManager.h"
#include "game_logic/gamelib/GameLib.h"
#include "tests/support/GameLine.h"
#include "tests/support/Service.h"
#include "tests/support/Stage.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <gtest/gtest.h>
#include <optional>

/// A device and the files that the server has for it. Both outlive the app and the server.
struct Device
{
    Device()
    {
        namespace fs = std::filesystem;
        // Each device gets its own copy, so a test can change the server's files without touching
        // the package.
        fs::copy(engine::files::packagePath() + "downloads", host.path() + "downloads", fs::copy_options::recursive);
    }

    bool Has(const std::string& file) const { return std::filesystem::exists(folder.path() + file); }
    std::string Read(const std::string& file) const { return engine::files::readText(folder.path() + file); }

    TemporaryFolder folder;
    TemporaryFolder host;
};

/// A server, and the app started on a device: it loads up to the question for consent.
class Start final : public Loading::ILoadedGame, Loading::ILoadingListener
{
public:
    using Step = Loading::LoadingStateFactory::GlobalStep;

    explicit Start(Device& device) : line({0, {}, device.host.path(), {}}, device.folder.path())
    {
        // Comes before the managers, which are all built on the protocol of this line.
        line.StartClient();
        time.emplace(line.protocol.get());
        stats = std::make_unique<StatManager>(line.protocol.get());
        manager = std::make_unique<LoadingManager>(line.protocol.get());
        Sl::Register<ILoadedGame>({static_cast<ILoadedGame*>(this), &Leave});
    }
    ~Start()
    {
        // The state goes first, as it reports to this object, then the managers. The registry gets
        // a null at the end, so it keeps no pointer to a destroyed game.
        m_step.reset();
        manager.reset();
        time.reset();
        Sl::Register<ILoadedGame>({static_cast<ILoadedGame*>(nullptr), &Leave});
    }

    /// The first error, if any. Ends early when `isEnough` says so, and leaves everything as it is then.
    std::optional<Loading::Error> Load(const std::function<bool()>& isEnough = [] { return false; })
    {
        m_error.reset();
        for (const Step step : {Step::Index, Step::Downloads, Step::Data})
        {
            m_step = Loading::LoadingStateFactory::CreateState(this, line.protocol.get(), step);
            m_step->Start();
            const bool isDone = line.Pump([&] {
                m_step->Update(0.1f);
                return m_step->IsFinished() || isEnough();
            });
            EXPECT_TRUE(isDone) << "step " << int(step) << " hangs";
            // Pump returns true for a finished state and for isEnough alike, so isEnough is asked
            // again here. On a break the state stays in m_step, even half done.
            if (m_error || !isDone || isEnough())
                break;
        }
        return m_error;
    }

    GameLib* GetGameLib() override { return &lib; }
    Localization* GetLocalization() override { return &localization; }
    StatManager* GetStatManager() override { return stats.get(); }
    LoadingManager* GetLoadingManager() const override { return manager.get(); }
    void ServerSync() override {}
    bool RequestServerDataSync(bool, bool) override { return false; }
    void CustomError() override {}

    Stage stage;
    GameLine line;
    std::optional<Service<TimeManager>> time;
    // The destructor does not reset this one. It is declared after line and so destroyed before
    // it, while the protocol it was given still exists.
    std::unique_ptr<StatManager> stats;
    std::unique_ptr<LoadingManager> manager;
    GameLib lib;
    Localization localization;
    Loading::DownloadInfo progress; // as told last

private:
    static void Leave(ILoadedGame*) {}

    void OnError(Loading::Error error) override
    {
        // Keeps the first error, so a later one cannot hide it; Delete does not count and lets the
        // steps go on.
        if (!m_error && error != Loading::Error::Delete)
            m_error = error;
    }
    // Each step is expected to end within its own state; one handed on here would not be run by
    // Load.
    void AddState(Loading::StatePtr) override { ADD_FAILURE() << "a state left its step"; }
    void AddNextState(Loading::StatePtr state) override { AddState(std::move(state)); }
    void OnDLInfo(const Loading::DownloadInfo& info) override { progress = info; }
    void OnTexturesLoaded() override {}
    void OnLocalesLoaded() override {}
    void SetNextTempUpdateTs(long) override {}

    Loading::StatePtr m_step;
    std::optional<Loading::Error> m_error;
};
