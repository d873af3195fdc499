#pragma once

#include <string>

class GameProtocol;

/// Posts the player's battles to the alliance's chat. Comments go out as they are given.
class ShareReplayManager
{
public:
    explicit ShareReplayManager(GameProtocol* protocol) : m_protocol(protocol) {}

    void RpcSharePvpReplay(const std::string& comment, const std::string& battleId);
    void RpcShareBastionReplay(const std::string& comment, const std::string& battleId);
    void RpcShareCrusadeReplay(const std::string& comment, const std::string& battleId);

private:
    void Share(const char* call, const std::string& comment, const std::string& battleId);

    GameProtocol* m_protocol;
};
