/*
 * Speaks to the game server over TLS without the game's own network code. Send opens a Line for
 * one request, reads until the server closes and splits the answer; RawPlayer builds on Send and
 * adds an account, a request number and a signature. Its account fields are public, so a test can
 * change what the next request claims.
 */
#pragma once

#include <algorithm>
#include <cctype>
#include <memory>
#include <string>
#include <vector>

#include <openssl/bio.h>
#include <openssl/ssl.h>

#include "server/GameServer.h"
#include "server/Json.h"
#include "server/Secrets.h"

/// A client that knows nothing of the game: it says exactly the bytes that a test gives it.
class Line
{
public:
    explicit Line(const server::GameServer& server)
    {
        m_context.reset(SSL_CTX_new(TLS_client_method()));
        // The server's certificate is checked against its own CA file, so the handshake needs
        // nothing installed on the machine.
        SSL_CTX_load_verify_locations(m_context.get(), server.CaFile().c_str(), nullptr);
        SSL_CTX_set_verify(m_context.get(), SSL_VERIFY_PEER, nullptr);
        m_bio.reset(BIO_new_ssl_connect(m_context.get()));
        BIO_set_conn_hostname(m_bio.get(), ("127.0.0.1:" + std::to_string(server.Port())).c_str());
        SSL* tls = nullptr;
        BIO_get_ssl(m_bio.get(), &tls);
        // The connection goes to an address, but the certificate is checked for this name. It has
        // to be set before BIO_do_connect, which also does the handshake; the pointer still
        // belongs to the BIO.
        SSL_set1_host(tls, "localhost");
        m_open = BIO_do_connect(m_bio.get()) == 1;
    }

    bool IsOpen() const { return m_open; }
    void Write(const std::string& bytes) { BIO_write(m_bio.get(), bytes.data(), static_cast<int>(bytes.size())); }

    /// What one read gives; empty when the other side closed.
    std::string Read()
    {
        char buffer[16384];
        const int size = m_open ? BIO_read(m_bio.get(), buffer, sizeof buffer) : 0;
        // A closed connection gives 0 and an error may give a negative size; both become an empty
        // text, which ends ReadUntilClosed.
        return {buffer, static_cast<size_t>(std::max(size, 0))};
    }

    std::string ReadUntilClosed()
    {
        std::string all;
        for (std::string part; !(part = Read()).empty();)
            all += part;
        return all;
    }

private:
    // Declared before m_bio, so that the connection is freed first.
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> m_context{nullptr, &SSL_CTX_free};
    std::unique_ptr<BIO, decltype(&BIO_free_all)> m_bio{nullptr, &BIO_free_all};
    bool m_open = false;
};

struct Reply
{
    int status = 0; // 0 = no connection
    std::string head;
    std::string body;
};

// Extra headers are put in as they are, so each needs its own "\r\n" at the end. The request asks
// the server to close, because the end of the answer is known by that alone.
inline Reply Send(const server::GameServer& server, const std::string& method, const std::string& path,
                  const std::string& headers = {}, const std::string& body = {})
{
    Line line(server);
    if (!line.IsOpen())
        return {};
    line.Write(method + " " + path + " HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\n" + headers +
               "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
    const std::string answer = line.ReadUntilClosed();
    const size_t split = answer.find("\r\n\r\n");
    // An answer that breaks off before the blank line after its headers counts as none, with
    // status 0.
    if (split == std::string::npos)
        return {};
    // The status follows the nine characters of "HTTP/1.1 ", so "HTTP/1.1 200 OK" gives 200. The
    // body starts after the four characters of the blank line.
    return {std::atoi(answer.c_str() + 9), answer.substr(0, split), answer.substr(split + 4)};
}

/// A player who signs as the game does.
class RawPlayer
{
public:
    explicit RawPlayer(const server::GameServer& server) : m_server(&server)
    {
        // Registration goes out unsigned, as the key to sign with comes with its answer.
        const server::Json answer = server::Parse(
            Send(server, "POST", "/api/", {}, R"({"calls":[{"name":"registration","ident":"r000","args":{}}]})").body);
        const server::Json& result = server::Get(*server::Items(answer, "results").begin(), "result");
        id = server::Text(result, "userId");
        authKey = server::Text(result, "authKey");
    }

    /// One who has an account already.
    RawPlayer(const server::GameServer& server, const server::Credentials& account)
        : id(account.userId),
          authKey(account.authKey),
          m_server(&server)
    {
    }

    /// The same player at another server, which has the same state file.
    void MoveTo(const server::GameServer& server) { m_server = &server; }

    // Numbers rise from 1. PostAs leaves the counter alone, so a test can repeat or skip a number.
    Reply Post(const std::string& body) { return PostAs(++m_number, body); }
    Reply PostAs(int number, const std::string& body)
    {
        // Each part is followed by a colon: number 1 and body {} give "1:", the key,
        // ":session0000001:{}:". Number and session have to be the same as in the headers below,
        // while the key itself is never sent.
        std::string signature = server::Md5(std::to_string(number) + ":" + authKey + ":" + session + ":" + body + ":");
        std::transform(signature.begin(), signature.end(), signature.begin(),
                       [](unsigned char c) { return std::toupper(c); });
        return Send(*m_server, "POST", "/api/",
                    "X-Auth-User-Id: " + id + "\r\nX-Auth-Session-Id: " + session +
                        "\r\nX-Request-Id: " + std::to_string(number) + "\r\nX-Auth-Signature: " + signature + "\r\n",
                    body);
    }

    /// The result of one call.
    server::Json Call(const std::string& name, const std::string& args = "{}")
    {
        const server::Json answer =
            server::Parse(Post(R"({"calls":[{"name":")" + name + R"(","ident":"x000","args":)" + args + "}]}").body);
        const server::Items results(answer, "results");
        // The result is a part of the answer, which ends with this function, so a copy goes out.
        // Without results the caller gets a default Json.
        return results.begin() == results.end() ? server::Json()
                                                : server::Copy(server::Get(*results.begin(), "result"));
    }

    std::string id;
    std::string authKey;
    std::string session = "session0000001";

private:
    const server::GameServer* m_server;
    int m_number = 0;
};
