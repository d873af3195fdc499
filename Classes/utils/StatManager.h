#pragma once

#include <map>
#include <memory>
#include <string>

class GameProtocol;
struct HttpRequest;
struct HttpResponse;

/// Sends the client's analytics events to the game server. Engine thread only.
class StatManager
{
public:
    using Parameters = std::map<std::string, std::string>;

    explicit StatManager(GameProtocol* protocol) : m_protocol(protocol) {}

    /// Sends an event of the type prefix + name with the next batch. Lost while the protocol isn't connected.
    void Event(const std::string& name, const Parameters& parameters = {}, const std::string& prefix = ".client.");

    /// A debug event with the next batch, connected or not. Empty texts and zeros are left out.
    void SendStat(const std::string& eventType, const std::string& action, const std::string& place,
                  const std::string& placeDetail, const std::string& actionDetail1, int actionValue1,
                  const std::string& actionDetail2, int actionValue2, const std::string& actionDetail3,
                  int actionValue3, const std::string& actionDetail4f, float actionValue4f = 0);

    /// Sends an event at once in a request of its own, tried up to 11 times. For the time before the protocol is up.
    void SimpleEvent(const std::string& type, const std::string& userId, const Parameters& parameters = {});

private:
    static void SendCallback(const std::string& url, bool ok, const HttpResponse& response,
                             const std::shared_ptr<HttpRequest>& request);

    GameProtocol* m_protocol;
};
