/*
 * Checks the HTTP client against a server on the loopback interface that sends prepared bytes.
 * Requests are queued on the shared client and move on when the test pumps Process, while the
 * answers are made on the server's threads. Fetch wraps the common case of one request and one
 * outcome; the other tests queue by hand to watch limits, cancelling, chunks and repeats. Server
 * callbacks that hold an answer back spin on an atomic flag, which the test has to set before the
 * server is destroyed.
 */
#include "common/network/Http.h"

#include "common/utils/Signals.h"
#include "tests/common/network/CannedServer.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Pump.h"

#include <gtest/gtest.h>

#include <optional>

namespace
{
constexpr const char* Ok = "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nbody";

struct Outcome
{
    bool success;
    int code;
    HttpHeaders headers;
    std::string body;
};

// The client is shared by the tests, so each one clears it at the end. The fixture's destructor
// runs after the locals of the test body, which means that the server is already gone by then.
class HttpTest : public testing::Test
{
protected:
    HttpTest()
    {
        Http::Init();
        m_http = Http::sharedInstance();
    }
    ~HttpTest() override { m_http->ClearData(); }

    static std::shared_ptr<HttpRequest> Get(const std::string& url)
    {
        return std::make_shared<HttpRequest>(url.c_str());
    }

    // Runs Process as the step between two checks of the condition. Both counters are passed as
    // null because nobody reads them here.
    template <class Done>
    bool Pump(Done done)
    {
        return PumpUntil([this] { m_http->Process(nullptr, nullptr); }, done);
    }

    // Queues the request and pumps until its callback has filled the outcome. If that doesn't
    // happen, the expectation fails and a zeroed Outcome comes back, so the caller's comparisons
    // still have something to look at.
    Outcome Fetch(const std::shared_ptr<HttpRequest>& request)
    {
        std::optional<Outcome> outcome;
        m_http->MakeRequest(request, [&](bool success, HttpResponse& response, const std::shared_ptr<HttpRequest>&) {
            outcome = {success, response.m_code, response.GetHeaders(),
                       std::string(response.m_data.begin(), response.m_data.end())};
        });
        EXPECT_TRUE(Pump([&] { return outcome.has_value(); }));
        return outcome.value_or(Outcome{});
    }

    Http* m_http;
};
} // namespace

TEST_F(HttpTest, TakesAnswersAsTheyCome)
{
    const std::string longValue(5000, 'v');
    // A header value is what follows the colon, with its blank: "X-Error: 5" gives " 5". In the
    // case of the false length the server closes after three bytes, so the request fails, yet code
    // 200 and "bit" are still handed over. With no answer at all the code stays 0.
    const struct
    {
        const char* what;
        std::string answer;
        bool success;
        int code;
        std::string header; // of "X-Error"
        std::string body;
    } cases[] = {
        {"an error status is a success", "HTTP/1.1 500 No\r\nX-Error: 5\r\nContent-Length: 2\r\n\r\nno", true, 500,
         " 5", "no"},
        {"lower-case names", "HTTP/1.1 200 OK\r\nx-error:7\r\nContent-Length: 0\r\n\r\n", true, 200, "7", ""},
        {"bare line feeds", "HTTP/1.1 200 OK\nX-Error:\nX-Error:a\n\nall", true, 200, "a", "all"},
        {"an empty value", "HTTP/1.1 200 OK\r\nX-Error:\r\nContent-Length: 0\r\n\r\n", true, 200, "", ""},
        {"a long line", "HTTP/1.1 200 OK\r\nX-Error:" + longValue + "\r\nContent-Length: 0\r\n\r\n", true, 200,
         longValue, ""},
        {"a length that is a lie", "HTTP/1.1 200 OK\r\nContent-Length: 9000000000000000000\r\n\r\nbit", false, 200, "",
         "bit"},
        {"nothing at all", "", false, 0, "", ""},
    };
    for (const auto& item : cases)
    {
        SCOPED_TRACE(item.what);
        CannedServer server([&](const std::string&) { return item.answer; });
        // The optional tells a signal that never came from one that came with false.
        std::optional<bool> status;
        const ScopedConnection connection = m_http->OnResponseStatus().Connect([&](bool ok) { status = ok; });
        Outcome outcome = Fetch(Get(server.Url()));
        EXPECT_EQ(outcome.success, item.success);
        EXPECT_EQ(status, item.success);
        EXPECT_EQ(outcome.code, item.code);
        EXPECT_EQ(outcome.headers["X-Error"], item.header);
        EXPECT_EQ(outcome.body, item.body);

        // The same answer once more, now for a request marked as foreign: no status may be
        // signalled, whether it succeeds or fails.
        status.reset();
        const auto foreign = Get(server.Url());
        foreign->m_isForeign = true;
        Fetch(foreign);
        EXPECT_EQ(status, std::nullopt) << "another host says nothing about the player's connection";
    }
}

