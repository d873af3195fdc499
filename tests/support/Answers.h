#pragma once

#include "common/network/Http.h"
#include "server/GameServer.h"

/// Frames without a call after which game and server are at rest: an answer may cause a call, which leaves a frame
/// later.
constexpr int c_quietFrames = 3;

/// Before a frame: waits until the server has answered what was sent, so that this very frame hears it, however busy
/// the machine is. Doesn't wait for a server that was told to keep silent.
inline void AwaitAnswers(const server::GameServer& server)
{
    Http& http = *Http::sharedInstance();
    while (!http.IsIdle() && !http.AwaitTransfers(20) && !server.KeepsSilent())
        continue;
}
