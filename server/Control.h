#pragma once

#include <memory>
#include <string>

#include "server/GameServer.h"

namespace server
{

/// Does what one command says and answers with JSON. Commands are objects with the member "do":
///   {"do": "fail", "fault": "silence", "times": 1, "call": "getSettings"}
///   {"do": "heal"}
///   {"do": "answer", "call": "getBigBundle", "result": any}; without "result" the true answer is back
///   {"do": "push", "type": "clover.found", "body": any, "userId": "1001"}
///   {"do": "moveClock", "seconds": 3600}
///   {"do": "give", "userId": "1001", "resource": [{"id": 1, "amount": 500}], "starmoney": 10}
///   {"do": "attack", "userId": "1001", "seconds": 60}
///   {"do": "player", "userId": "1001"}
///   {"do": "calls"}, {"do": "statistics"}
std::string Control(GameServer& server, const std::string& command);

/// Takes the commands of `Control` over plain HTTP, for programs on this machine: POST one to any path.
class ControlDoor
{
public:
    ControlDoor(GameServer& server, int port);
    ~ControlDoor();
    int Port() const;

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};

} // namespace server
