// The game's life, its time and the server's side.

#include "Driver.h"

#include "JavaSide.h"
#include "Screen.h"

#include "GameApplication.h"
#include "account/GdprManager.h"
#include "common/network/Http.h"
#include "common/network/PushClient.h"
#include "common/utils/Config.h"
#include "common/utils/Schedule.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/Screen.h"
#include "engine/base/Clock.h"
#include "engine/base/FunctionQueue.h"
#include "engine/files/Files.h"
#include "engine/render/TextureCache.h"
#include "engine/scene/Scene.h"
#include "map_layers/home/HomeScene.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "server/players/Prepared.h"
#include "tests/support/Answers.h"
#include "utils/QXLoggerIniter.h"

#include <thread>

using engine::Director;

namespace
{
constexpr double c_frame = 1.0 / 30; // seconds

/// Real time for what other threads do; it only ends a wait for what never comes.
class Patience
{
public:
    // The end is fixed here, so loops that share one Patience share its time. The steady clock
    // runs on while the game's own clock stands.
    explicit Patience(std::chrono::seconds time) : m_end(std::chrono::steady_clock::now() + time) {}

    /// Gives way to those threads; false when the time is over.
    bool Lasts() const
    {
        std::this_thread::sleep_for(500us);
        return std::chrono::steady_clock::now() < m_end;
    }

private:
    std::chrono::steady_clock::time_point m_end;
};

/// Decoding the package's pictures is most of a start: the next game of this process finds them in the cache.
void KeepPictures()
{
    // The references keep these textures alive from one driver to the next.
    static auto* kept = new std::map<std::string, engine::RefPtr<engine::Texture>>; // never destroyed
    engine::TextureCache::instance().forEach([](const std::string& key, engine::Texture* texture) {
        if (key.starts_with(engine::files::packagePath()))
            (*kept)[key] = texture;
    });
}

int FramesOf(Driver::Seconds time)
{
    // Rounded, not cut off: 0.1 s is 3 frames even if the division falls just short of it. Less
    // than half a frame gives 0.
    return int(std::lround(time.count() / c_frame));
}
} // namespace

Driver::Driver(const char* player, Change prepare, Here here)
    : Driver(Options{.player = player, .prepare = std::move(prepare)}, here)
{
}

Driver::Driver(Options options, Here here)
    : m_options(Checked(std::move(options))),
      stage(m_options.screen),
      server(ServerOptions())
{
    Director::instance().setDrawsFrames(false);
    engine::files::setWritablePath(Device());
    config::Set("server.endpoint", server.Endpoint());
    MakeGame();
    // No destructor runs for an object whose constructor throws, so the game must be taken down
    // here.
    try
    {
        SeatPlayer();
        if (m_options.start)
            ComeHome(here);
    }
    catch (...)
    {
        EndGame();
        throw;
    }
}

Driver::~Driver()
{
    EndGame();
}

Driver::Options Driver::Checked(Options options)
{
    // Runs while the first member is initialised, so the move to another process comes before
    // there is a stage or a server.
    options.java |= JavaSide::IsAlwaysThere();
    if (options.java)
        JavaSide::MoveTestToOwnProcess();
    return options;
}

server::GameServer::Options Driver::ServerOptions() const
{
    static const TemporaryFolder certificates; // made once
    // The clock must stand at the chosen time before the server is built, as the server reads the
    // same clock, in whole seconds.
    engine::clock::stopAt(m_options.time * 1'000'000);
    server::GameServer::Options options;
    options.content = m_options.content.empty() ? engine::files::packagePath() : m_options.content;
    options.certs = certificates.path();
    options.clock = [] { return engine::clock::microseconds() / 1'000'000; };
    options.onUnknownCall = ComplainOfUnknownCall;
    // Without a device folder nothing is written, and the players are gone with the driver.
    if (!m_options.device.empty())
        options.state = m_options.device + "/players.json";
    return options;
}

const std::string& Driver::Device() const
{
    return m_options.device.empty() ? m_folder.path() : m_options.device;
}