TEST_F(HttpTest, SendsMethodHeadersAndBody)
{
    std::string seen;
    // The comma operator stores the request first and then yields Ok as the answer.
    CannedServer server([&](const std::string& request) { return seen = request, Ok; });
    // The length of 3 is given because a plain C string would end at the zero byte and send only
    // "a".
    const auto request = std::make_shared<HttpRequest>(server.Url("/api/").c_str(), std::string("a\0b", 3));
    request->m_headers = {{"X-Two", "2"}, {"X-One", "1"}};
    EXPECT_EQ(Fetch(request).body, "body");
    EXPECT_EQ(seen.rfind("POST /api/ HTTP/1.1\r\n", 0), 0u) << seen;
    // The headers were set as X-Two, X-One and are expected in the order of their names.
    EXPECT_NE(seen.find("X-One: 1\r\nX-Two: 2\r\n"), std::string::npos) << seen;
    // Seven bytes: four that end the head and three of the body.
    EXPECT_TRUE(seen.ends_with(std::string("\r\n\r\na\0b", 7)));
}

TEST_F(HttpTest, RunsFiveAtOnceAndKeepsTheOrder)
{
    // No request is answered until the gate opens, so arrived counts the requests that are under
    // way together.
    std::atomic<int> arrived = 0;
    std::atomic<bool> open = false;
    CannedServer server([&](const std::string&) {
        ++arrived;
        while (!open)
            std::this_thread::yield();
        return Ok;
    });

    std::vector<std::string> done;
    for (int i = 0; i < 7; ++i)
        m_http->MakeRequest(Get(server.Url("/" + std::to_string(i))),
                            [&](bool, HttpResponse&, const std::shared_ptr<HttpRequest>& request) {
                                done.push_back(request->m_url.substr(request->m_url.rfind('/')));
                            });
    // Five of the seven have reached the server. One more Process must neither start a sixth nor
    // report any other number as running.
    ASSERT_TRUE(Pump([&] { return arrived == 5; }));
    int running = 0;
    m_http->Process(&running, nullptr);
    EXPECT_EQ(running, 5);
    EXPECT_EQ(arrived, 5);

    open = true;
    ASSERT_TRUE(Pump([&] { return done.size() == 7; }));
    // The set shows that no request was delivered twice. The first five may end in any order, but
    // /5 and /6 can only start once another has ended, so neither can be the first one done.
    EXPECT_EQ(std::set(done.begin(), done.end()).size(), 7u);
    EXPECT_NE(done[0], "/5");
    EXPECT_NE(done[0], "/6");
}

