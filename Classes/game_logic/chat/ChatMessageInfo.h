#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <string>
#include <unordered_set>
#include <vector>

namespace engine
{
struct Color4B;
}

/// The "type" of a line. What isn't named here is a player's line below 2, else the system's.
namespace ChatMessageType
{
inline constexpr int32_t SYSTEM_ROLE = 2;
inline constexpr int32_t SYSTEM_MEMBER_DISMISSED = 3;
inline constexpr int32_t REPLAY_SHARE_PVP = 5;
inline constexpr int32_t REPLAY_SHARE_BASTION = 6;
inline constexpr int32_t REPLAY_SHARE_CRUSADE = 7;
inline constexpr int32_t SYSTEM_EVENT = 8;
} // namespace ChatMessageType

/// A line of a chat. What FormatMessage gives is markup that is safe to show; names and titles are plain text.
struct ChatMessageInfo
{
    /// How a line is shown.
    enum Kind
    {
        Player,
        PvpReplay,
        BastionReplay,
        CrusadeReplay,
        System
    };

    virtual ~ChatMessageInfo() = default;

    virtual void FromJson(const JsonValue& value);
    /// Makes it the player's own line of this moment.
    void SignAsPlayer(std::string markup);

    /// Null: the view's own.
    virtual const engine::Color4B* GetColor() const { return nullptr; }
    virtual std::string FormatMessage() const { return message; }
    virtual const std::string& GetClanTitle() const;
    virtual const std::string& GetClanIcon() const;
    virtual int64_t GetClanId() const { return -1; }
    Kind GetMessageType() const;
    bool IsReplay() const { return GetMessageType() != Player && GetMessageType() != System; }

    int64_t id = -1;       // negative for the player's lines that the server hasn't sent back
    int64_t timestamp = 0; // server time
    int32_t type = 0;
    std::string message;
    std::string userId;
    std::string villageCaption;
    int32_t leagueTypeId = 0;

protected:
    /// Reads the JSON's member of this name as the message, and makes its markup safe.
    void ReadMarkup(const JsonValue& value, const char* name);
};

/// The author was given another role. The message is the key of the text.
struct ChatMessagePromote final : ChatMessageInfo
{
    void FromJson(const JsonValue& value) override;
    const engine::Color4B* GetColor() const override;
    std::string FormatMessage() const override;

    std::string byUser;
    bool isPromoted = false;
};

/// The author has left or was dismissed. The message is the key of the text.
struct ChatMessageKicked final : ChatMessageInfo
{
    void FromJson(const JsonValue& value) override;
    const engine::Color4B* GetColor() const override;
    std::string FormatMessage() const override;

    std::string byUser;
    bool selfKick = false;
};

/// A line of the system that is a text with parameters.
struct ChatMessageLocale final : ChatMessageInfo
{
    void FromJson(const JsonValue& value) override;
    const engine::Color4B* GetColor() const override;
    std::string FormatMessage() const override;

    std::string locale;
    std::vector<std::string> params;
};

/// A line of the chat of all players.
struct ChatMessageGlobalInfo final : ChatMessageInfo
{
    /// False when it isn't to be shown: its author is nameless or ignored.
    bool GlobalFromJson(const JsonValue& body, const std::unordered_set<std::string>& ignoredUsers);
    /// Makes it the player's own line.
    void FromMessage(std::string markup);
    void FromStartMessage(std::string markup);

    const std::string& GetClanTitle() const override { return clanTitle; }
    const std::string& GetClanIcon() const override { return clanIcon; }
    int64_t GetClanId() const override { return clanId; }

    std::string clanTitle;
    std::string clanIcon;
    int64_t clanId = 0;
};