/// In the order of the app's Java side.
void Driver::MakeGame()
{
    QXLoggerIniter log;
    LoggerCreate(log);
    engine::files::setSearchPaths({});
    CredentialsManager::Instance()->LoadCredentials();
    if (m_options.java)
        m_java = std::make_unique<JavaSide>(Device());
    else
    {
        m_application = std::make_unique<GameApplication>();
        GameApplication::SetSearchPaths();
        GameController::init();
        if (!m_options.start)
            m_application.reset(); // or the first frame would launch it
    }
    // Relative to a height of 768: both standard screens give 1, one of 1536 would give 2.
    utils::SetResolutionScale(m_options.screen.height / c_wide.height);
    Http::Init();
    Http::SetTrustFile(server.CaFile());
    // Notes the id of each push that the game hears; AwaitsPush compares it with the server's. The
    // lambda holds this, so EndGame drops the connection.
    m_pushes = Sl::Get<network::IPushClient>()->GetSignalOnLogPush().Connect(
        [this](const std::string& id) { m_lastPush = std::atoll(id.c_str()); });
}

void Driver::SeatPlayer()
{
    // A device folder that was played on brings its own credentials. Then no player is added, and
    // prepare doesn't run either.
    if (m_options.player.empty() || CredentialsManager::Instance()->HaveCredentials())
        return;
    const server::Credentials account = server.AddPlayer(m_options.player);
    CredentialsManager::Instance()->SetCredentials(account.userId, account.authKey, account.password);
    Sl::Get<GdprManager>()->SetConsent(true);
    if (m_options.prepare)
    {
        OnServer(m_options.prepare);
        // Comes after the change, so that it works on the player as prepare left him.
        OnServer(server::AcknowledgeTasks);
    }
}

void Driver::EndGame()
{
    Director& director = Director::instance();
    if (m_java)
        stage.step(1, 0); // what that side has posted runs while there is a game
    if (engine::Application* application = engine::Application::current())
    {
        engine::Scheduler::instance().unscheduleAll(application);
        if (m_started && director.isAnimating())
            director.enterBackground(); // a clean end counts as no crash
    }
    // KeepInStep schedules under this driver's address, which must not stay with the scheduler
    // after the driver is gone.
    engine::Scheduler::instance().unscheduleAll(this);
    KeepPictures();
    m_pushes = {};
    stage.scene().removeAllChildren();
    director.close();
    director.setDrawsFrames(false);
    SoundHelper::GetDension()->ResumeAll(); // the next game doesn't come from the background
    GameController::destroy();
    m_application.reset();
    m_java.reset();
    // From here on, settings of the whole process are put back, which the next driver would
    // otherwise inherit.
    Http::sharedInstance()->ClearData();
    engine::files::setSearchPaths({});
    utils::SetResolutionScale(1);
}

void Driver::Start()
{
    // A second call does nothing, so ComeHome may follow an explicit Start.
    if (std::exchange(m_started, true))
        return;
    // With start = false MakeGame has thrown the application away again, so it is made anew here.
    if (!m_java && !m_application)
        m_application = std::make_unique<GameApplication>();
    Step();
}

void Driver::ComeHome(Here here)
{
    Start();
    if (!Await([this] { return IsHome() && gc()->IsSynced(); }, 60s))
        Fail("The game didn't come home", here);
    const Patience patience(20s);
    // AwaitsPush takes "no push yet" for "nothing to wait for", so Settle alone could return
    // before the first one is sent. Time stands still in these frames.
    while (!server.LastPushTo(PlayerId()) && patience.Lasts())
        Frame(0);
    Settle(here);
}

bool Driver::IsHome() const
{
    return dynamic_cast<HomeScene*>(Director::instance().runningScene());
}

void Driver::LeaveFor(Seconds time)
{
    Director::instance().enterBackground();
    // The whole absence is one frame, played while the game is in the background.
    Frame(time.count());
    Director::instance().enterForeground();
    Step();
}

// Time

void Driver::Frame(double seconds)
{
    // Blocks in real time until the server has dealt with earlier calls, so their answers are
    // there for this frame on a slow machine too.
    AwaitAnswers(server);
    KeepInStep();
    stage.step(1, seconds);
    if (m_java)
        m_java->Turn();
}

/// Other threads would race with the end of the frame, where what they have posted is run.
void Driver::KeepInStep()
{
    // Processing a push raises m_lastPush and so ends the loop. When patience runs out the frame
    // goes on regardless; it is Settle that fails the test.
    for (const Patience patience(m_options.patience); AwaitsPush() && patience.Lasts();)
    {
        engine::runPostedFunctions();
        Sl::Get<network::IPushClient>()->Process();
    }
    if (m_java)
        ScheduleOnce([](float) { JavaSide::CatchUp(); }, this, 0, "Driver::KeepInStep"); // after the game's timers
}

