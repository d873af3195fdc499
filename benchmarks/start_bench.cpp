/*
 * Measures the start of the whole game against a real server, each in a forked process of its own.
 * The parent stays idle and learns the figures through pipes: the server sends its port, then a
 * game sends the seconds to its village and its memory at the home scene. The numbers carry no
 * names, so both sides rely on their order. StartGame keeps the server for all its games and
 * starts them one after another.
 */
#include "Bench.h"

#include "GameApplication.h"
#include "account/GdprManager.h"
#include "common/network/Http.h"
#include "common/utils/Config.h"
#include "common/utils/MasterSLocator.h"
#include "engine/files/Files.h"
#include "game_logic/GameController.h"
#include "server/GameServer.h"
#include "tests/support/TemporaryFolder.h"
#include "utils/EventBus.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <sys/wait.h>
#include <unistd.h>

namespace
{
/// A process that begins as a copy of this one, which has done nothing yet. It ends with its work or with its handle.
class Child
{
public:
    explicit Child(const std::function<void(FILE* tell)>& work)
    {
        int ends[2];
        // The pipe must exist before the fork, so that both processes have its ends.
        if (pipe(ends) != 0 || (m_process = fork()) < 0)
            std::abort();
        if (m_process == 0)
        {
            FILE* tell = fdopen(ends[1], "w");
            work(tell);
            std::fflush(tell);
            // The child never leaves this constructor. _exit also skips the destructors and exit
            // handlers that it took over from the parent, which is why the stream is flushed by
            // hand.
            _exit(0);
        }
        // With the parent's writing end closed, the child holds the last one. If it dies early,
        // Hear meets the end of the stream and aborts, where it would otherwise wait for good.
        close(ends[1]);
        m_told = fdopen(ends[0], "r");
    }
    ~Child()
    {
        // The server sleeps until this signal. A game that has ended already is unharmed by it,
        // and waitpid then clears away its entry.
        kill(m_process, SIGTERM);
        waitpid(m_process, nullptr, 0);
        std::fclose(m_told);
    }
    // A copy would end the same process and close the same stream a second time.
    Child(const Child&) = delete;

    /// Waits for the next number.
    double Hear() const
    {
        double value = 0;
        if (std::fscanf(m_told, "%lf", &value) != 1)
            std::abort();
        return value;
    }

private:
    pid_t m_process = -1;
    FILE* m_told = nullptr;
};

struct Start
{
    double seconds;   // until the player's village is there
    double megabytes; // resident at the home scene
};

double ResidentMegabytes()
{
    long pages = 0;
    FILE* file = std::fopen("/proc/self/statm", "r");
    // The first number, the total size, is skipped and not counted by fscanf; the second is the
    // resident pages. 25,000 pages of 4096 bytes make 102.4 MB.
    if (!file || std::fscanf(file, "%*d %ld", &pages) != 1)
        std::abort();
    std::fclose(file);
    return double(pages) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

/// Plays until the home scene stands, at the game's own frame rate.
void Play(FILE* tell)
{
    // Taken before any setup, so that search paths and controllers count as part of the start.
    const auto start = std::chrono::steady_clock::now();
    GameApplication::SetSearchPaths();
    GameController::init();
    Sl::Get<GdprManager>()->SetConsent(true);
    GameApplication application;

    // Holds both connections while the director runs below.
    ConnectionContainer connections;
    // This number stays in the stream's buffer until the next handler flushes. That doesn't change
    // it, as the time is taken when the event comes.
    connections.AddConnection(EventBus::Instance()->m_gameReady.Connect([&] {
        std::fprintf(tell, "%f\n", std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }));
    connections.AddConnection(EventBus::Instance()->m_homeSceneReady.Connect([&] {
        std::fprintf(tell, "%f\n", ResidentMegabytes());
        std::fflush(tell);
        // Ends the process at once, without taking the game down, which isn't part of the
        // measurement.
        _exit(0);
    }));
    engine::Director::instance().run();
}

/// Starts a game that was just installed, then again; the last one counts.
Start StartGame(int times)
{
    const TemporaryFolder certificates;
    // All games of one call share this folder. What the first one leaves in it is what makes the
    // second start warm.
    const TemporaryFolder device;
    const std::string content = std::getenv("QZK_CONTENT");
    const Child server([&](FILE* tell) {
        const server::GameServer running({0, {}, content, certificates.path()});
        std::fprintf(tell, "%d\n", running.Port());
        // The child sleeps next and doesn't reach the flush at the end of its work, so the port
        // has to be sent off here.
        std::fflush(tell);
        pause();
    });
    // Waits until the server is built, so no game starts before it.
    const int port = int(server.Hear());

    Start result{};
    while (times-- > 0)
    {
        const Child game([&](FILE* tell) {
            engine::files::setWritablePath(device.path());
            config::Set("server.endpoint", "https://localhost:" + std::to_string(port) + "/api/");
            config::Set("server.trust", certificates.path() + "ca.pem");
            Play(tell);
        });
        // Each turn overwrites the figures of the one before, so with times = 2 the second start
        // is returned. The game's process is gone before the next begins.
        result.seconds = game.Hear();
        result.megabytes = game.Hear();
    }
    return result;
}
} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv,
                     {{"start_cold", "s", [] { return StartGame(1).seconds; }},
                      {"start_warm", "s", [] { return StartGame(2).seconds; }},
                      {"memory", "MB", [] { return StartGame(1).megabytes; }}});
}
