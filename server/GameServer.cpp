#include "server/GameServer.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <ctime>
#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <thread>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "server/Api.h"
#include "server/Certificates.h"
#include "server/Door.h"
#include "server/Files.h"
#include "server/Pages.h"
#include "server/PushChannel.h"
#include "server/ResourceHost.h"
#include "server/calls/BattleShapes.h"
#include "server/players/Prepared.h"
#include "server/rules/Neighbours.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/state/Store.h"

namespace server
{

namespace
{

constexpr std::string_view c_apiPath = "/api/";
constexpr std::string_view c_statisticsPath = "/api/clientStat";
constexpr std::string_view c_offersPath = "/delivery/mobilePanel.php";
constexpr std::string_view c_resourcesPath = "/res/";
constexpr std::chrono::seconds c_saveInterval{1};
constexpr std::chrono::minutes c_lastTries{5}; // to save, once nobody plays any more

/// A folder that lives as long as its owner, unless the caller named one that stays.
class Folder
{
public:
    explicit Folder(std::filesystem::path path) : m_path(std::move(path))
    {
        if (!m_path.empty())
            return;
        std::string name = (std::filesystem::temp_directory_path() / "gameserver-XXXXXX").string();
        if (!mkdtemp(name.data()))
            throw std::runtime_error("cannot make a temporary folder");
        m_path = name;
        m_temporary = true;
    }
    ~Folder()
    {
        std::error_code ignored;
        if (m_temporary)
            std::filesystem::remove_all(m_path, ignored);
    }
    Folder(const Folder&) = delete;
    Folder& operator=(const Folder&) = delete;

    const std::filesystem::path& Path() const { return m_path; }

private:
    std::filesystem::path m_path;
    bool m_temporary = false;
};

/// Keeps a port of this machine, any free one for 0, from all others while no door listens there: then whoever knocks
/// is refused. When the port can't be had, the door reports it.
class KeptPort
{
public:
    explicit KeptPort(int wanted) : m_number(wanted)
    {
        const int shared = 1; // with the door
        ::setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &shared, sizeof shared);
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_port = htons(static_cast<uint16_t>(wanted));
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof place;
        if (::bind(m_socket, reinterpret_cast<const sockaddr*>(&place), size) == 0 &&
            ::getsockname(m_socket, reinterpret_cast<sockaddr*>(&place), &size) == 0)
            m_number = ntohs(place.sin_port);
    }
    ~KeptPort() { ::close(m_socket); }
    KeptPort(const KeptPort&) = delete;
    KeptPort& operator=(const KeptPort&) = delete;

    int Number() const { return m_number; }

private:
    int m_socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int m_number;
};

/// Keeps the latest of what was asked for.
void Note(std::vector<std::string>& notes, const std::string& text)
{
    constexpr size_t c_most = 4000; // of up to 16 KB
    if (notes.size() >= c_most)
        notes.erase(notes.begin());
    notes.push_back(text);
}

void NameUnknownCall(const std::string& name)
{
    std::fprintf(stderr, "game server: UNKNOWN CALL %s\n", name.c_str());
}

} // namespace

/// Everything but the constructor runs on one thread, which serves the door; other threads hand it work and wait.
class GameServer::Impl
{
public:
    explicit Impl(const Options& options)
        : m_clock(options.clock),
          m_store(options.state),
          m_certificatesFolder(options.certs),
          m_certificates(m_certificatesFolder.Path()),
          m_resources(options.content, Now()),
          m_port(options.port)
    {
        m_game.data = GameData::Load(options.content);
        const std::string proofKey = Text(Parse(ReadFile(options.content / "config/settings.json")), "dev.proofKey");
        m_game.proofKey = proofKey.empty() ? "development" : proofKey;
        m_game.world = m_store.Load();
        if (m_game.world.players.empty())
            AddNeighbours(m_game.world, m_game.data, Now());
        m_game.newcomers = GrowthNamed(options.newcomers);
        m_game.matesAct = !options.state.empty(); // a world for one test stands still
        if (m_game.matesAct && !m_clock)
            m_game.random.seed(static_cast<uint32_t>(Now())); // or each start would bring the same luck
        m_game.onUnknownCall = options.onUnknownCall ? options.onUnknownCall : NameUnknownCall;
        m_game.now = [this] { return Now(); };
        m_game.keep = [this] { m_nextSave = {}; };
        m_game.push = [this](const std::string& userId, std::string_view type, const Json& body) {
            return m_door && m_push.Send(*m_door, userId, type, body);
        };
        m_game.indexer = [this] { return m_resources.Indexer(Port()); };
        OpenDoor(m_certificates.Server());
        m_game.port = m_port.Number();
        m_thread = std::thread([this] { Loop(); });
    }