void Driver::Step(int frames)
{
    for (int i = 0; i < frames; ++i)
        Frame(c_frame);
}

void Driver::Wait(Seconds time)
{
    Step(FramesOf(time));
}

bool Driver::AwaitsPush()
{
    // Ids have to grow: with 7 sent and 6 heard, one is on its way. Without a connection nothing
    // can arrive, so nothing is awaited.
    return Sl::Get<network::IPushClient>()->IsConnected() && server.LastPushTo(PlayerId()).value_or(0) > m_lastPush;
}

void Driver::Settle(Here here)
{
    const Patience patience(60s);
    for (int quiet = 0, frames = 0; quiet < c_quietFrames; ++frames)
    {
        // 30 s are 900 frames. The frames of length 0 below aren't counted; they have the
        // real-time patience, one for the whole call.
        if (frames > FramesOf(30s))
            Fail("Game and server never come to rest; the last call was " + server.Calls().back().name, here);
        Step();
        quiet = Http::sharedInstance()->IsIdle() ? quiet + 1 : 0;
        // A push may make the game send calls, so each one starts the count of quiet frames again.
        for (; AwaitsPush(); quiet = 0)
        {
            if (!patience.Lasts())
                Fail("A push didn't arrive", here);
            Frame(0);
        }
    }
}

void Driver::Skip(Seconds time, Here here)
{
    Settle(here);
    Frame(time.count());
    Settle(here);
}

/// When the game's time is used up, other threads still get a while of real time.
bool Driver::Await(const std::function<bool()>& holds, Seconds limit)
{
    // Checks before it steps, so what holds already costs no frame. The limit counts only the
    // steps made here, 1800 for 60 s; frames that the condition plays itself come on top.
    for (int frames = FramesOf(limit); frames > 0; --frames)
    {
        if (holds())
            return true;
        Step();
    }
    for (const Patience patience(m_options.patience); !holds(); Frame(0))
        if (!patience.Lasts())
            return false;
    return true;
}

void Driver::Until(const std::function<bool()>& holds, Seconds limit, Here here)
{
    if (!Await(holds, limit))
        Fail("It didn't happen within " + std::to_string(int(limit.count())) + " s", here);
}

// The server's side

const std::string& Driver::PlayerId() const
{
    return CredentialsManager::Instance()->GetUserId();
}

server::Player Driver::Record(const std::string& userId, Here here)
{
    Settle(here);
    server::Player copy;
    const auto read = [&](server::Turn& turn) {
        // The way through JSON gives a copy of its own, with just the fields that are written
        // there; the caller can keep it while the server goes on.
        server::FromJson(server::ToJson(turn.player), copy);
        copy.refusals = turn.player.refusals; // which isn't kept
    };
    if (!server.WithPlayer(userId.empty() ? PlayerId() : userId, read))
        Fail("The server doesn't know that player", here);
    return copy;
}

void Driver::OnServer(const Change& change)
{
    // Unlike Fail, this notes the failure and lets the test go on.
    EXPECT_TRUE(server.WithPlayer(PlayerId(), change)) << "The server doesn't know the player";
}

void Driver::Give(const server::Amounts& resources, Here here)
{
    server.Give(PlayerId(), resources);
    // The server's change alone doesn't reach the game; this request fetches it, and Settle waits
    // for the answer.
    gc()->GetProtocol()->AddRequestToBatch("state", "state", false);
    Settle(here);
}

std::vector<std::string> Driver::Sent(const std::string& call, Here here)
{
    Settle(here);
    std::vector<std::string> arguments;
    // A repeated call is skipped, so that it counts once. Calls that came without a user count as
    // this player's.
    for (const server::ReceivedCall& received : server.Calls())
        if (received.name == call && !received.repeated && (received.userId.empty() || received.userId == PlayerId()))
            arguments.push_back(received.args);
    return arguments;
}

RawPlayer Driver::AddPlayer(const std::string& name)
{
    return RawPlayer(server, server.AddPlayer(name));
}

void Driver::Fail(const std::string& what, Here here)
{
    const std::string text = what + ".\nOn the screen: " + screen::Summary(Director::instance().runningScene());
    stage.shot("failed");
    // This only records the failure, at the line of the test's own call; LeaveTest is what ends
    // the test.
    ADD_FAILURE_AT(here.file_name(), int(here.line())) << text;
    LeaveTest();
}
