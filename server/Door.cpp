#include "server/Door.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <deque>
#include <stdexcept>
#include <utility>

#include <libwebsockets.h>
#include <strings.h>

namespace server
{

namespace
{

/// In bytes; honest ones have at most some 30 KB. It stays well above c_longestBattleLog: a game whose result of a
/// battle is hung up on sends it again, for ever.
constexpr size_t c_largestBody = 256u << 10;
constexpr size_t c_chunk = 16384;

std::string Header(lws* wsi, const char* name)
{
    const std::string key = std::string(name) + ":";
    const int length = lws_hdr_custom_length(wsi, key.c_str(), static_cast<int>(key.size()));
    if (length <= 0)
        return {};
    std::string value(static_cast<size_t>(length) + 1, '\0');
    const int copied = lws_hdr_custom_copy(wsi, value.data(), static_cast<int>(value.size()), key.c_str(),
                                           static_cast<int>(key.size()));
    value.resize(static_cast<size_t>(std::max(copied, 0)));
    return value;
}

std::string Query(lws* wsi)
{
    std::string query;
    std::array<char, 4096> part;
    for (int n = 0; lws_hdr_copy_fragment(wsi, part.data(), part.size(), WSI_TOKEN_HTTP_URI_ARGS, n) > 0; ++n)
        query += (n ? "&" : "") + std::string(part.data());
    return query;
}

/// What the request says of its body's length; nothing when it says none, or no number.
std::optional<size_t> LengthOfBody(lws* wsi)
{
    std::array<char, 24> text{};
    const int size = lws_hdr_copy(wsi, text.data(), static_cast<int>(text.size()), WSI_TOKEN_HTTP_CONTENT_LENGTH);
    size_t length = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + std::max(size, 0), length);
    return size > 0 && error == std::errc() && end == text.data() + size ? std::optional(length) : std::nullopt;
}

int OnLibraryEvent(lws* wsi, lws_callback_reasons reason, void*, void* in, size_t size);

} // namespace

struct Door::Exchange
{
    HttpRequest request;
    size_t length = 0; // of the whole body
    bool answered = false;
    HttpReply reply;
    size_t sent = 0;

    size_t ToSend() const
    {
        if (request.method == "HEAD")
            return 0;
        return reply.ending == HttpReply::Ending::Cut ? reply.body.size() / 2 : reply.body.size();
    }

    /// Behind a request without a body, the library would read what came in the same write from freed memory. Behind an
    /// answer without one, the next request may come before the library knows that this has ended.
    bool KeepsLine() const { return !request.body.empty() && ToSend() > 0 && reply.ending == HttpReply::Ending::Whole; }
};

struct Door::Socket
{
    lws* wsi;
    std::string incoming;
    std::deque<std::string> outgoing;
    bool closing = false;
};

int OnDoorEvent(lws* wsi, int reason, void* in, size_t size)
{
    auto* const door = static_cast<Door*>(lws_context_user(lws_get_context(wsi)));
    return door->OnEvent(wsi, reason, in, size);
}

namespace
{

int OnLibraryEvent(lws* wsi, lws_callback_reasons reason, void* user, void* in, size_t size)
{
    switch (reason)
    {
    case LWS_CALLBACK_HTTP_CONFIRM_UPGRADE:
    case LWS_CALLBACK_HTTP:
    case LWS_CALLBACK_HTTP_BODY:
    case LWS_CALLBACK_HTTP_BODY_COMPLETION:
    case LWS_CALLBACK_HTTP_WRITEABLE:
    case LWS_CALLBACK_CLOSED_HTTP:
    case LWS_CALLBACK_ESTABLISHED:
    case LWS_CALLBACK_RECEIVE:
    case LWS_CALLBACK_SERVER_WRITEABLE:
    case LWS_CALLBACK_CLOSED:
    case LWS_CALLBACK_WSI_DESTROY:
        return OnDoorEvent(wsi, reason, in, size);
    case LWS_CALLBACK_OPENSSL_LOAD_EXTRA_SERVER_VERIFY_CERTS:
        // Else the library says goodbye to clients that are gone again and again, until its timeout, without a pause.
        SSL_CTX_set_quiet_shutdown(static_cast<SSL_CTX*>(user), 1);
        return 0;
    default:
        return lws_callback_http_dummy(wsi, reason, user, in, size);
    }
}

} // namespace