TEST_F(HttpTest, CancelledRequestsStaySilent)
{
    std::atomic<int> arrived = 0;
    std::atomic<bool> open = false;
    // Only "/wait" is held back; other paths get their answer at once. The body of 3000000 bytes
    // is large enough to come in many pieces.
    CannedServer server([&](const std::string& request) {
        ++arrived;
        while (!open && request.find("GET /wait") == 0)
            std::this_thread::yield();
        return "HTTP/1.1 200 OK\r\nContent-Length: 3000000\r\n\r\n" + std::string(3000000, 'x');
    });
    int called = 0;
    const auto count = [&](bool, HttpResponse&, const std::shared_ptr<HttpRequest>&) { ++called; };

    // Cancelled before any Process, so it is still waiting in the queue.
    const auto pending = Get(server.Url());
    m_http->MakeRequest(pending, count);
    EXPECT_TRUE(m_http->CancelRequest(pending));

    const auto active = Get(server.Url("/wait"));
    m_http->MakeRequest(active, count);
    ASSERT_TRUE(Pump([&] { return arrived == 1; }));
    // This one has reached the server and is cancelled in mid-transfer. Opening the gate
    // afterwards lets the spinning thread finish, since the server's destructor waits for it.
    EXPECT_TRUE(m_http->CancelRequest(active));
    open = true;

    // A download that its own progress callback stops, while libcurl is at work on it.
    const auto download = Get(server.Url());
    int chunks = 0;
    m_http->DownloadFile(
        download,
        [&](unsigned long, unsigned long, unsigned long, void*) { ++chunks, m_http->CancelRequest(download); }, count);
    ASSERT_TRUE(Pump([&] { return chunks == 1; }));

    // A full fetch shows that the client still works, and pumps long enough for stray callbacks of
    // the cancelled requests to show up. The counts must not have moved.
    EXPECT_EQ(Fetch(Get(server.Url())).body.size(), 3000000u);
    EXPECT_EQ(chunks, 1);
    EXPECT_EQ(called, 0);
    // The download was already cancelled from its callback, so there is nothing left to cancel.
    EXPECT_FALSE(m_http->CancelRequest(download));
}

TEST_F(HttpTest, HandsDownloadsOnChunkByChunk)
{
    const std::string content(1000000, 'q');
    CannedServer server([&](const std::string&) {
        return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(content.size()) + "\r\n\r\n" + content;
    });
    std::string received;
    // Holds how many bytes the response kept for itself. A failure is recorded as 1 so that it
    // can't pass for the expected 0.
    std::optional<size_t> kept;
    m_http->DownloadFile(
        Get(server.Url()),
        [&](unsigned long, unsigned long, unsigned long size, void* chunk) {
            received.append(static_cast<char*>(chunk), size);
        },
        [&](bool success, HttpResponse& response, const std::shared_ptr<HttpRequest>&) {
            kept = success ? response.m_data.size() : 1;
        });
    ASSERT_TRUE(Pump([&] { return kept.has_value(); }));
    EXPECT_EQ(kept, 0u);
    // Compared inside EXPECT_TRUE so that a failure doesn't print two texts of a million bytes.
    EXPECT_TRUE(received == content);
}

TEST_F(HttpTest, ARequestMayBeQueuedAgainFromItsCallback)
{
    std::atomic<int> arrived = 0;
    // The first request gets no bytes and fails, the second gets Ok.
    CannedServer server([&](const std::string&) { return ++arrived == 1 ? "" : Ok; });
    const auto request = Get(server.Url());
    std::vector<bool> outcomes;
    // Declared as a named HttpCallback because the lambda refers to itself by reference; it has to
    // outlive both requests.
    HttpCallback again = [&](bool success, HttpResponse&, const std::shared_ptr<HttpRequest>& sent) {
        outcomes.push_back(success);
        if (!success)
            m_http->MakeRequest(sent, again);
    };
    m_http->MakeRequest(request, again);
    ASSERT_TRUE(Pump([&] { return outcomes.size() == 2; }));
    EXPECT_EQ(outcomes, (std::vector<bool>{false, true}));
    // Two sends give 2, so the first attempt is counted as well.
    EXPECT_EQ(request->m_retryCount, 2);
}

TEST_F(HttpTest, WhatCantStartIsDeliveredAsFailed)
{
    const std::string endless(9000000, 'u'); // longer than libcurl takes
    // Six failures are one more than the five requests that run at once. If a failed start kept
    // its place, the request after the loop would find none.
    for (int i = 0; i < 6; ++i)
        EXPECT_FALSE(Fetch(Get("http://127.0.0.1/" + endless)).success);
    CannedServer server([&](const std::string&) { return Ok; });
    EXPECT_TRUE(Fetch(Get(server.Url())).success);
}
