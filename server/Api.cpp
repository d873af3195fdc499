/*
 * Answers a batch of game calls as one JSON text. Answer() finds the player by the signature,
 * records the calls, and either repeats a kept answer or has Run() carry the calls out one by one
 * through RunCall(). Unsigned requests have no player, get guest calls only and are not kept. The
 * signature doubles as the key of the kept answers, so a request sent again unchanged has no
 * second effect. Planned faults spoil the finished reply last, after the calls have taken effect.
 */
#include "server/Api.h"

#include <algorithm>

#include "server/Secrets.h"
#include "server/rules/AbsenceRaid.h"
#include "server/rules/Settle.h"

namespace server
{

namespace
{

constexpr size_t c_keptAnswers = 256;
constexpr size_t c_keptCalls = 20000;
constexpr size_t c_keptBytes = 64u << 20;         // of the calls, and of the answers
constexpr rapidjson::SizeType c_mostCalls = 1000; // in a request: the game numbers them with three digits
constexpr size_t c_longestAnswer = 8u << 20;      // a login has 90 KB, with thousands of letters some megabytes
constexpr int c_unknownSession = 401;
constexpr int c_lostCalls = 410; // the game has to load anew

std::string ErrorBody(int code, const std::string& description, Json name = {})
{
    return ToText(
        Object({{"error", Object({{"code", code}, {"description", description}, {"name", std::move(name)}})}}));
}

// Upper-case MD5 of "request number:key:session:body:". A change to the number, session or body
// gives another signature, and with it another entry among the kept answers.
std::string Signature(const HttpRequest& request, const Player& player)
{
    std::string digest = Md5(request.header("x-request-id") + ":" + player.authKey + ":" +
                             request.header("x-auth-session-id") + ":" + request.body + ":");
    std::transform(digest.begin(), digest.end(), digest.begin(), [](unsigned char c) { return std::toupper(c); });
    return digest;
}

size_t SizeOf(const ReceivedCall& call)
{
    return sizeof call + call.name.size() + call.ident.size() + call.args.size() + call.userId.size();
}

const std::string c_answerStart = R"({"results":[)";

// Puts an element in front of the results. The comma is left out when there were none:
// {"results":[]} becomes {"results":[element]}, not [element,].
std::string WithFirstElement(const std::string& body, const std::string& element)
{
    const bool alone = body == c_answerStart + "]}";
    return c_answerStart + element + (alone ? "" : ",") + body.substr(c_answerStart.size());
}

constexpr const char* c_page = "<html><body>Bad gateway</body></html>";

// Some faults change the status, others just the body or the way the reply ends, so SessionTaken
// and Banned leave the status as it was. Gateway falls through to EmptyBody: status 502 with no
// text.
HttpReply WithFault(HttpReply reply, Fault fault, int64_t now)
{
    switch (fault)
    {
    case Fault::CutAnswer:
        reply.ending = HttpReply::Ending::Cut;
        break;
    case Fault::Silence:
        reply.ending = HttpReply::Ending::Silence;
        break;
    case Fault::Maintenance:
        reply.status = 423;
        break;
    case Fault::OldVersion:
        reply.status = 426;
        break;
    case Fault::ErrorHeader:
        reply.extraHeader = "X-Error";
        break;
    case Fault::SessionTaken:
        reply.body = ErrorBody(401, "another session is active");
        break;
    case Fault::Banned:
        reply.body = ErrorBody(451, "banned for a test", ToJson(now + 3600));
        break;
    case Fault::ServerError:
        reply.status = 500;
        reply.body = ErrorBody(500, "made for a test");
        break;
    case Fault::CutBody:
        reply.body.resize(reply.body.size() / 2);
        break;
    case Fault::NotJson:
        reply.body = c_page;
        break;
    case Fault::UnknownIdent:
        reply.body = WithFirstElement(reply.body, R"({"ident":"nobodyAsked000","result":{}})");
        break;
    case Fault::MissingResult:
        reply.body = WithFirstElement(reply.body, R"({"ident":"noResult000"})");
        break;
    case Fault::GatewayPage:
        reply.status = 502;
        reply.body = c_page;
        break;
    case Fault::Gateway:
        reply.status = 502;
        [[fallthrough]];
    case Fault::EmptyBody:
        reply.body.clear();
        break;
    default:
        break;
    }
    return reply;
}

} // namespace

HttpReply Api::Answer(const HttpRequest& request)
{
    const Json body = Parse(request.body);
    const Json& calls = Get(body, "calls");
    HttpReply reply;
    if (!calls.IsArray() || calls.Size() > c_mostCalls)
    {
        reply.body = ErrorBody(400, "no calls, or too many");
        return reply;
    }

    const std::string signature = request.header("x-auth-signature");
    Player* player = nullptr;
    if (!signature.empty())
    {
        player = m_game.world.Find(request.header("x-auth-user-id"));
        // A refused request is still recorded, but returns before it can use up a planned fault or
        // touch the player's session.
        if (!player || !SameSecret(signature, Signature(request, *player)))
        {
            Record(request, calls, false);
            reply.body = ErrorBody(c_unknownSession, player ? "wrong signature" : "unknown player");
            return reply;
        }
    }

    const auto kept = m_answers.find(signature);
    const bool repeated = !signature.empty() && kept != m_answers.end();
    Record(request, calls, repeated);
    if (player && HasForgotten(request, *player))
    {
        reply.body = ErrorBody(c_lostCalls, "calls of this session are lost");
        return reply;
    }
    reply.body = repeated ? kept->second : Run(calls, player);
    // Kept before a fault is applied, so the game gets the whole answer when it repeats a request
    // whose reply was spoiled. Errors from Run() are kept as well.
    if (!signature.empty() && !repeated)
        Keep(signature, reply.body);

    const Items all(calls);
    // A fault planned with an empty name hits whichever request comes next; a named one waits for
    // a batch that holds such a call.
    const std::optional<Fault> fault = TakeFault([&](const std::string& name) {
        return name.empty() ||
               std::any_of(all.begin(), all.end(), [&](const Json& call) { return Text(call, "name") == name; });
    });
    return fault ? WithFault(std::move(reply), *fault, m_game.now()) : reply;
}

/// Whether this server has died and lost calls that it had answered: the game then shows what nobody knows any more. Or
/// it has kept the calls, and died before their answer was out: they must not be carried out once more.
bool Api::HasForgotten(const HttpRequest& request, Player& player)
{
    const std::string session = request.header("x-auth-session-id");
    const int64_t number = std::atoll(request.header("x-request-id").c_str());
    // With lastRequestBefore 7, request 8 of that session goes on and clears sessionBefore, which
    // ends this check. Request 7 or 9 gives true and leaves the player unchanged.
    if (session == player.sessionBefore) // another device may have been heard since
    {
        if (number != player.lastRequestBefore + 1)
            return true; // and again, should this answer get lost, too
        player.sessionBefore.clear();
    }
    if (player.session != session)
    {
        player.lastRequest = 0;
        m_game.keep(); // later only the file can tell that calls of this session are lost
    }
    player.session = session;
    // A late or repeated request must not lower the number: after 12, request 11 leaves it at 12.
    player.lastRequest = std::max(player.lastRequest, number);
    return false;
}

HttpReply Api::Spoil(HttpReply reply, const std::string& resource)
{
    const std::optional<Fault> fault = TakeFault([&](const std::string& name) { return name == resource; });
    return fault ? WithFault(std::move(reply), *fault, m_game.now()) : reply;
}

void Api::SetAnswer(const std::string& callName, const std::string& result)
{
    if (result.empty())
        m_setAnswers.erase(callName);
    else
        m_setAnswers[callName] = Parse(result);
}

void Api::Record(const HttpRequest& request, const Json& calls, bool repeated)
{
    for (const Json& call : Items(calls))
    {
        m_received.push_back({Text(call, "name"), Text(call, "ident"), ToText(Get(call, "args")),
                              request.header("x-auth-user-id"), std::atoll(request.header("x-request-id").c_str()),
                              repeated});
        m_receivedBytes += SizeOf(m_received.back());
        // The oldest calls go first. A single call above the byte limit drives out itself too; the
        // sum is then 0 and the loop ends.
        while (m_received.size() > c_keptCalls || m_receivedBytes > c_keptBytes)
        {
            m_receivedBytes -= SizeOf(m_received.front());
            m_received.pop_front();
        }
    }
}

std::string Api::Run(const Json& calls, Player* player)
{
    const int64_t now = m_game.now();
    if (player)
    {
        // Comes before the calls, so that they see the settled state. This turn carries the whole
        // batch as its arguments, and the same moment holds for every call in it.
        Turn turn{m_game, *player, calls, now};
        Settle(turn);
        if (m_game.matesAct)
            LetNeighbourRaid(turn);
    }
    std::string answer = c_answerStart;
    for (const Json& call : Items(calls))
    {
        const std::string name = Text(call, "name");
        if (!player && !AllCalls().guestCalls.contains(name))
            return ErrorBody(c_unknownSession, "not signed");
        Json result = RunCall(name, Get(call, "args"), player, now);
        // A call without an ident is carried out, but its result is not sent.
        if (!Has(call, "ident"))
            continue;
        if (answer != c_answerStart)
            answer += ",";
        answer += ToText(Object({{"ident", Get(call, "ident")}, {"result", std::move(result)}}));
        // Tested after each result: the call that passes the limit has been carried out, those
        // behind it are not.
        if (answer.size() > c_longestAnswer)
            return ErrorBody(c_lostCalls, "too long an answer");
    }
    return answer + "]}";
}

Json Api::RunCall(const std::string& name, const Json& args, Player* player, int64_t now)
{
    Json result;
    // A signed player's calls come first, then guest calls, which a signed player may use too. A
    // set answer replaces the result, but a known call still runs with all its effects. An unknown
    // one without a set answer is reported and gives null.
    if (const auto call = AllCalls().calls.find(name); player && call != AllCalls().calls.end())
    {
        Turn turn{m_game, *player, args, now};
        result = call->second(turn);
    }
    else if (const auto guest = AllCalls().guestCalls.find(name); guest != AllCalls().guestCalls.end())
    {
        GuestTurn turn{m_game, args, now};
        result = guest->second(turn);
    }
    else if (!m_setAnswers.contains(name))
        m_game.onUnknownCall(name);

    const auto set = m_setAnswers.find(name);
    return set == m_setAnswers.end() ? std::move(result) : Copy(set->second);
}

std::optional<Fault> Api::TakeFault(const std::function<bool(const std::string& callName)>& isMeant)
{
    const auto planned = std::find_if(m_faults.begin(), m_faults.end(),
                                      [&](const PlannedFault& candidate) { return isMeant(candidate.callName); });
    if (planned == m_faults.end())
        return {};
    const Fault fault = planned->fault;
    m_keepsSilent |= fault == Fault::Silence;
    // Counted down after the hit: 2 spoils two replies, and 0 still spoils one. The fault was
    // copied because erasing ends the entry.
    if (--planned->times <= 0)
        m_faults.erase(planned);
    return fault;
}

void Api::Keep(const std::string& signature, const std::string& answer)
{
    m_answers[signature] = answer;
    m_answerOrder.push_back(signature);
    m_answerBytes += answer.size();
    // Both containers have to hold the same signatures, so Keep() may be called just for a new
    // one, as Answer() does. The 257th answer drives out the first. The newest stays even if it
    // alone is above the byte limit.
    while (m_answerOrder.size() > c_keptAnswers || (m_answerBytes > c_keptBytes && m_answerOrder.size() > 1))
    {
        const auto oldest = m_answers.find(m_answerOrder.front());
        m_answerBytes -= oldest->second.size();
        m_answers.erase(oldest);
        m_answerOrder.pop_front();
    }
}

} // namespace server
