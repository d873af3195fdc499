#include "server/PushChannel.h"

#include "server/Secrets.h"

namespace server
{

void PushChannel::OnText(Door& door, Door::SocketId socket, const std::string& text)
{
    const Json message = Parse(text);
    if (Text(message, "method") != "auth")
        return;

    const Json& params = Get(message, "params");
    const Player* player = m_world.Find(Text(params, "userId"));
    const bool known =
        player && !player->pushSecret.empty() && SameSecret(player->pushSecret, Text(params, "authToken"));
    if (!known || m_dying)
    {
        door.Close(socket);
        return;
    }
    m_players[socket] = {player->id};
}

bool PushChannel::Send(Door& door, const std::string& userId, std::string_view type, const Json& body)
{
    ++m_lastPush;
    std::string text; // most pushes reach nobody, and a clan's is long
    for (auto& [socket, listener] : m_players)
    {
        if (!userId.empty() && listener.userId != userId)
            continue;
        if (text.empty())
            text = ToText(
                Object({{"result", Object({{"id", std::to_string(m_lastPush)}, {"type", type}, {"body", body}})}}));
        listener.lastPush = m_lastPush;
        door.Send(socket, text);
    }
    return !text.empty();
}

std::optional<int64_t> PushChannel::LastTo(const std::string& userId) const
{
    std::optional<int64_t> last;
    for (const auto& [socket, listener] : m_players)
        if (listener.userId == userId)
            last = listener.lastPush;
    return last;
}

void PushChannel::SetDying(Door& door, bool dying)
{
    m_dying = dying;
    if (!dying)
        return;
    for (const auto& [socket, listener] : m_players)
        door.Close(socket);
    m_players.clear();
}

} // namespace server
