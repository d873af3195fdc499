#pragma once

#include <map>
#include <optional>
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
    /// Forgets all connections: they ended with the door, without a call of OnClosed.
    void OnDoorGone() { m_players.clear(); }

    /// Sends a push to one player, or to everyone when the id is empty. False when it reached nobody.
    bool Send(Door& door, const std::string& userId, std::string_view type, const Json& body);

    int Count() const { return static_cast<int>(m_players.size()); }

    /// The id of the last push on the player's connection: 0 before the first, nothing without a connection.
    std::optional<int64_t> LastTo(const std::string& userId) const;

    /// While dying, each connection is closed as soon as its player is known.
    void SetDying(Door& door, bool dying);

private:
    struct Listener
    {
        std::string userId;
        int64_t lastPush = 0;
    };

    World& m_world;
    std::map<Door::SocketId, Listener> m_players;
    int64_t m_lastPush = 0;
    bool m_dying = false;
};

} // namespace server
