#include "engine/net/WebSocket.h"

#include "engine/base/FunctionQueue.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"

#include <charconv>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>

#include <libwebsockets.h>

namespace engine
{

namespace
{

constexpr const char* ProtocolName = "client";
constexpr size_t ReceiveBuffer = 64 * 1024;
/// Seconds of silence until the server is asked for a sign of life, and until the line counts as broken.
constexpr lws_retry_bo_t Idle{.secs_since_valid_ping = 30, .secs_since_valid_hangup = 40};

struct Address
{
    bool secure = false;
    std::string host;
    int port = 0;
    std::string path;
};

/// Nothing when the text is no "ws://" or "wss://" address with a host and a port that exists.
std::optional<Address> parse(std::string_view url)
{
    Address address;
    address.secure = url.starts_with("wss://");
    if (!address.secure && !url.starts_with("ws://"))
        return {};

    url.remove_prefix(url.find("//") + 2);
    const size_t pathStart = std::min(url.find_first_of("/?"), url.size());
    address.path = url.substr(pathStart);
    if (!address.path.starts_with('/'))
        address.path.insert(0, "/");

    std::string_view host = url.substr(0, pathStart);
    address.port = address.secure ? 443 : 80;
    const size_t colon = host.rfind(':');
    if (colon != std::string_view::npos && host.find(']', colon) == std::string_view::npos)
    {
        const std::string_view port = host.substr(colon + 1);
        const auto [end, error] = std::from_chars(port.data(), port.data() + port.size(), address.port);
        if (error != std::errc() || end != port.data() + port.size() || address.port < 1 || address.port > 65535)
            return {};
        host = host.substr(0, colon);
    }
    if (host.starts_with('[') && host.ends_with(']'))
        host = host.substr(1, host.size() - 2);
    address.host = host;
    return host.empty() ? std::nullopt : std::optional(address);
}

std::string joined(const std::vector<std::string>& protocols)
{
    std::string result;
    for (const std::string& protocol : protocols)
        result += (result.empty() ? "" : ", ") + protocol;
    return result;
}

/// The authorities to trust, read once for each file; without a file the system's. They stay for the next connection.
SSL_CTX* trustOf(const std::string& caFile)
{
    static std::mutex& mutex = *new std::mutex;
    static auto& contexts = *new std::map<std::string, SSL_CTX*>;
    std::lock_guard lock(mutex);
    SSL_CTX*& context = contexts[caFile];
    if (context)
        return context;

    context = SSL_CTX_new(TLS_client_method());
    SSL_CTX_set_mode(context, SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER | SSL_MODE_RELEASE_BUFFERS);
    if (caFile.empty())
        SSL_CTX_set_default_verify_paths(context);
    else if (SSL_CTX_load_verify_file(context, caFile.c_str()) != 1)
        logError("No certificates in \"%s\"", caFile.c_str());
    return context;
}

} // namespace

/// One connection, shared by the socket on the engine thread and the network thread that serves it. The thread lives as
/// long as it needs to say farewell, also when the socket is gone.
struct WebSocket::Connection : std::enable_shared_from_this<Connection>
{
    // Of the engine thread.
    WebSocket* socket = nullptr; // null once it is gone: nobody is called any more
    Delegate* delegate = nullptr;
    bool open = false;

    // Set before the thread starts.
    std::string url;
    Address address;
    std::string protocols;
    std::string caFile;

    void start();
    void send(const std::string& text);
    void close();

    /// Reports the end, once. Without a code it was a proper one.
    void end(std::optional<ErrorCode> code, const char* fault = "");

private:
    /// The network threads, so that the program can end them before it ends itself.
    struct Registry
    {
        std::mutex mutex;
        std::condition_variable changed;
        std::map<Connection*, std::thread> running;
        std::vector<std::thread> done;

        void joinDone();
    };
    static Registry& registry();
    static void abortAll();

    static int onEvent(lws* wsi, lws_callback_reasons reason, void* user, void* bytes, size_t size);
    int handle(lws* wsi, lws_callback_reasons reason, void* user, void* bytes, size_t size);
    int write(lws* wsi);
    void receive(lws* wsi, const char* bytes, size_t size);

    template <class Event>
    void post(Event event)
    {
        runOnEngineThread([self = shared_from_this(), event = std::move(event)] {
            if (self->socket)
                event(*self);
        });
    }

    void run();
    lws_context* createContext();
    void connect();
    bool mayGoOn();
    void wake();

    // Of the network thread.
    lws* m_wsi = nullptr;
    std::string m_incoming;
    const char* m_distrust = nullptr; // what is wrong with the server's certificate
    bool m_established = false;
    bool m_closedByPeer = false;
    bool m_closeSent = false;
    bool m_ended = false;