Door::Door(int port, const std::optional<Identity>& identity, Handlers handlers) : m_handlers(std::move(handlers))
{
    lws_set_log_level(LLL_ERR, nullptr);

    static const lws_protocols protocols[] = {{"http", &OnLibraryEvent, 0, 0, 0, nullptr, 0},
                                              {nullptr, nullptr, 0, 0, 0, nullptr, 0}};
    lws_context_creation_info info{};
    info.port = port;
    info.iface = "lo";
    info.protocols = protocols;
    info.user = this;
    info.options = LWS_SERVER_OPTION_FAIL_UPON_UNABLE_TO_BIND | LWS_SERVER_OPTION_DISABLE_IPV6 |
                   LWS_SERVER_OPTION_SKIP_SERVER_CANONICAL_NAME | LWS_SERVER_OPTION_EXPLICIT_VHOSTS;
    info.keepalive_timeout = 60;
    info.timeout_secs = 600; // a silent answer must outlast every client
    info.max_http_header_data = 16384;
    info.alpn = "http/1.1";
    if (identity)
    {
        info.options |= LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
        info.ssl_cert_filepath = identity->certificate.c_str();
        info.ssl_private_key_filepath = identity->key.c_str();
        // Else the library makes one for each server, and loses it when a client lives in the same process.
        static SSL_CTX* const unused = SSL_CTX_new(TLS_client_method());
        info.provided_client_ssl_ctx = unused;
    }

    m_context = lws_create_context(&info);
    lws_vhost* const host = m_context ? lws_create_vhost(m_context, &info) : nullptr;
    if (!host)
    {
        if (m_context)
            lws_context_destroy(m_context);
        throw std::runtime_error("cannot listen on port " + std::to_string(port));
    }
    m_port = lws_get_vhost_listen_port(host);
}

Door::~Door()
{
    m_handlers = {};
    lws_context_destroy(m_context);
}

void Door::Serve(std::chrono::milliseconds longest)
{
    lws_sorted_usec_list_t timer{};
    lws_sul_schedule(
        m_context, 0, &timer, [](lws_sorted_usec_list_t*) {}, std::chrono::microseconds(longest).count());
    lws_service(m_context, 0);
    lws_sul_cancel(&timer);
}

void Door::Wake()
{
    lws_cancel_service(m_context);
}

void Door::Send(SocketId id, std::string text)
{
    const auto found = m_sockets.find(id);
    if (found == m_sockets.end())
        return;
    found->second->outgoing.push_back(std::move(text));
    lws_callback_on_writable(found->second->wsi);
}

void Door::Close(SocketId id)
{
    const auto found = m_sockets.find(id);
    if (found == m_sockets.end())
        return;
    found->second->closing = true;
    lws_callback_on_writable(found->second->wsi);
}

int Door::OnEvent(lws* wsi, int reason, void* in, size_t size)
{
    switch (reason)
    {
    case LWS_CALLBACK_HTTP_CONFIRM_UPGRADE:
        return MayUpgrade(wsi) ? 0 : -1;
    case LWS_CALLBACK_HTTP:
        return StartRequest(wsi);
    case LWS_CALLBACK_HTTP_BODY: {
        const auto found = m_exchanges.find(wsi);
        if (found == m_exchanges.end() || found->second->request.body.size() + size > found->second->length)
            return -1;
        found->second->request.body.append(static_cast<const char*>(in), size);
        return 0;
    }
    case LWS_CALLBACK_HTTP_BODY_COMPLETION:
        return Answer(wsi);
    case LWS_CALLBACK_HTTP_WRITEABLE:
        return WriteAnswer(wsi);

    case LWS_CALLBACK_ESTABLISHED: {
        const SocketId id = ++m_lastSocket;
        m_sockets.emplace(id, new Socket{wsi, {}, {}});
        m_socketIds[wsi] = id;
        return 0;
    }
    case LWS_CALLBACK_RECEIVE: {
        const SocketId id = m_socketIds.at(wsi);
        std::string& text = m_sockets.at(id)->incoming;
        if (text.size() + size > c_largestBody)
            return -1;
        text.append(static_cast<const char*>(in), size);
        if (lws_is_final_fragment(wsi) && !lws_remaining_packet_payload(wsi))
            m_handlers.text(id, std::exchange(text, {}));
        return 0;
    }
    case LWS_CALLBACK_SERVER_WRITEABLE:
        return WriteTexts(wsi);

    default:
        Forget(wsi);
        return 0;
    }
}

bool Door::MayUpgrade(lws* wsi) const
{
    std::array<char, 16> protocol{}; // what comes with the event may be freed already
    lws_hdr_copy(wsi, protocol.data(), static_cast<int>(protocol.size()), WSI_TOKEN_UPGRADE);
    return m_handlers.text && strcasecmp(protocol.data(), "websocket") == 0;
}