    ~Impl()
    {
        Do([this] { m_ending = true; });
        m_thread.join();
    }

    int Port() const { return m_port.Number(); }
    const Certificates& Authority() const { return m_certificates; }
    int64_t Now() const { return (m_clock ? m_clock() : std::time(nullptr)) + m_shift; }

    /// Runs the work on the server's thread and hands back what it returns.
    template <class Work>
    auto Do(Work work) -> decltype(work())
    {
        std::packaged_task<decltype(work())()> task(std::move(work));
        auto result = task.get_future();
        {
            const std::lock_guard lock(m_mutex);
            m_tasks.emplace_back([&task] { task(); });
            if (m_door)
                m_door->Wake();
        }
        m_wakeUp.notify_one();
        return result.get();
    }

    void FailNext(Fault fault, int times, const std::string& callName)
    {
        if (fault == Fault::ConnectionRefused)
            CloseDoor();
        else if (fault == Fault::WrongCertificate)
            OpenDoor(m_certificates.Stranger());
        else if (fault == Fault::DyingPush)
            m_push.SetDying(*m_door, true);
        else
            m_api.FailNext(fault, times, callName);
    }

    void Heal()
    {
        m_api.Heal();
        OpenDoor(m_certificates.Server());
        m_push.SetDying(*m_door, false);
    }

    Game m_game;
    Api m_api{m_game};
    PushChannel m_push{m_game.world};
    std::vector<std::string> m_statistics;
    std::vector<std::string> m_requested; // resources
    std::atomic<int64_t> m_shift = 0;

private:
    HttpReply Answer(const HttpRequest& request)
    {
        if (request.path.starts_with(c_statisticsPath))
        {
            Note(m_statistics, request.query);
            return {};
        }
        if (request.path == c_apiPath && request.method == "POST")
        {
            m_changed = true;
            HttpReply reply = m_api.Answer(request);
            SaveWhenDue();
            return reply;
        }
        if (request.path == c_offersPath)
            return OffersPage(request.query, m_game.world, Port());
        if (auto page = TextPage(request.path, request.header("x-language")))
            return *std::move(page);
        return Resource(request.path);
    }

    HttpReply Resource(const std::string& path)
    {
        const std::string resource = path.substr(std::min(path.size(), c_resourcesPath.size()));
        Note(m_requested, resource);
        return m_api.Spoil(m_resources.Answer(path), resource);
    }

    void CloseDoor()
    {
        const std::lock_guard lock(m_mutex);
        m_door.reset();
        m_push.OnDoorGone();
        m_identity.clear();
    }

    void OpenDoor(const Identity& identity)
    {
        if (m_door && m_identity == identity.certificate)
            return;
        CloseDoor();
        auto door =
            std::make_unique<Door>(Port(), identity,
                                   Door::Handlers{[this](const HttpRequest& request) { return Answer(request); },
                                                  [this](Door::SocketId socket, const std::string& text) {
                                                      m_push.OnText(*m_door, socket, text);
                                                  },
                                                  [this](Door::SocketId socket) { m_push.OnClosed(socket); }});
        const std::lock_guard lock(m_mutex);
        m_door = std::move(door);
        m_identity = identity.certificate;
    }

    void RunTasks()
    {
        std::deque<std::function<void()>> tasks;
        {
            const std::lock_guard lock(m_mutex);
            tasks.swap(m_tasks);
        }
        for (const auto& task : tasks)
            task();
    }

    void Loop()
    {
        for (RunTasks(); !m_ending; RunTasks())
        {
            if (m_door)
                m_door->Serve(c_saveInterval);
            else
            {
                std::unique_lock lock(m_mutex);
                m_wakeUp.wait_for(lock, c_saveInterval, [this] { return !m_tasks.empty(); });
            }
            SaveWhenDue();
        }
        CloseDoor();
        const auto giveUp = std::chrono::steady_clock::now() + c_lastTries;
        while (!Save() && std::chrono::steady_clock::now() < giveUp)
            std::this_thread::sleep_for(c_saveInterval);
    }

    void SaveWhenDue()
    {
        if (!m_changed || std::chrono::steady_clock::now() < m_nextSave)
            return;
        m_changed = !Save();
        m_nextSave = std::chrono::steady_clock::now() + c_saveInterval; // saving may take longer than that
    }

