#pragma once

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "server/Door.h"
#include "server/GameServer.h"
#include "server/calls/Calls.h"

namespace server
{

/// The game API: reads a batch of calls, makes sure who sent it, carries the calls out in order and writes the answer.
class Api
{
public:
    explicit Api(Game& game) : m_game(game) {}

    HttpReply Answer(const HttpRequest& request);
    /// The answer for a downloaded file, spoiled when a fault was planned for its path.
    HttpReply Spoil(HttpReply reply, const std::string& resource);

    void FailNext(Fault fault, int times, const std::string& callName) { m_faults.push_back({fault, times, callName}); }
    void Heal()
    {
        m_faults.clear();
        m_keepsSilent = false;
    }
    bool KeepsSilent() const { return m_keepsSilent; }
    void SetAnswer(const std::string& callName, const std::string& result);
    std::vector<ReceivedCall> Calls() const { return {m_received.begin(), m_received.end()}; }

private:
    struct PlannedFault
    {
        Fault fault;
        int times;
        std::string callName;
    };

    void Record(const HttpRequest& request, const Json& calls, bool repeated);
    bool HasForgotten(const HttpRequest& request, Player& player);
    std::string Run(const Json& calls, Player* player);
    Json RunCall(const std::string& name, const Json& args, Player* player, int64_t now);
    std::optional<Fault> TakeFault(const std::function<bool(const std::string& callName)>& isMeant);
    void Keep(const std::string& signature, const std::string& answer);

    Game& m_game;
    std::deque<ReceivedCall> m_received;
    size_t m_receivedBytes = 0;
    std::set<std::string> m_sessions; // heard of since the start
    std::vector<PlannedFault> m_faults;
    bool m_keepsSilent = false;
    std::map<std::string, Json> m_setAnswers;

    // A request whose answer got lost comes again unchanged: it gets the same answer and is not carried out twice.
    std::unordered_map<std::string, std::string> m_answers;
    std::deque<std::string> m_answerOrder;
    size_t m_answerBytes = 0;
};

} // namespace server
