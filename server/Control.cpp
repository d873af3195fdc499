#include "server/Control.h"

#include <atomic>
#include <map>
#include <thread>

#include "server/Door.h"
#include "server/Json.h"
#include "server/rules/Stock.h"

namespace server
{

namespace
{

const std::map<std::string_view, Fault> c_faults = {
    {"cutAnswer", Fault::CutAnswer},
    {"silence", Fault::Silence},
    {"gateway", Fault::Gateway},
    {"gatewayPage", Fault::GatewayPage},
    {"maintenance", Fault::Maintenance},
    {"oldVersion", Fault::OldVersion},
    {"errorHeader", Fault::ErrorHeader},
    {"sessionTaken", Fault::SessionTaken},
    {"banned", Fault::Banned},
    {"serverError", Fault::ServerError},
    {"cutBody", Fault::CutBody},
    {"notJson", Fault::NotJson},
    {"unknownIdent", Fault::UnknownIdent},
    {"missingResult", Fault::MissingResult},
    {"emptyBody", Fault::EmptyBody},
    {"connectionRefused", Fault::ConnectionRefused},
    {"wrongCertificate", Fault::WrongCertificate},
    {"dyingPush", Fault::DyingPush},
};

Json Refused(const std::string& reason)
{
    return Object({{"error", reason}});
}

Json Fail(GameServer& server, const Json& command)
{
    const auto fault = c_faults.find(Text(command, "fault"));
    if (fault == c_faults.end())
        return Refused("unknown fault");
    server.FailNext(fault->second, static_cast<int>(Int(command, "times", 1)), Text(command, "call"));
    return Json(true);
}

Json Heal(GameServer& server, const Json&)
{
    server.Heal();
    return Json(true);
}

Json Answer(GameServer& server, const Json& command)
{
    const bool given = command.HasMember("result");
    server.SetAnswer(Text(command, "call"), given ? ToText(Get(command, "result")) : "");
    return Json(true);
}

Json Push(GameServer& server, const Json& command)
{
    return Json(server.Push(Text(command, "type"), ToText(Get(command, "body")), Text(command, "userId")));
}

Json MoveClock(GameServer& server, const Json& command)
{
    server.MoveClock(Int(command, "seconds"));
    return ToJson(server.Now());
}

Json Give(GameServer& server, const Json& command)
{
    server.Give(Text(command, "userId"), ReadAmounts(command));
    return Json(true);
}

Json Attack(GameServer& server, const Json& command)
{
    server.Attack(Text(command, "userId"), Int(command, "seconds", 60));
    return Json(true);
}

Json PlayerRecord(GameServer& server, const Json& command)
{
    return Parse(server.PlayerRecord(Text(command, "userId")));
}

Json Calls(GameServer& server, const Json&)
{
    return Array(server.Calls(), [](const ReceivedCall& call) {
        return Object(
            {{"name", call.name}, {"ident", call.ident}, {"args", Parse(call.args)}, {"userId", call.userId}});
    });
}

Json Statistics(GameServer& server, const Json&)
{
    return ToJson(server.Statistics());
}

const std::map<std::string_view, Json (*)(GameServer&, const Json&)> c_commands = {
    {"fail", Fail}, {"heal", Heal},     {"answer", Answer},       {"push", Push},   {"moveClock", MoveClock},
    {"give", Give}, {"attack", Attack}, {"player", PlayerRecord}, {"calls", Calls}, {"statistics", Statistics},
};

} // namespace

std::string Control(GameServer& server, const std::string& text)
{
    const Json command = Parse(text);
    const auto known = c_commands.find(Text(command, "do"));
    return ToText(known == c_commands.end() ? Refused("unknown command") : known->second(server, command));
}

class ControlDoor::Impl
{
public:
    Impl(GameServer& server, int port)
        : m_door(port, std::nullopt,
                 {[&server](const HttpRequest& request) {
                      HttpReply reply;
                      reply.body = Control(server, request.body);
                      return reply;
                  },
                  {},
                  {}}),
          m_thread([this] {
              while (!m_ending)
                  m_door.Serve(std::chrono::seconds(1));
          })
    {
    }

    ~Impl()
    {
        m_ending = true;
        m_door.Wake();
        m_thread.join();
    }

    int Port() const { return m_door.Port(); }

private:
    Door m_door;
    std::atomic<bool> m_ending = false;
    std::thread m_thread;
};

ControlDoor::ControlDoor(GameServer& server, int port) : m_impl(std::make_unique<Impl>(server, port)) {}
ControlDoor::~ControlDoor() = default;

int ControlDoor::Port() const
{
    return m_impl->Port();
}

} // namespace server
