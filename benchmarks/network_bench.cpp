/*
 * Compares the game's batch protocol with plain libcurl over the same local TLS server. Answerer
 * serves from its own thread, gives one prepared answer to every request and keeps the body and
 * headers of the first. BatchTrip has to make that first request, because BareTrip copies what was
 * kept and posts it again. Batch then times the two in turn and divides the best times.
 */
#include "benchmarks/Bench.h"
#include "common/network/Http.h"
#include "common/utils/Config.h"
#include "common/utils/Logger.h"
#include "network/GameProtocol.h"
#include "server/Certificates.h"
#include "server/Door.h"

#include <atomic>
#include <cstdlib>
#include <curl/curl.h>
#include <filesystem>
#include <thread>

namespace
{
constexpr int Calls = 40;
constexpr int Runs = 5000;

/// Seconds that a round trip takes.
template <class Trip>
double Time(Trip&& trip)
{
    // Wall time, not CPU time: a trip includes waiting for the server, which works in another
    // thread.
    const auto start = std::chrono::steady_clock::now();
    trip();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Answers every batch alike, over TLS, so that only the client's work differs.
class Answerer
{
public:
    Answerer() : m_folder(MakeFolder()), m_certificates(m_folder)
    {
        m_answer = R"({"results":[)";
        for (int i = 0; i < Calls; ++i)
        {
            // The longest element, the one for call 39 with its comma, has 54 characters, so the
            // buffer has room for it and the final zero.
            char element[80];
            std::snprintf(element, sizeof(element), R"(%s{"ident":"call%03d","result":{"id":%d,"name":"tower"}})",
                          i ? "," : "", i, i);
            m_answer += element;
        }
        m_answer += "]}";
        // Port 0 leaves the choice of a free port to the system; Url() asks the door which one it
        // became.
        m_door = std::make_unique<server::Door>(
            0, m_certificates.Server(),
            server::Door::Handlers{[this](const server::HttpRequest& request) {
                                       Remember(request);
                                       server::HttpReply reply;
                                       reply.body = m_answer;
                                       return reply;
                                   },
                                   [](server::Door::SocketId, const std::string&) {}, [](server::Door::SocketId) {}});
        // Started last, since the thread uses the door and the answer at once.
        m_thread = std::thread([this] {
            while (!m_ending)
                m_door->Serve(std::chrono::milliseconds(100));
        });
    }
    ~Answerer()
    {
        // The flag comes before Wake, or the loop could go into Serve once more. The thread must
        // be joined before the members that it uses are destroyed, and before the folder goes.
        m_ending = true;
        m_door->Wake();
        m_thread.join();
        std::filesystem::remove_all(m_folder);
    }

    std::string Url() const { return "https://localhost:" + std::to_string(m_door->Port()) + "/api/"; }
    std::string Trust() const { return m_certificates.Authority().string(); }

    // What the first request brought.
    std::string body;
    // Filled in the server's thread before the first reply is returned and not touched afterwards.
    // So the other thread may read them, and the body, once the first batch has been answered.
    std::vector<std::string> headers;

private:
    void Remember(const server::HttpRequest& request)
    {
        // Headers double as the mark that a request was kept; later requests, those of BareTrip
        // too, change nothing.
        if (!headers.empty())
            return;
        body = request.body;
        for (const char* name :
             {"content-type", "x-application-version", "x-auth-application-id", "x-auth-network-ident",
              "x-auth-session-id", "x-auth-signature", "x-auth-user-id", "x-request-id", "accept-encoding"})
            headers.push_back(std::string(name) + ": " + request.header(name));
    }

    static std::filesystem::path MakeFolder()
    {
        std::string name = (std::filesystem::temp_directory_path() / "bench-XXXXXX").string();
        // mkdtemp writes the final name over the X's, so it needs a buffer of its own that it may
        // change. The path is made from it before that buffer goes.
        return mkdtemp(name.data());
    }

    // The order of the members matters: the certificates are made from the folder, so the folder
    // has to be initialized first.
    std::filesystem::path m_folder;
    server::Certificates m_certificates;
    std::string m_answer;
    std::unique_ptr<server::Door> m_door;
    std::atomic<bool> m_ending = false;
    std::thread m_thread;
};

/// The game's way: from queueing the first call to the last handler.
class BatchTrip
{
public:
    BatchTrip()
    {
        m_protocol.SetCredentials("1", "token");
        // The handler holds the address of this object, so a BatchTrip has to stay where it was
        // made; Time takes it by reference.
        m_protocol.SubscribeToIdent("call", [this](const std::string&, const JsonValue&) { ++m_answered; });
        m_protocol.SetStatus(GameProtocol::StatusCode::Ok, GameProtocol::Error::Ok);
        m_protocol.SetNextPingTime();
    }

    void operator()()
    {
        m_answered = 0;
        for (int i = 0; i < Calls; ++i)
            m_protocol.AddRequestToBatch("call", "getBuildings", false);
        // Process is called over and over until each of the 40 calls has reached the handler, so
        // the time includes handing out the results.
        while (m_answered < Calls)
            m_protocol.Process();
    }

private:
    GameProtocol m_protocol;
    int m_answered = 0;
};

/// The same request, posted and received by libcurl alone.
class BareTrip
{
public:
    explicit BareTrip(const Answerer& server) : m_body(server.body), m_curl(curl_easy_init())
    {
        // curl_slist_append copies the text and returns the head of the list, which starts as
        // null.
        for (const std::string& header : server.headers)
            m_headers = curl_slist_append(m_headers, header.c_str());
        curl_easy_setopt(m_curl, CURLOPT_HTTPHEADER, m_headers);
        curl_easy_setopt(m_curl, CURLOPT_URL, server.Url().c_str());
        curl_easy_setopt(m_curl, CURLOPT_CAINFO, server.Trust().c_str());
        curl_easy_setopt(m_curl, CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
        curl_easy_setopt(m_curl, CURLOPT_POSTFIELDSIZE, long(m_body.size()));
        // libcurl keeps this pointer and doesn't copy the body, which is why the object holds its
        // own copy. The strings for URL and CA file are copied by libcurl, so temporaries will do
        // there.
        curl_easy_setopt(m_curl, CURLOPT_POSTFIELDS, m_body.c_str());
        curl_easy_setopt(m_curl, CURLOPT_WRITEDATA, &m_answer);
        curl_easy_setopt(m_curl, CURLOPT_WRITEFUNCTION, &BareTrip::Collect);
    }
    ~BareTrip()
    {
        // The handle refers to the header list, so it's cleaned up first.
        curl_easy_cleanup(m_curl);
        curl_slist_free_all(m_headers);
    }

    void operator()()
    {
        m_answer.clear();
        // Returns when the whole answer is in. The handle is the same in every run, so libcurl can
        // keep the connection and needn't repeat the TLS handshake.
        if (curl_easy_perform(m_curl) != CURLE_OK || m_answer.empty())
            std::abort();
    }

private:
    // libcurl may deliver one answer in several pieces, hence append. Any other return value than
    // the number of bytes received would make it break off the transfer.
    static size_t Collect(char* data, size_t size, size_t count, void* text)
    {
        static_cast<std::string*>(text)->append(data, size * count);
        return size * count;
    }

    std::string m_body;
    std::string m_answer;
    CURL* m_curl;
    curl_slist* m_headers = nullptr;
};

/// A batch of forty calls as a ratio to a bare POST of the same bytes.
double Batch()
{
    struct Defaults : ILogger::Initializer
    {
        void Init(ILogger::Settings&) override {}
    } defaults;
    LoggerCreate(defaults);

    Answerer server;
    // The server has to run by now, as its port is part of the address.
    config::Set("server.endpoint", server.Url());
    Http::Init();
    Http::SetTrustFile(server.Trust());

    // This trip isn't measured. It makes the server keep the request that BareTrip copies in its
    // constructor, so the two can't change places.
    BatchTrip batch;
    batch();
    BareTrip bare(server);
    // In turn, so that both see the same machine; the best of each is the least disturbed.
    double batchTime = 1e30;
    double bareTime = 1e30;
    for (int i = 0; i < Runs; ++i)
    {
        batchTime = std::min(batchTime, Time(batch));
        bareTime = std::min(bareTime, Time(bare));
    }
    // 300 microseconds against 200 would give 1.5.
    return batchTime / bareTime;
}
} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"batch", "x_bare_post", Batch, 1.5}});
}