    /// False when the disk is full, say. That must not end the game of those who play: it is tried again.
    bool Save()
    {
        try
        {
            m_store.Save(m_game.world);
            return true;
        }
        catch (const std::exception& error)
        {
            std::fprintf(stderr, "game server: STATE NOT SAVED: %s\n", error.what());
            return false;
        }
    }

    std::function<int64_t()> m_clock;
    Store m_store;
    Folder m_certificatesFolder;
    Certificates m_certificates;
    ResourceHost m_resources;
    KeptPort m_port;

    std::mutex m_mutex; // guards the tasks and the change of the door
    std::condition_variable m_wakeUp;
    std::deque<std::function<void()>> m_tasks;
    std::unique_ptr<Door> m_door;
    std::filesystem::path m_identity;
    bool m_ending = false;
    bool m_changed = false;
    std::chrono::steady_clock::time_point m_nextSave{};
    std::thread m_thread;
};

GameServer::GameServer(Options options) : m_impl(std::make_unique<Impl>(options)) {}
GameServer::~GameServer() = default;

int GameServer::Port() const
{
    return m_impl->Port();
}

std::string GameServer::Endpoint() const
{
    return "https://localhost:" + std::to_string(Port()) + std::string(c_apiPath);
}

std::string GameServer::CaFile() const
{
    return m_impl->Authority().Authority().string();
}

void GameServer::FailNext(Fault fault, int times, const std::string& callName)
{
    m_impl->Do([&] { m_impl->FailNext(fault, times, callName); });
}

void GameServer::Heal()
{
    m_impl->Do([&] { m_impl->Heal(); });
}

bool GameServer::KeepsSilent() const
{
    return m_impl->Do([&] { return m_impl->m_api.KeepsSilent(); });
}

void GameServer::SetAnswer(const std::string& callName, const std::string& result)
{
    m_impl->Do([&] { m_impl->m_api.SetAnswer(callName, result); });
}

bool GameServer::Push(const std::string& type, const std::string& body, const std::string& userId)
{
    return m_impl->Do([&] { return m_impl->m_game.push(userId, type, Parse(body)); });
}

int GameServer::PushConnections() const
{
    return m_impl->Do([&] { return m_impl->m_push.Count(); });
}

std::optional<int64_t> GameServer::LastPushTo(const std::string& userId) const
{
    return m_impl->Do([&] { return m_impl->m_push.LastTo(userId); });
}

Credentials GameServer::AddPlayer(const std::string& name)
{
    const Growth growth = GrowthNamed(name);
    return m_impl->Do([&] {
        const Player& player = server::AddPlayer(m_impl->m_game, growth, Now());
        return Credentials{player.id, player.authKey, player.password};
    });
}

bool GameServer::WithPlayer(const std::string& userId, const std::function<void(Turn&)>& work)
{
    return m_impl->Do([&] {
        Player* player = m_impl->m_game.world.Find(userId);
        if (!player)
            return false;
        const Json nothing;
        Turn turn{m_impl->m_game, *player, nothing, Now()};
        Settle(turn);
        work(turn);
        return true;
    });
}

void GameServer::Give(const std::string& userId, const std::map<int, int64_t>& resources)
{
    WithPlayer(userId, [&](Turn& turn) { server::Give(turn.player, resources); });
}

void GameServer::Attack(const std::string& userId, int64_t seconds)
{
    WithPlayer(userId, [&](Turn& turn) {
        for (const auto& [id, other] : turn.game.world.players)
            if (id != userId)
                return StartAttack(turn, other, seconds);
    });
}

std::string GameServer::PlayerRecord(const std::string& userId) const
{
    return m_impl->Do([&] {
        const Player* player = m_impl->m_game.world.Find(userId);
        Json record = player ? ToJson(*player) : Json();
        for (const char* secret : {"authKey", "password", "pushToken", "pushSecret"})
            if (player)
                record.RemoveMember(secret);
        return ToText(record);
    });
}

int64_t GameServer::Now() const
{
    return m_impl->Now();
}

void GameServer::MoveClock(int64_t seconds)
{
    m_impl->m_shift += seconds;
}

std::vector<ReceivedCall> GameServer::Calls() const
{
    return m_impl->Do([&] { return m_impl->m_api.Calls(); });
}

std::vector<std::string> GameServer::Resources() const
{
    return m_impl->Do([&] { return m_impl->m_requested; });
}

std::vector<std::string> GameServer::Statistics() const
{
    return m_impl->Do([&] { return m_impl->m_statistics; });
}

} // namespace server
