#pragma once

#include <map>
#include <string>

#include "server/Door.h"
#include "server/state/World.h"

namespace server
{

/// The open push connections and who is behind each.
class PushChannel
{
public:
    explicit PushChannel(World& world) : m_world(world) {}

    void OnText(Door& door, Door::SocketId socket, const std::string& text);
    void OnClosed(Door::SocketId socket) { m_players.erase(socket); }

    /// To one player, or to everyone when the id is empty. False when it reached nobody.
    bool Send(Door& door, const std::string& userId, std::string_view type, const Json& body);

    int Count() const { return static_cast<int>(m_players.size()); }

    /// While dying, each connection is closed as soon as its player is known.
    void SetDying(Door& door, bool dying);

private:
    World& m_world;
    std::map<Door::SocketId, std::string> m_players;
    int64_t m_lastPush = 0;
    bool m_dying = false;
};

} // namespace server
