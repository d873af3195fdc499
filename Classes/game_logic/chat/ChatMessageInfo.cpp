/*
 * Fills chat lines from JSON or from the player's own data, and turns them into markup for the
 * view. The base class reads the fields common to all lines; the system's kinds call it first,
 * then read "message" again as an object holding a text key and its parameters. That key is
 * translated only in FormatMessage, not at reading. Text from outside goes through Harmless when
 * it arrives as markup, and through Escape when it is a plain name or parameter put into a text,
 * and new code has to keep to this.
 */
#include "game_logic/chat/ChatMessageInfo.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/LeaguesManager.h"

using namespace JsonHelper;
using utils::string::replace;

namespace
{
const engine::Color4B c_goodNews{67, 85, 13, 255};
const engine::Color4B c_badNews{109, 32, 18, 255};
// The getters of the base class return references, so the empty string they give has to outlive
// the call.
const std::string c_none;

/// A key without a text stands for itself, and it came from outside.
std::string Translate(const std::string& key)
{
    const std::string& text = tr(key);
    return text == key ? label::Escape(key) : text;
}
} // namespace

void ChatMessageInfo::FromJson(const JsonValue& value)
{
    ReadInt(value, "id", id);
    ReadInt(value, "timestamp", timestamp);
    ReadInt(value, "type", type);
    ReadMarkup(value, "message");
    ReadString(value, "userId", userId);
    ReadString(value, "villageCaption", villageCaption);
    ReadInt(value, "leagueTypeId", leagueTypeId);
}

void ChatMessageInfo::ReadMarkup(const JsonValue& value, const char* name)
{
    // The filter runs only on a message that was actually read.
    if (ReadString(value, name, message))
        message = label::Harmless(message);
}

// Expects finished markup; escaping is the caller's job. The id and type are left alone, so a
// shared replay signed this way is still shown as a replay.
void ChatMessageInfo::SignAsPlayer(std::string markup)
{
    message = std::move(markup);
    timestamp = gc()->GetTime(0);
    userId = gc()->GetGameInfo().GetId();
    villageCaption = gc()->GetGameInfo().GetVillageCaption();
    leagueTypeId = Leagues().GetLeagueInfo().leagueTypeId;
}

const std::string& ChatMessageInfo::GetClanTitle() const
{
    return c_none;
}

const std::string& ChatMessageInfo::GetClanIcon() const
{
    return c_none;
}

ChatMessageInfo::Kind ChatMessageInfo::GetMessageType() const
{
    // The replays have to be picked out first: their types, 5 to 7, would count as System in the
    // comparison below. An unnamed type such as 4 ends up there as System.
    switch (type)
    {
    case ChatMessageType::REPLAY_SHARE_PVP:
        return PvpReplay;
    case ChatMessageType::REPLAY_SHARE_BASTION:
        return BastionReplay;
    case ChatMessageType::REPLAY_SHARE_CRUSADE:
        return CrusadeReplay;
    default:
        return type < ChatMessageType::SYSTEM_ROLE ? Player : System;
    }
}

// The system's lines

void ChatMessagePromote::FromJson(const JsonValue& value)
{
    // The base goes first because it also reads "message"; the text key from "locale" must be what
    // remains in the field.
    ChatMessageInfo::FromJson(value);
    const JsonValue& event = GetValue(value, "message");
    ReadBool(event, "isPromoted", isPromoted);
    ReadString(event, "byUser", byUser);
    ReadString(event, "locale", message);
}

const engine::Color4B* ChatMessagePromote::GetColor() const
{
    return isPromoted ? &c_goodNews : &c_badNews;
}

std::string ChatMessagePromote::FormatMessage() const
{
    // The name is plain text going into markup, so it is escaped; the translated text around it
    // keeps its own formatting.
    return replace(Translate(message), "%param%", label::Escape(byUser));
}

void ChatMessageKicked::FromJson(const JsonValue& value)
{
    ChatMessageInfo::FromJson(value);
    const JsonValue& event = GetValue(value, "message");
    ReadBool(event, "selfKick", selfKick);
    ReadString(event, "byUser", byUser);
    ReadString(event, "locale", message);
}

const engine::Color4B* ChatMessageKicked::GetColor() const
{
    return &c_badNews;
}

std::string ChatMessageKicked::FormatMessage() const
{
    // Someone who left by himself gets a fixed key, whatever key the server sent.
    return replace(Translate(selfKick ? "T_TEXT_CHAT_LEAVE_BROTHERHOOD" : message), "%param%", label::Escape(byUser));
}

void ChatMessageLocale::FromJson(const JsonValue& value)
{
    ChatMessageInfo::FromJson(value);
    const JsonValue& event = GetValue(value, "message");
    ReadString(event, "locale", locale);
    // Parameters are appended in the JSON's order, which sets their numbers. A line must therefore
    // be read only once, or the list would grow.
    EnumerateArr(event, "params", [this](uint64_t, const JsonValue& param) { params.push_back(ValueAsString(param)); });
}

const engine::Color4B* ChatMessageLocale::GetColor() const
{
    return &c_goodNews;
}

std::string ChatMessageLocale::FormatMessage() const
{
    std::string text = Translate(locale);
    // Placeholders count from 1: with the parameters "Wolf" and "5", "%param1% has %param2%"
    // becomes "Wolf has 5". The closing percent sign keeps %param1% from matching inside
    // %param10%.
    for (size_t i = 0; i < params.size(); ++i)
        text = replace(text, "%param" + utils::string::toString(i + 1) + "%", label::Escape(params[i]));
    return text;
}

// The chat of all players

bool ChatMessageGlobalInfo::GlobalFromJson(const JsonValue& body, const std::unordered_set<std::string>& ignoredUsers)
{
    ReadMarkup(body, "message");
    // The time is that of arrival, not one from the JSON. The id is left to AppendGlobalMessage,
    // and the type stays 0, which makes it a player's line.
    timestamp = gc()->GetTime(0);
    const JsonValue& user = GetValue(body, "user");
    ReadString(user, "villageCaption", villageCaption);
    ReadInt(user, "leagueTypeId", leagueTypeId);
    ReadString(user, "clanTitle", clanTitle);
    ReadInt(user, "allianceId", clanId);
    ReadString(user, "clanIcon", clanIcon);
    // The id has to be read first, as the ignored check uses it. A false result leaves the line
    // partly filled, to be thrown away.
    return ReadString(user, "id", userId) && !ignoredUsers.contains(userId) && !villageCaption.empty();
}

void ChatMessageGlobalInfo::FromMessage(std::string markup)
{
    SignAsPlayer(std::move(markup));
    // Outside a clan the titles stay empty and the clan id stays 0.
    if (const auto clan = gc()->GetGameInfo().GetClanInfo())
    {
        clanTitle = clan->title;
        clanIcon = clan->icon;
        clanId = clan->id;
    }
}

void ChatMessageGlobalInfo::FromStartMessage(std::string markup)
{
    message = std::move(markup);
    // The type alone makes GetMessageType answer System. There is no author and the time stays 0,
    // so muting a user doesn't remove this line.
    type = ChatMessageType::SYSTEM_ROLE;
}
