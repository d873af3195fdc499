#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <optional>
#include <string>

#include <unistd.h>

#include "server/Control.h"
#include "server/GameServer.h"

namespace
{

constexpr const char* c_usage =
    "usage: gameserver [--port N] [--control PORT] [--state FILE] [--content FOLDER] [--certs FOLDER]\n"
    "                  [--newcomers new|beginner|grown|largest] [--until FD]\n"
    "Prints \"ready PORT\" when it listens, and then the control port if there is one, which takes commands of tests\n"
    "from this machine. Port 0 is any free one.\n"
    "Ends when it is interrupted, or only when all who hold the other end of the pipe FD have ended.\n";

struct Arguments
{
    server::GameServer::Options options;
    std::optional<int> controlPort;
    std::optional<int> pipe;
};

/// False when an option is unknown or lacks its value.
bool Read(int count, char** arguments, Arguments& result)
{
    server::GameServer::Options& options = result.options;
    for (int i = 1; i < count; i += 2)
    {
        const std::string name = arguments[i];
        if (i + 1 == count)
            return false;
        const std::string value = arguments[i + 1];
        if (name == "--port")
            options.port = std::atoi(value.c_str());
        else if (name == "--control")
            result.controlPort = std::atoi(value.c_str());
        else if (name == "--state")
            options.state = value;
        else if (name == "--content")
            options.content = value;
        else if (name == "--certs")
            options.certs = value;
        else if (name == "--newcomers")
            options.newcomers = value;
        else if (name == "--until")
            result.pipe = std::atoi(value.c_str());
        else
            return false;
    }
    return true;
}

void AwaitEnd(const std::optional<int>& pipe, const sigset_t& signals)
{
    int signal = 0;
    char ignored = 0;
    if (!pipe)
        sigwait(&signals, &signal);
    else
        while (::read(*pipe, &ignored, 1) > 0)
            continue;
}

} // namespace

int main(int count, char** arguments)
{
    Arguments read;
    if (!Read(count, arguments, read))
    {
        std::fputs(c_usage, stderr);
        return 2;
    }

    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    if (read.pipe)
        sigaddset(&ends, SIGHUP);               // a closed terminal, too, reaches everybody at once
    pthread_sigmask(SIG_BLOCK, &ends, nullptr); // every thread inherits this

    try
    {
        server::GameServer server(read.options);
        std::optional<server::ControlDoor> control;
        if (read.controlPort)
            control.emplace(server, *read.controlPort);
        std::printf("ready %d %s\n", server.Port(), control ? std::to_string(control->Port()).c_str() : "");
        std::fflush(stdout);
        AwaitEnd(read.pipe, ends);
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "gameserver: %s\n", error.what());
        return 1;
    }
    return 0;
}