int Door::StartRequest(lws* wsi)
{
    if (lws_hdr_total_length(wsi, WSI_TOKEN_ORIGIN) > 0) // a web page asks
        return -1;

    static constexpr std::array<std::pair<lws_token_indexes, const char*>, 3> c_methods{
        {{WSI_TOKEN_GET_URI, "GET"}, {WSI_TOKEN_POST_URI, "POST"}, {WSI_TOKEN_HEAD_URI, "HEAD"}}};

    auto exchange = std::make_unique<Exchange>();
    HttpRequest& request = exchange->request;
    for (const auto& [token, name] : c_methods)
    {
        const int length = lws_hdr_total_length(wsi, token);
        if (length <= 0)
            continue;
        request.method = name;
        request.path.resize(static_cast<size_t>(length) + 1);
        lws_hdr_copy(wsi, request.path.data(), length + 1, token);
        request.path.pop_back();
    }
    request.query = Query(wsi);
    request.header = [wsi](const char* name) { return Header(wsi, name); };

    const std::optional<size_t> length = LengthOfBody(wsi);
    const bool isPost = request.method == "POST";
    exchange->length = length.value_or(0);
    if (exchange->length > c_largestBody || (isPost && !length))
        return -1;
    const bool awaitsBody = isPost || exchange->length > 0;
    m_exchanges[wsi] = std::move(exchange);
    return awaitsBody ? 0 : Answer(wsi);
}

int Door::Answer(lws* wsi)
{
    const auto found = m_exchanges.find(wsi);
    if (found == m_exchanges.end() || found->second->answered) // the library reports whatever follows as one more end
        return -1;
    Exchange& exchange = *found->second;
    exchange.answered = true;
    exchange.reply = m_handlers.request(exchange.request);
    const HttpReply& reply = exchange.reply;
    if (reply.ending == HttpReply::Ending::Silence)
    {
        lws_set_timeout(wsi, NO_PENDING_TIMEOUT, 0);
        if (exchange.request.body.empty()) // the library reads no more, and would wake without end for a lost client
            lws_rx_flow_control(wsi, 0);
        return 0;
    }

    std::array<unsigned char, LWS_PRE + 2048> buffer;
    unsigned char* const start = buffer.data() + LWS_PRE;
    unsigned char* at = start;
    unsigned char* const end = buffer.data() + buffer.size() - 1;
    if (lws_add_http_common_headers(wsi, static_cast<unsigned>(reply.status), reply.type.c_str(), reply.body.size(),
                                    &at, end))
        return -1;
    if (!reply.extraHeader.empty())
    {
        const std::string name = reply.extraHeader + ":";
        if (lws_add_http_header_by_name(wsi, reinterpret_cast<const unsigned char*>(name.c_str()),
                                        reinterpret_cast<const unsigned char*>("1"), 1, &at, end))
            return -1;
    }
    if (!exchange.KeepsLine() &&
        lws_add_http_header_by_token(wsi, WSI_TOKEN_CONNECTION, reinterpret_cast<const unsigned char*>("close"), 5, &at,
                                     end))
        return -1;
    if (lws_finalize_write_http_header(wsi, start, &at, end))
        return -1;
    lws_callback_on_writable(wsi);
    return 0;
}

int Door::WriteAnswer(lws* wsi)
{
    const auto found = m_exchanges.find(wsi);
    if (found == m_exchanges.end())
        return 0;
    Exchange& exchange = *found->second;
    const size_t end = exchange.ToSend();
    const size_t size = std::min(c_chunk, end - exchange.sent);
    if (size == 0) // the last chunk has left only by now, if the client is slow
        return -1;

    std::array<unsigned char, LWS_PRE + c_chunk> buffer;
    std::copy_n(exchange.reply.body.data() + exchange.sent, size, buffer.data() + LWS_PRE);
    exchange.sent += size;
    const bool last = exchange.sent == end;
    if (lws_write(wsi, buffer.data() + LWS_PRE, size, last ? LWS_WRITE_HTTP_FINAL : LWS_WRITE_HTTP) < 0)
        return -1;
    if (!last || !exchange.KeepsLine())
    {
        lws_callback_on_writable(wsi);
        return 0;
    }
    m_exchanges.erase(found);
    return lws_http_transaction_completed(wsi) ? -1 : 0;
}

int Door::WriteTexts(lws* wsi)
{
    Socket& socket = *m_sockets.at(m_socketIds.at(wsi));
    if (!socket.outgoing.empty())
    {
        const std::string text = std::move(socket.outgoing.front());
        socket.outgoing.pop_front();
        std::string buffer(LWS_PRE, '\0');
        buffer += text;
        if (lws_write(wsi, reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE, text.size(), LWS_WRITE_TEXT) < 0)
            return -1;
    }
    if (!socket.outgoing.empty())
        lws_callback_on_writable(wsi);
    else if (socket.closing)
        return -1;
    return 0;
}

void Door::Forget(lws* wsi)
{
    m_exchanges.erase(wsi);
    const auto found = m_socketIds.find(wsi);
    if (found == m_socketIds.end())
        return;
    const SocketId id = found->second;
    m_socketIds.erase(found);
    m_sockets.erase(id);
    if (m_handlers.closed)
        m_handlers.closed(id);
}

} // namespace server
