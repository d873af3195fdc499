#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace server
{

struct Turn;

/// What a client needs to log in as a player.
struct Credentials
{
    std::string userId;
    std::string authKey;
    std::string password;
};

/// What the server can be told to do wrong.
enum class Fault
{
    // One answer each. The calls were carried out, the answer says otherwise.
    CutAnswer,     // the connection breaks in the middle of the body
    Silence,       // no answer, the connection stays open
    Maintenance,   // HTTP 423
    OldVersion,    // HTTP 426
    ErrorHeader,   // the response header X-Error
    SessionTaken,  // error object with code 401
    Banned,        // error object with code 451, reason "banned for a test", for an hour
    ServerError,   // HTTP 500 and an error object with code 500
    CutBody,       // a whole answer that holds half of the JSON text
    NotJson,       // HTML in place of JSON
    UnknownIdent,  // an element that nobody asked for stands first
    MissingResult, // the first element has no result
    EmptyBody,     // HTTP 200 and nothing
    Gateway,       // HTTP 502 and nothing: what stands before the server answers for it
    GatewayPage,   // HTTP 502 and a page of HTML

    // The line itself, until Heal.
    ConnectionRefused,
    WrongCertificate, // nobody whom the client trusts vouches for it
    DyingPush,        // every push connection is closed right after it said who it is
};

/// One call as it arrived.
struct ReceivedCall
{
    std::string name;
    std::string ident; // with its number; empty when none was sent
    std::string args;
    std::string userId; // empty for unsigned calls
    int64_t requestNumber = 0;
    bool repeated = false; // the whole request had come before, only its answer was sent again
};

/// The game server in this process: API, resource host and push channel on one port of the loopback interface.
/// All operations may be called from any thread and have taken effect when they return.
class GameServer
{
public:
    struct Options
    {
        int port = 0;                        // 0 = any free one
        std::filesystem::path state;         // file of the players' state; empty = nothing is kept
        std::filesystem::path content;       // folder of the built game data; empty = no resources
        std::filesystem::path certs;         // folder of the certificate authority; empty = a temporary one
        std::function<int64_t()> clock = {}; // seconds since 1970, from any thread; empty = the system's
        std::string newcomers = "new";       // the prepared player that a registration makes
        /// Called on the server's thread. Empty: the call's name goes to the error output.
        std::function<void(const std::string& name)> onUnknownCall = {};
    };

    explicit GameServer(Options options);
    GameServer() : GameServer(Options{}) {}
    ~GameServer();

    int Port() const;

    /// "https://localhost:PORT/api/"
    std::string Endpoint() const;

    /// The certificate that both transports of a client have to trust.
    std::string CaFile() const;

    /// Makes the next answers go wrong; with a call's name only answers to requests that hold this call, with the path
    /// of a resource only that file.
    /// A fault of the line itself starts at once and lasts until Heal.
    void FailNext(Fault fault, int times = 1, const std::string& callName = {});
    void Heal();
    /// Whether a request was met with silence since the last Heal.
    bool KeepsSilent() const;

    /// Answers every call of this name with the given JSON text from now on; an empty text ends that.
    void SetAnswer(const std::string& callName, const std::string& result);

    /// Sends a push to one player, or to everyone who is connected. False when it reached nobody.
    bool Push(const std::string& type, const std::string& body, const std::string& userId = {});
    int PushConnections() const;
    /// The id of the last push on the player's connection: 0 before the first, nothing without a connection.
    std::optional<int64_t> LastPushTo(const std::string& userId) const;

    /// Adds one of the prepared players: "new", "beginner", "grown" or "largest". Throws for any other name.
    Credentials AddPlayer(const std::string& name);
    /// Brings a player up to the present and hands him to the function, on the server's thread. False for nobody.
    bool WithPlayer(const std::string& userId, const std::function<void(Turn&)>& work);

    /// Server time in seconds since 1970, and a shift of it.
    int64_t Now() const;
    void MoveClock(int64_t seconds);

    /// Gives resources by their ids; 0 is the premium currency. The game learns of it with its next state.
    void Give(const std::string& userId, const std::map<int, int64_t>& resources);

    /// Lets another village attack this player's for so many seconds.
    void Attack(const std::string& userId, int64_t seconds);

    /// What the server keeps of a player, as JSON without the credentials; "null" for nobody.
    std::string PlayerRecord(const std::string& userId) const;

    /// Every call since the start, in order of arrival.
    std::vector<ReceivedCall> Calls() const;

    /// The paths of all resources asked for since the start.
    std::vector<std::string> Resources() const;

    /// The queries of the statistics requests.
    std::vector<std::string> Statistics() const;

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};

} // namespace server