    std::mutex m_mutex; // for what follows
    lws_context* m_context = nullptr;
    std::deque<std::string> m_outbox;
    bool m_closing = false;
    bool m_aborted = false;
};

WebSocket::Connection::Registry& WebSocket::Connection::registry()
{
    static Registry& registry = *new Registry;
    return registry;
}

/// Waits for threads that have nothing left to do but to end. Call it under the lock.
void WebSocket::Connection::Registry::joinDone()
{
    for (std::thread& thread : done)
        thread.join();
    done.clear();
}

/// Threads that still talk while the program's libraries are taken down would crash it.
void WebSocket::Connection::abortAll()
{
    constexpr std::chrono::seconds Patience(5); // for one that waits for a name server
    Registry& r = registry();
    std::unique_lock lock(r.mutex);
    for (const auto& [connection, thread] : r.running)
    {
        std::lock_guard own(connection->m_mutex);
        connection->m_aborted = true;
        connection->wake();
    }
    r.changed.wait_for(lock, Patience, [&r] { return r.running.empty(); });
    r.joinDone();
}

void WebSocket::Connection::start()
{
    static const bool prepared = [] {
        lws_set_log_level(0, nullptr); // each failure gets one line of our own
        // First, so that its own clean-up at the end comes after ours.
        OPENSSL_init_ssl(0, nullptr);
        return std::atexit(abortAll) == 0;
    }();
    static_cast<void>(prepared);

    Registry& r = registry();
    std::lock_guard lock(r.mutex);
    r.joinDone();
    r.running[this] = std::thread([self = shared_from_this()] {
        self->run();
        Registry& r = registry();
        std::lock_guard lock(r.mutex);
        r.done.push_back(std::move(r.running[self.get()]));
        r.running.erase(self.get());
        r.changed.notify_all();
    });
}

void WebSocket::Connection::send(const std::string& text)
{
    std::lock_guard lock(m_mutex);
    m_outbox.push_back(std::string(LWS_PRE, '\0') + text);
    wake();
}

void WebSocket::Connection::close()
{
    std::lock_guard lock(m_mutex);
    m_closing = true;
    wake();
}

/// Under the lock: the context is only valid there.
void WebSocket::Connection::wake()
{
    if (m_context)
        lws_cancel_service(m_context);
}

void WebSocket::Connection::end(std::optional<ErrorCode> code, const char* fault)
{
    if (std::exchange(m_ended, true))
        return;

    if (code)
    {
        log(LogError, "engine", "WebSocket \"" + url + "\": " + fault); // a broken line is nobody's mistake
        post([code = *code](Connection& c) { c.delegate->onError(c.socket, code); });
    }
    post([](Connection& c) {
        c.open = false;
        c.delegate->onClose(c.socket);
    });
}

void WebSocket::Connection::run()
{
    lws_context* context = createContext();
    if (!context)
    {
        end(mayGoOn() ? std::optional(ConnectionFailed) : std::nullopt, "no network context");
        return;
    }
    connect();
    while (!m_ended && mayGoOn())
        lws_service(context, 0);
    end({});

    // The library leaks its certificates when a connection is still there as the context goes.
    if (m_wsi)
        lws_set_timeout(m_wsi, PENDING_TIMEOUT_USER_OK, LWS_TO_KILL_SYNC);
    {
        std::lock_guard lock(m_mutex);
        m_context = nullptr;
    }
    lws_context_destroy(context);
}

lws_context* WebSocket::Connection::createContext()
{
    static const lws_protocols protocols[] = {{ProtocolName, onEvent, 0, ReceiveBuffer, 0, nullptr, 0}, {}};

    lws_context_creation_info info{};
    info.port = CONTEXT_PORT_NO_LISTEN;
    info.protocols = protocols;
    info.options = address.secure ? LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT : 0;
    info.provided_client_ssl_ctx = address.secure ? trustOf(caFile) : nullptr;
    info.uid = info.gid = -1;
    info.user = this;

    // The library sets up globals of its own with the first one.
    static std::mutex& creation = *new std::mutex;
    std::lock_guard creating(creation);
    if (!mayGoOn())
        return nullptr;
    lws_context* context = lws_create_context(&info);
    std::lock_guard lock(m_mutex);
    return m_context = context;
}

void WebSocket::Connection::connect()
{
    lws_client_connect_info info{};
    info.context = m_context;
    info.address = info.host = info.origin = address.host.c_str();
    info.port = address.port;
    info.path = address.path.c_str();
    info.ssl_connection = address.secure ? LCCSCF_USE_SSL : 0;
    info.protocol = protocols.empty() ? nullptr : protocols.c_str();
    info.local_protocol_name = ProtocolName;
    info.retry_and_idle_policy = &Idle;
    info.pwsi = &m_wsi;
    if (!lws_client_connect_via_info(&info))
        end(ConnectionFailed, "no connection");
}

/// Between two rounds of the network: looks after what the engine thread has asked for.
bool WebSocket::Connection::mayGoOn()
{
    std::lock_guard lock(m_mutex);
    if (m_aborted || (m_closing && !m_established))
        return false;
    if (m_established && !m_closeSent && (m_closing || !m_outbox.empty()))
        lws_callback_on_writable(m_wsi);
    return true;
}

int WebSocket::Connection::onEvent(lws* wsi, lws_callback_reasons reason, void* user, void* bytes, size_t size)
{
    auto* connection = static_cast<Connection*>(lws_context_user(lws_get_context(wsi)));
    return connection ? connection->handle(wsi, reason, user, bytes, size) : 0;
}

int WebSocket::Connection::handle(lws* wsi, lws_callback_reasons reason, void* user, void* bytes, size_t size)
{
    switch (reason)
    {
    case LWS_CALLBACK_OPENSSL_PERFORM_SERVER_CERT_VERIFICATION:
        if (const int error = X509_STORE_CTX_get_error(static_cast<X509_STORE_CTX*>(user)); error != X509_V_OK)
            m_distrust = X509_verify_cert_error_string(error);
        return 0; // only to say why: the verdict stays

    case LWS_CALLBACK_CLIENT_ESTABLISHED:
        m_established = true;
        post([](Connection& c) {
            c.open = true;
            c.delegate->onOpen(c.socket);
        });
        return 0;

    case LWS_CALLBACK_CLIENT_RECEIVE:
        receive(wsi, static_cast<const char*>(bytes), size);
        return 0;

    case LWS_CALLBACK_CLIENT_WRITEABLE:
        return write(wsi);

    case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
        m_closedByPeer = true;
        return 0;

    case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
        m_wsi = nullptr;
        if (m_distrust)
            end(ConnectionFailed, m_distrust);
        else
            end(ConnectionFailed, bytes ? std::string(static_cast<const char*>(bytes), size).c_str() : "no connection");
        return 0;

    case LWS_CALLBACK_CLIENT_CLOSED:
        m_wsi = nullptr;
        if (m_closedByPeer || m_closeSent)
            end({});
        else
            end(ConnectionBroken, "the connection broke");
        return 0;

    default:
        return 0;
    }
}

void WebSocket::Connection::receive(lws* wsi, const char* bytes, size_t size)
{
    m_incoming.append(bytes, size);
    if (lws_remaining_packet_payload(wsi) > 0 || !lws_is_final_fragment(wsi))
        return;

    post([message = Data::copy(m_incoming)](Connection& c) { c.delegate->onMessage(c.socket, message); });
    m_incoming.clear();
}

int WebSocket::Connection::write(lws* wsi)
{
    std::string message;
    {
        std::lock_guard lock(m_mutex);
        if (m_outbox.empty() && m_closing)
        {
            m_closeSent = true;
            lws_close_reason(wsi, LWS_CLOSE_STATUS_NORMAL, nullptr, 0);
            return -1; // makes the library close with that reason
        }
        if (m_outbox.empty())
            return 0;
        message = std::move(m_outbox.front());
        m_outbox.pop_front();
    }
    const size_t size = message.size() - LWS_PRE;
    const int written =
        lws_write(wsi, reinterpret_cast<unsigned char*>(message.data()) + LWS_PRE, size, LWS_WRITE_TEXT);
    return written < int(size) ? -1 : 0;
}

WebSocket::WebSocket() = default;

WebSocket::~WebSocket()
{
    if (!m_connection)
        return;
    m_connection->socket = nullptr;
    m_connection->close();
}

bool WebSocket::init(Delegate& delegate, const std::string& url, const std::vector<std::string>& protocols,
                     const std::string& caFile)
{
    if (m_connection)
        return false;

    m_connection = std::make_shared<Connection>();
    m_connection->socket = this;
    m_connection->delegate = &delegate;
    m_connection->url = url;
    m_connection->protocols = joined(protocols);
    m_connection->caFile = files::fullPath(caFile);

    if (const std::optional<Address> address = parse(url))
    {
        m_connection->address = *address;
        m_connection->start();
    }
    else
        m_connection->end(ConnectionFailed, "not an address");
    return true;
}

void WebSocket::send(const std::string& text)
{
    if (m_connection && m_connection->open)
        m_connection->send(text);
}

void WebSocket::close()
{
    if (!m_connection)
        return;
    m_connection->open = false;
    m_connection->close();
}

} // namespace engine
